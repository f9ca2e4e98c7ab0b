using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Race;
using Xunit;

namespace Rollendra.Game.Tests.Input;

public sealed class SteeringTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    private static void Choose(InputController controller) => PlayerControls.Apply(new PlayerControlSettings
    {
        Chosen = new Dictionary<PlayerSlot, IReadOnlyList<InputDevice>> { [PlayerSlot.P1] = [InputDevice.For(controller)] },
    });

    /// <summary>The steering in the next frame, after the given input.</summary>
    private Vector2 Next(Action? input = null)
    {
        var read = Vector2.Zero;
        host.ReadInput = () =>
        {
            input?.Invoke();
            read = ActionInputManager.GetPlayerInput(PlayerSlot.P1);
            ActionInputManager.GetPlayerInput(PlayerSlot.P2);
        };
        host.Step();
        return read;
    }

    [Fact]
    public void The_mouse_steers_only_while_it_is_locked_and_swings_back()
    {
        Choose(SteeringDevices.Mouse);
        Assert.Equal(Vector2.Zero, Next(() => Mouse.MoveBy(new Vector2(50, 0))));
        Cursor.Locked = true;
        Assert.Equal(0.5f, Next(() => Mouse.MoveBy(new Vector2(54, 0))).x, 0.01f);
        for (var i = 0; i < 7; i++) Next();
        Assert.Equal(0.24f, Next().x, 0.01f);
        Assert.Equal(1, Next(() => Mouse.MoveBy(new Vector2(0, 999))).Length, 1e-4f);
    }

    [Fact]
    public void A_finger_is_a_stick_whose_middle_follows()
    {
        var swipe = SteeringDevices.Of(PlayerSlot.P1).Swipe;
        Choose(swipe);
        var finger = 0;
        Assert.Equal(Vector2.Zero, Next(() => finger = Touches.Begin(new Vector2(300, 300))));
        Assert.Equal(0.5f, Next(() => Touches.Move(finger, new Vector2(343.2f, 300))).x, 0.01f);
        Assert.Equal(1, Next(() => Touches.Move(finger, new Vector2(600, 300))).x, 0.01f);
        Assert.Equal(0.5f, Next(() => Touches.Move(finger, new Vector2(556.8f, 300))).x, 0.01f);
        Assert.Equal(Vector2.Zero, Next(() => Touches.End(finger)));
    }

    [Fact]
    public void A_pressed_mouse_button_is_a_finger_while_the_cursor_is_seen()
    {
        Choose(SteeringDevices.Of(PlayerSlot.P1).Swipe);
        Next(() => Mouse.MoveTo(new Vector2(300, 300)));
        Assert.Equal(Vector2.Zero, Next(() => Mouse.Press(MouseButton.Left)));
        Assert.Equal(0.5f, Next(() => Mouse.MoveTo(new Vector2(343.2f, 300))).x, 0.01f);
        Cursor.Locked = true;
        Assert.Equal(Vector2.Zero, Next());
    }

    [Fact]
    public void Another_finger_takes_over_when_it_comes_down_as_the_first_is_lifted()
    {
        Choose(SteeringDevices.Of(PlayerSlot.P1).Swipe);
        var finger = 0;
        Next(() => finger = Touches.Begin(new Vector2(300, 300)));
        Next(() =>
        {
            Touches.End(finger);
            finger = Touches.Begin(new Vector2(600, 300));
        });
        Assert.Equal(1, Next(() => Touches.Move(finger, new Vector2(900, 300))).x, 0.01f);
    }

    [Fact]
    public void A_finger_belongs_to_the_view_in_which_it_began()
    {
        SwipeSteering.For(PlayerSlot.P1).View = new Rect(0, 0, 0.5f, 1);
        Choose(SteeringDevices.Of(PlayerSlot.P1).Swipe);
        var finger = 0;
        Next(() => finger = Touches.Begin(new Vector2(900, 300)));
        Assert.Equal(Vector2.Zero, Next(() => Touches.Move(finger, new Vector2(300, 300))));
    }

    [Theory]
    [InlineData(300, 1, 0)]
    [InlineData(900, 0, 1)]
    public void Two_who_swipe_in_one_view_have_half_of_it_each(float x, float first, float second)
    {
        PlayerSlot[] slots = [PlayerSlot.P1, PlayerSlot.P2];
        PlayerControls.Apply(new PlayerControlSettings
        {
            Racing = slots,
            Chosen = slots.ToDictionary(
                slot => slot, IReadOnlyList<InputDevice> (slot) => [InputDevice.For(SteeringDevices.Of(slot).Swipe)]),
        });
        var finger = 0;
        Next(() => finger = Touches.Begin(new Vector2(x, 300)));
        Next(() => Touches.Move(finger, new Vector2(x, 600)));
        Assert.Equal(first, Next().y, 0.01f);
        Assert.Equal(second, ActionInputManager.GetPlayerInput(PlayerSlot.P2).y, 0.01f);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Tilting_rolls_the_ball_downhill(bool experimental)
    {
        TiltSteering.Experimental = experimental;
        Hold(forwards: 0, right: 0);
        TiltSteering.CacheReference();
        Choose(SteeringDevices.Gyro);
        Assert.Equal(0, Next().Length, 0.01f);
        Assert.True(Next(() => Hold(forwards: 12.5f, right: 0)).y > 0.45f);
        Assert.True(Next(() => Hold(forwards: 0, right: 12.5f)).x > 0.45f);
        Assert.Equal(-1, Next(() => Hold(forwards: -40, right: 0)).y, 0.01f);

        // People hold a device tilted towards themselves, here by 40 degrees. The parameters say how far it's tilted from there.
        static void Hold(float forwards, float right)
        {
            var pitch = (40 - forwards) * MathF.PI / 180;
            var roll = right * MathF.PI / 180;
            Sensors.Hold(new Vector3(-MathF.Sin(roll), MathF.Sin(pitch) * MathF.Cos(roll), MathF.Cos(pitch) * MathF.Cos(roll)));
        }
    }

    [Theory]
    [InlineData(10, 1, 1, 0)]
    [InlineData(-10, 9, -1, 1)]
    [InlineData(0, -3, 0, -1)]
    public void Arrows_on_the_screen_know_eight_directions(float x, float y, float right, float up) =>
        Assert.Equal(new Vector2(right, up), OnScreenControl.ArrowsAt(new Vector2(x, y)));
}
