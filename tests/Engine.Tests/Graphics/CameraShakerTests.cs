/*
 * Checks that a shake moves its object and later returns it to exactly the position it had before,
 * by stepping a headless host to a moment during the shake and then past its end.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Graphics;

public sealed class CameraShakerTests
{
    [Fact]
    public void A_shake_moves_the_camera_and_then_puts_it_back()
    {
        using var host = new HeadlessHost();
        var shaker = new SceneObject("Camera").AddComponent<CameraShaker>();
        var restPosition = new Vector3(1, 2, 3);
        shaker.Transform.Position = restPosition;

        // The shake lasts 1.1 s.
        shaker.ShakeOnce(magnitude: 10, roughness: 4, fadeIn: 0.1f, fadeOut: 1);
        // 0.3 s lies after the fade-in of 0.1 s and before the end at 1.1 s. The second step
        // reaches 1.3 s.
        host.Step(0.3f);
        var distanceWhileShaking = Vector3.Distance(shaker.Transform.Position, restPosition);
        host.Step(1);

        Assert.InRange(distanceWhileShaking, 0.01f, 1);
        Assert.Equal(restPosition, shaker.Transform.Position);
    }
}
