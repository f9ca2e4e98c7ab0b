using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Xunit;

namespace Rollendra.Game.Tests.Race;

public sealed class CameraShakeTests
{
    [Theory]
    [InlineData(240, 1)]
    [InlineData(60, 0)] // during a pause
    public void A_shake_stays_within_its_range_at_a_high_frame_rate_and_during_a_pause(int framesPerSecond, float timeScale)
    {
        using var folder = new TemporaryFolder();
        using var run = new LevelRun(folder.Path, "Colors/Blue A");
        var camera = run.Ball.Camera!.Transform;
        run.Host.Step(2);
        var restPosition = camera.Position;

        run.Host.FrameLength = 1f / framesPerSecond;
        CameraManager.Instance!.Shake(run.Ball, power: 10, duration: 1);
        run.Host.Step(0.2f);
        Clock.Scale = timeScale;
        var farthest = 0f;
        for (var frame = 0; frame < framesPerSecond; frame++)
        {
            run.Host.Step();
            farthest = MathF.Max(farthest, Vector3.Distance(camera.Position, restPosition));
        }

        // A power of 10 moves the camera by up to 0.6 along each axis, rarely along all at once. If the frames added up, it would move much
        // further.
        Assert.InRange(farthest, 0.1f, 0.7f);
    }
}
