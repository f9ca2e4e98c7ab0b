/*
 * Rolls marbles over track pieces in the simulated physics, to show that pieces join without a
 * bump and that the whole gallery can be passed. One test loads the gallery as a scene, and the
 * other lays its own row with Place, which creates a piece from its template, positions and
 * changes it, and only then loads it. The constructor registers what both need, after the host
 * exists.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Procedural;
using Rollendra.Tools.Galleries;
using Xunit;

namespace Rollendra.Game.Tests.Procedural;

public sealed class RollingTests : IDisposable
{
    private const float Radius = 0.41f;
    private readonly HeadlessHost host = new();

    public RollingTests()
    {
        Subsystems.Register();
        GalleryScenes.Register();
    }

    public void Dispose() => host.Dispose();

    [Fact]
    public void A_marble_rolls_down_the_whole_gallery()
    {
        SceneManager.Load("Track Gallery");
        host.Step(0.1f);
        var marble = SceneManager.Find<TrackGallery>()!.Marble.GetComponent<Rigidbody>()!;

        // It comes to rest on the round floor at the end, at height -12.01 and from z = 45 on.
        Assert.True(host.StepUntil(() => marble.Position.y < -20 || (marble.Position.z > 46 && marble.Velocity.Length < 0.01f), 40));
        // The centre rests one radius above the floor, at -11.6. A marble that fell off ends the
        // wait early below -20, and fails here.
        Assert.Equal(-12.01f + Radius, marble.Position.y, 2);
    }

    [Theory]
    [InlineData(2)]
    [InlineData(8)]
    [InlineData(20)]
    public void A_marble_feels_no_joint_between_pieces(float speed)
    {
        // A row from z = -10 to 38. Blocks end at their position, other pieces begin there.
        Place("Block", new Vector3(-2, 0, 0), block => block.Transform.LocalScale = new Vector3(4, 1, 10));
        Place("BoxCurve", Vector3.Zero, piece => piece.GetComponent<ProceduralBoxCurve>()!.Curve = Straight(10));
        Place("StraightSlide", new Vector3(-2, 0, 10), slide =>
        {
            // The turn points the slide's x axis along +z. Without a slope its surface stays level
            // with its neighbours from z = 10 to 18.
            slide.Transform.LocalRotation = Quaternion.Euler(0, 270, 0);
            slide.GetComponent<ProceduralSlideStraight>()!.slope = 0;
        });
        Place("EasySlide", new Vector3(0, 0, 18), piece => piece.GetComponent<ProceduralEasySlide>()!.Curve = Straight(10));
        Place("Block", new Vector3(-2, 0, 38), block => block.Transform.LocalScale = new Vector3(4, 1, 10));

        var marble = new SceneObject("Marble");
        marble.Transform.Position = new Vector3(0, Radius, -9);
        var ball = marble.AddComponent<SphereCollider>();
        ball.Radius = Radius;
        ball.Surface = Surface.Marble();
        var body = marble.AddComponent<Rigidbody>();
        body.MaxAngularVelocity = 1000;
        body.AngularDrag = 0;
        body.RollingFriction = 0;
        body.Velocity = Vector3.Forward * speed;
        // Rolling without slipping needs this spin, about 49 radians per second at a speed of 20.
        // With less, friction would change the speed at the start, and the limits below would
        // blame a joint.
        body.AngularVelocity = Vector3.Right * (speed / Radius);
        // Presses the marble down, so that it follows the surface and cannot skip over a gap.
        marble.AddComponent<ConstantForce>().Force = new Vector3(0, -50, 0);

        // Ends 2 before the edge of the last block. A marble that gets stuck cannot loop for ever,
        // because its speed then leaves the range.
        while (body.Position.z < 36)
        {
            host.Step();
            Assert.InRange(body.Position.y, Radius - 0.002f, Radius + 0.002f);
            Assert.InRange(body.Position.x, -0.01f, 0.01f);
            Assert.InRange(body.Velocity.z, speed * 0.99f, speed * 1.01f);
        }
    }

    private static BezierCurve Straight(float length) => new([new(Vector3.Zero), new(new Vector3(0, 0, length))]);

    private static void Place(string id, Vector3 position, Action<SceneObject> configure)
    {
        var piece = TemplateRegistry.Create($"Static/{id}");
        piece.Transform.Position = position;
        configure(piece);

        // RendererFragment would need a level's materials.
        foreach (var fragment in piece.GetComponents<BlockFragment>().Where(fragment => fragment is not RendererFragment))
            fragment.Load([]);
        foreach (var part in piece.GetComponents<IBlockLoaded>()) part.OnLoaded();
    }
}
