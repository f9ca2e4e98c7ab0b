using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Graphics;

public sealed class CameraShakerTests
{
    [Fact]
    public void A_shake_moves_the_camera_round_its_rest_and_leaves_it_there()
    {
        using var host = new HeadlessHost();
        var shaker = new SceneObject("Camera").AddComponent<CameraShaker>();
        var restPosition = new Vector3(1, 2, 3);
        shaker.Transform.Position = restPosition;

        shaker.ShakeOnce(10, 4, 0.1f, 1);
        host.Step(0.3f);
        var distance = Vector3.Distance(shaker.Transform.Position, restPosition);
        host.Step(1);

        Assert.InRange(distance, 0.01f, 1);
        Assert.Equal(restPosition, shaker.Transform.Position);
    }
}
