/*
 * Checks how mouse, touch, tilt and on-screen arrows turn into a steering vector. Most tests
 * choose a device for P1 with Choose, then feed one input per frame through RunFrame, which
 * returns what P1 steers in that frame. The order of frames matters, because a finger's middle, a
 * mouse push and the tilt reference carry over from one frame to the next. Expected values follow
 * from pixel distances in a window 720 pixels high.
 */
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
    /// <summary>In pixels. A finger moves 12 % of the window's height for a full push.</summary>
    private const float HalfPush = 0.12f * 720 / 2;

    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so each case steps its own
    /// host and disposes of it afterwards.
    /// </summary>
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    /// <summary>
    /// Sets P1's devices to this one alone, so no other device can contribute to the steering that
    /// a test measures.
    /// </summary>
    private static void Choose(InputController controller) => PlayerControls.Apply(new PlayerControlSettings
    {
        Chosen = new Dictionary<PlayerSlot, IReadOnlyList<InputDevice>> { [PlayerSlot.P1] = [InputDevice.For(controller)] },
    });

    /// <summary>Runs a frame with the given input, and returns how P1 steers in it.</summary>
    private Vector2 RunFrame(Action? input = null)
    {
        // Assigned inside the callback, because the steering has to be read during the frame. It
        // would stay zero if the step didn't run ReadInput.
        var steering = Vector2.Zero;
        host.ReadInput = () =>
        {
            // The input comes before the reading, so a test sees its effect in the same frame.
            input?.Invoke();
            steering = ActionInputManager.GetPlayerInput(PlayerSlot.P1);

            // P2 only notices a finger that comes down if its input is read in the same frame.
            ActionInputManager.GetPlayerInput(PlayerSlot.P2);
        };
        host.Step();
        return steering;
    }

    [Fact]
    public void The_mouse_steers_only_while_the_cursor_is_locked_and_its_push_soon_fades()
    {
        Choose(SteeringDevices.Mouse);
        Assert.Equal(Vector2.Zero, RunFrame(() => Mouse.MoveBy(new Vector2(50, 0))));

        // A full push is 15 % of the window's height of 720 pixels.
        Cursor.Locked = true;
        // 15 % of 720 is 108 pixels, so 54 pixels are half a push.
        Assert.Equal(0.5f, RunFrame(() => Mouse.MoveBy(new Vector2(54, 0))).x, 0.01f);

        // The push halves in 0.15 seconds. These are 8 frames of 0.02 seconds.
        for (var frame = 0; frame < 7; frame++) RunFrame();
        // After 8 frames, 0.16 seconds have passed: 0.5 * 0.5^(0.16 / 0.15) is about 0.24.
        Assert.Equal(0.24f, RunFrame().x, 0.01f);
        // 999 pixels are far beyond the 108 of a full push, so the length is capped at 1,
        // including what is left of the push to the right.
        Assert.Equal(1, RunFrame(() => Mouse.MoveBy(new Vector2(0, 999))).Length, 1e-4f);
    }

    [Fact]
    public void A_finger_steers_like_a_stick_whose_middle_follows_it()
    {
        var swipe = SteeringDevices.Of(PlayerSlot.P1).Swipe;
        Choose(swipe);
        var finger = 0;
        // The middle lies where the finger comes down, so touching alone doesn't steer.
        Assert.Equal(Vector2.Zero, RunFrame(() => finger = Touches.Begin(new Vector2(300, 300))));
        Assert.Equal(0.5f, RunFrame(() => Touches.Move(finger, new Vector2(300 + HalfPush, 300))).x, 0.01f);
        // A full push is 86.4 pixels. The finger is 300 away, so the middle is pulled along to 600
        // - 86.4 = 513.6.
        Assert.Equal(1, RunFrame(() => Touches.Move(finger, new Vector2(600, 300))).x, 0.01f);
        // Now 556.8 - 513.6 = 43.2 pixels, half a push. Had the middle stayed at 300, this would
        // still be a full push.
        Assert.Equal(0.5f, RunFrame(() => Touches.Move(finger, new Vector2(600 - HalfPush, 300))).x, 0.01f);
        Assert.Equal(Vector2.Zero, RunFrame(() => Touches.End(finger)));
    }

    [Fact]
    public void The_mouse_steers_like_a_finger_while_its_button_is_pressed_and_the_cursor_is_visible()
    {
        Choose(SteeringDevices.Of(PlayerSlot.P1).Swipe);
        // The cursor gets its place in an earlier frame, so that the press starts from there.
        RunFrame(() => Mouse.MoveTo(new Vector2(300, 300)));
        Assert.Equal(Vector2.Zero, RunFrame(() => Mouse.Press(MouseButton.Left)));
        Assert.Equal(0.5f, RunFrame(() => Mouse.MoveTo(new Vector2(300 + HalfPush, 300))).x, 0.01f);
        Cursor.Locked = true;
        // The button is still down here. Locking the cursor is enough to end the swipe.
        Assert.Equal(Vector2.Zero, RunFrame());
    }

    [Fact]
    public void Another_finger_can_take_over_in_the_frame_in_which_the_first_is_lifted()
    {
        Choose(SteeringDevices.Of(PlayerSlot.P1).Swipe);
        var finger = 0;
        RunFrame(() => finger = Touches.Begin(new Vector2(300, 300)));
        RunFrame(() =>
        {
            Touches.End(finger);
            finger = Touches.Begin(new Vector2(600, 300));
        });
        // The middle is the second finger's own start at 600. Its 300 pixels to the right are more
        // than a full push.
        Assert.Equal(1, RunFrame(() => Touches.Move(finger, new Vector2(900, 300))).x, 0.01f);
    }

    [Fact]
    public void A_finger_steers_only_in_the_view_in_which_it_came_down()
    {
        // The view is given in shares of the window, here its left half. The finger comes down to
        // the right of it and then moves into it, which must not count.
        SwipeSteering.For(PlayerSlot.P1).View = new Rect(0, 0, 0.5f, 1);
        Choose(SteeringDevices.Of(PlayerSlot.P1).Swipe);
        var finger = 0;
        RunFrame(() => finger = Touches.Begin(new Vector2(900, 300)));
        Assert.Equal(Vector2.Zero, RunFrame(() => Touches.Move(finger, new Vector2(300, 300))));
    }

    [Theory]
    [InlineData(300, 1, 0)]
    [InlineData(900, 0, 1)]
    public void Two_players_who_swipe_in_the_same_view_have_half_of_it_each(float x, float first, float second)
    {
        PlayerSlot[] slots = [PlayerSlot.P1, PlayerSlot.P2];
        PlayerControls.Apply(new PlayerControlSettings
        {
            Racing = slots,
            Chosen = slots.ToDictionary(
                slot => slot, IReadOnlyList<InputDevice> (slot) => [InputDevice.For(SteeringDevices.Of(slot).Swipe)]),
        });
        var finger = 0;
        RunFrame(() => finger = Touches.Begin(new Vector2(x, 300)));
        RunFrame(() => Touches.Move(finger, new Vector2(x, 600)));
        // The finger rests in this frame but still pushes upwards, as its distance from the middle
        // counts and not its last movement. P2 is read right after the frame.
        Assert.Equal(first, RunFrame().y, 0.01f);
        Assert.Equal(second, ActionInputManager.GetPlayerInput(PlayerSlot.P2).y, 0.01f);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Tilting_rolls_the_ball_downhill(bool experimental)
    {
        TiltSteering.Experimental = experimental;
        Hold(forwards: 0, right: 0);
        // Takes the pose held at this moment as the neutral one, so the device must be held
        // before. Later tilts count from these 40 degrees.
        TiltSteering.CacheReference();
        Choose(SteeringDevices.Gyro);
        Assert.Equal(0, RunFrame().Length, 0.01f);

        // A tilt of 25 degrees or more steers with full force.
        Assert.True(RunFrame(() => Hold(forwards: 12.5f, right: 0)).y > 0.45f);
        Assert.True(RunFrame(() => Hold(forwards: 0, right: 12.5f)).x > 0.45f);
        Assert.Equal(-1, RunFrame(() => Hold(forwards: -40, right: 0)).y, 0.01f);

        // People hold a device tilted towards themselves, here by 40 degrees. The parameters say how far it's tilted from there.
        static void Hold(float forwards, float right)
        {
            // Tilting forwards lowers the pitch: 12.5 degrees give 27.5, and -40 give 80. The
            // vector below has length 1 for any pair of angles.
            var pitch = (40 - forwards) * MathF.PI / 180;
            var roll = right * MathF.PI / 180;
            Sensors.Hold(new Vector3(-MathF.Sin(roll), MathF.Sin(pitch) * MathF.Cos(roll), MathF.Cos(pitch) * MathF.Cos(roll)));
        }
    }

    /// <summary>
    /// The direction snaps to the nearest multiple of 45 degrees. (-10, 9) lies at about 138
    /// degrees and becomes 135, reported as (-1, 1) without being shortened to length 1.
    /// </summary>
    [Theory]
    [InlineData(10, 1, 1, 0)]
    [InlineData(-10, 9, -1, 1)]
    [InlineData(0, -3, 0, -1)]
    public void Arrows_on_the_screen_know_eight_directions(float x, float y, float right, float up) =>
        Assert.Equal(new Vector2(right, up), OnScreenControl.ArrowsAt(new Vector2(x, y)));
}
