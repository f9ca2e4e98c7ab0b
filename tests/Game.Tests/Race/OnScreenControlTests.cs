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

        Context.Settings!.Input[PlayerSlot.P1].InputDevices = [InputDevice.For(SteeringDevices.Of(PlayerSlot.P1).Joystick)];
        InputSettingsManager.Apply();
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
}
