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

    private static OnScreenControl? Shown => SceneManager.Find<OnScreenControl>();

    [Fact]
    public void Who_steers_with_the_joystick_drags_it_until_the_race_is_over()
    {
        using var run = new LevelRun(temp.Path, Yard.Level);
        Assert.Null(Shown);
        Assert.False(CursorManager.Instance!.ShowCursor);

        Choose(SteeringDevices.Of(PlayerSlot.P1).Joystick);
        run.Host.Step(0.1f);
        Assert.True(CursorManager.Instance.ShowCursor);

        var ball = run.Ball.GetComponent<Ball>()!;
        var ring = (RectTransform)Shown!.Transform;
        var middle = (ring.WorldCorners[0] + ring.WorldCorners[2]) / 2;
        Mouse.MoveTo(new Vector2(middle.x, middle.y));
        Mouse.Press(MouseButton.Left);
        run.Host.Step(0.1f);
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
    public void A_second_finger_disturbs_no_thumb_and_steers_on_when_that_is_lifted(bool joystick)
    {
        using var run = new LevelRun(temp.Path, Yard.Level);
        var (stick, _, dPad) = SteeringDevices.Of(PlayerSlot.P1);
        Choose(joystick ? stick : dPad);
        run.Host.Step(0.1f);

        var corners = ((RectTransform)Shown!.Transform).WorldCorners;
        var middle = new Vector2(corners[0].x + corners[2].x, corners[0].y + corners[2].y) / 2;
        var side = (corners[2].x - corners[0].x) * 0.4f;
        var thumb = Touches.Begin(middle + Vector2.Right * side);
        Assert.Equal(Vector2.Right, Direction());
        var second = Touches.Begin(middle + Vector2.Up * side);
        Assert.Equal(joystick ? Vector2.Right : new Vector2(1, 1).Normalized, Direction());
        Touches.End(thumb);
        Assert.Equal(Vector2.Up, Direction());

        thumb = Touches.Begin(middle - Vector2.Right * side);
        Direction();
        Touches.End(thumb);
        Assert.Equal(Vector2.Up, Direction());
        Touches.End(second);
        Assert.Equal(Vector2.Zero, Direction());

        Vector2 Direction()
        {
            run.Host.Step(0.1f);
            var direction = ActionInputManager.GetPlayerInput(PlayerSlot.P1);
            return new Vector2(MathF.Round(direction.x, 3), MathF.Round(direction.y, 3)).Normalized;
        }
    }

    [Fact]
    public void The_mouse_swipes_in_a_race_unless_somebody_steers_by_moving_it()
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

        Choose(SteeringDevices.Of(PlayerSlot.P1).Swipe, SteeringDevices.Mouse);
        Assert.False(CursorManager.Instance!.ShowCursor);
    }

    private static void Choose(params InputController[] devices)
    {
        Context.Settings!.Input[PlayerSlot.P1].InputDevices = [.. devices.Select(InputDevice.For)];
        InputSettingsManager.Apply();
    }
}
