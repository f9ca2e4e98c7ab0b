/*
 * Steers with simulated mouse and touches on the controls that the game draws on the screen, and
 * checks the direction that results. Each test loads the yard, picks the first player's devices
 * with Choose and steps the game before it points at anything, so that the control has time to
 * appear. Positions are then computed from the control's corners.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Xunit;

namespace Rollendra.Game.Tests.Race;

public sealed class OnScreenControlTests : IDisposable
{
    private readonly TemporaryFolder temp = new TemporaryFolder().WithYard(Yard.Start, Yard.Finish);

    public void Dispose() => temp.Dispose();

    /// <summary>
    /// Looked up anew each time, and null while no control is on the screen.
    /// </summary>
    private static OnScreenControl? Shown => SceneManager.Find<OnScreenControl>();

    [Fact]
    public void The_joystick_on_the_screen_steers_until_the_race_is_over()
    {
        using var run = new LevelRun(temp.Path, Yard.Level);
        Assert.Null(Shown);
        Assert.False(CursorManager.Instance!.ShowCursor);

        Choose(SteeringDevices.Of(PlayerSlot.P1).Joystick);
        run.Host.Step(0.1f);
        Assert.True(CursorManager.Instance.ShowCursor);

        var ball = run.Ball.GetComponent<Ball>()!;
        var ring = (RectTransform)Shown!.Transform;
        // Corners 0 and 2 lie diagonally opposite, so their mean is the centre.
        var middle = (ring.WorldCorners[0] + ring.WorldCorners[2]) / 2;
        Mouse.MoveTo(new Vector2(middle.x, middle.y));
        Mouse.Press(MouseButton.Left);
        run.Host.Step(0.1f);
        // The pointer goes 500 up, yet the direction must be limited to a length of 1.
        Mouse.MoveTo(new Vector2(middle.x, middle.y + 500));
        run.Host.Step(0.1f);
        Assert.Equal(1, ball.Direction.Length, 0.001f);
        Mouse.Release(MouseButton.Left);
        run.Host.Step(0.1f);
        Assert.Equal(0, ball.Direction.Length);

        run.Race.RaceOver();
        run.Host.Step(0.1f);
        Assert.Null(Shown);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_second_finger_steers_on_when_the_thumb_is_lifted(bool joystick)
    {
        using var run = new LevelRun(temp.Path, Yard.Level);
        var (stick, _, dPad) = SteeringDevices.Of(PlayerSlot.P1);
        Choose(joystick ? stick : dPad);
        run.Host.Step(0.1f);

        var corners = ((RectTransform)Shown!.Transform).WorldCorners;
        var middle = new Vector2(corners[0].x + corners[2].x, corners[0].y + corners[2].y) / 2;
        // The edge is half a width from the centre, so 0.4 of the width is far out but still on
        // the control. With a width of 100 that is 40 of 50.
        var side = (corners[2].x - corners[0].x) * 0.4f;
        var thumb = Touches.Begin(middle + Vector2.Right * side);
        Assert.Equal(Vector2.Right, WaitAndReadDirection());

        // The joystick follows one finger at a time. The arrows of the D-pad can be pressed together.
        var second = Touches.Begin(middle + Vector2.Up * side);
        Assert.Equal(joystick ? Vector2.Right : new Vector2(1, 1).Normalized, WaitAndReadDirection());
        Touches.End(thumb);
        Assert.Equal(Vector2.Up, WaitAndReadDirection());

        // The thumb comes back for a moment.
        thumb = Touches.Begin(middle - Vector2.Right * side);
        // Called for its step alone, so that the game notices the touch before it ends.
        WaitAndReadDirection();
        Touches.End(thumb);
        Assert.Equal(Vector2.Up, WaitAndReadDirection());
        Touches.End(second);
        Assert.Equal(Vector2.Zero, WaitAndReadDirection());

        // Rounds to three places and normalizes, so that (0.0002, 0.9) becomes exactly (0, 1) and
        // can be compared without a tolerance. The strength of the input gets lost, and zero stays
        // zero.
        Vector2 WaitAndReadDirection()
        {
            run.Host.Step(0.1f);
            var direction = ActionInputManager.GetPlayerInput(PlayerSlot.P1);
            return new Vector2(MathF.Round(direction.x, 3), MathF.Round(direction.y, 3)).Normalized;
        }
    }

    [Fact]
    public void The_mouse_can_swipe_in_a_race_unless_somebody_steers_by_moving_it()
    {
        using var run = new LevelRun(temp.Path, Yard.Level);
        Choose(SteeringDevices.Of(PlayerSlot.P1).Swipe);
        run.Host.Step(0.1f);
        Mouse.MoveTo(new Vector2(600, 300));
        Mouse.Press(MouseButton.Left);
        run.Host.Step(0.1f);
        Mouse.MoveTo(new Vector2(900, 300));
        run.Host.Step(0.1f);
        Assert.Equal(1, run.Ball.GetComponent<Ball>()!.Direction.Length, 0.01f);

        // Swiping needs a visible cursor, and steering by mouse a hidden one.
        Choose(SteeringDevices.Of(PlayerSlot.P1).Swipe, SteeringDevices.Mouse);
        Assert.False(CursorManager.Instance!.ShowCursor);
    }

    /// <summary>
    /// Replaces the first player's devices and applies that at once. A level must be loaded,
    /// because the settings are taken from the running game.
    /// </summary>
    private static void Choose(params InputController[] devices)
    {
        Context.Settings!.Input[PlayerSlot.P1].InputDevices = [.. devices.Select(InputDevice.For)];
        InputSettingsManager.Apply();
    }
}
