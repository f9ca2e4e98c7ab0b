/*
 * Checks ray, sphere, line, box and overlap queries against small scenes with known distances.
 * Scenes are either simulated until a ball leans against something or queried without any step,
 * which shows that a moved object is found at its new place. IsGrounded is the query that two of
 * the tests share. Other tests cover layers, triggers, one-sided triangles and colliders skewed by
 * their parents.
 */
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Physics;

/// <summary>Casts find what lies ahead, not what they start in or what a ball only leans against.</summary>
public class CastTests
{
    /// <summary>
    /// Casts a ball-sized sphere down from a quarter radius above the ball, because a cast ignores
    /// what it starts in and could otherwise miss the floor it touches. With a length of half a
    /// radius, it reaches a quarter radius, about 0.1, below the ball. Walls at its side and the
    /// ball itself must not count.
    /// </summary>
    private static bool IsGrounded(Rigidbody ball, out CastHit hit) =>
        Casts.Sphere(ball.Position + new Vector3(0, Track.Radius / 4, 0), Track.Radius, Vector3.Down, out hit, Track.Radius / 2);

    [Fact]
    public void Casts_find_what_lies_ahead_even_after_a_move_but_not_what_they_start_in()
    {
        using var track = new Track();
        track.Blocks(-4, 4, -4, 4);
        var wall = track.Box(new Vector3(2.5f, 1, 0), new Vector3(1, 2, 8));
        var ball = track.RollingBall(new Vector3(2 - Track.Radius, 0, 0.3f), Vector3.Zero);
        // The added pull of 20 towards the wall keeps the ball pressed against it, the case in
        // which a sphere cast could report the wall instead of the floor.
        Track.SetGravity(ball, Track.Gravity + new Vector3(20, 0, 0));
        track.Run(0.5f);

        var limits = new Limits();
        // The ray starts at the ball's centre, so the first hit has to be the floor, one radius
        // below.
        var isBelow = Casts.Ray(ball.Position, Vector3.Down, out var hit, 5) && hit.Normal.y > 0.999f;
        limits.Holds(isBelow && MathF.Abs(hit.Distance - Track.Radius) < 0.001f, "ray from inside a ball");
        limits.Holds(IsGrounded(ball, out hit) && hit.Collider != wall && hit.Normal.y > 0.999f, "pressed against a wall");

        // The wall begins at 2.
        var hitsWall = Casts.Sphere(new Vector3(0, 1, -2), 0.3f, Vector3.Right, out hit, 5) && hit.Collider == wall;
        // The distance is how far the sphere's centre travels, so its radius is taken off: 2 - 0.3
        // = 1.7.
        limits.Holds(hitsWall && hit.Normal.x < -0.999f && MathF.Abs(hit.Distance - (2 - 0.3f)) < 0.001f, "sphere towards the wall");

        limits.Holds(!Casts.Ray(new Vector3(2.5f, 1, 0), Vector3.Forward, out _), "ray from inside the wall");
        hitsWall = Casts.Ray(new Vector3(2.5f, 1, 20), Vector3.Back, out hit) && hit.Collider == wall;
        limits.Holds(hitsWall && hit.Normal.z > 0.999f, "the same line from outside");

        // No step runs from here on, so the queries have to take the new positions into account by
        // themselves.
        ball.Position = new Vector3(0, 1.2f, 0);
        limits.Holds(!IsGrounded(ball, out _), "ball 0.8 above the floor");
        limits.Holds(Casts.OverlapSphere(new Vector3(0, 1.2f, 0), 0.1f).Contains(ball.GetComponent<SphereCollider>()!),
            "the ball is found where it was put a moment ago");
        wall.Transform.Position = new Vector3(0, 10, 0);
        // The wall now spans x from -0.5 to 0.5 and y from 9 to 11. The line runs down exactly
        // along its side, which still counts as a hit.
        limits.Holds(Casts.Line(new Vector3(0.5f, 20, 0), new Vector3(0.5f, 5, 0), out hit) && hit.Collider == wall, "so is the wall");
        limits.Holds(wall.Bounds == new Bounds(new Vector3(0, 10, 0), new Vector3(1, 2, 8)), "and its box is right");
        limits.Check();
    }

    /// <summary>
    /// Floor and wall are one collider here, so only the triangle that was hit can tell them apart.
    /// Beyond 2, the mesh rises by 20 for each unit, which is nearly upright.
    /// </summary>
    [Fact]
    public void A_marble_at_a_wall_finds_the_floor_of_the_same_mesh()
    {
        using var track = new Track();
        track.Mesh(TestMeshes.Grid(-4, 8, -2, 2, 0.5f, (x, _) => x > 2 ? (x - 2) * 20 : 0));
        var ball = track.RollingBall(new Vector3(1, 0, 0.3f), new Vector3(3, 0, 0));
        Track.SetGravity(ball, Track.Gravity + new Vector3(20, 0, 0));
        track.Run(1);
        Assert.True(IsGrounded(ball, out var hit) && hit.Normal.y > 0.999f);
    }

    [Fact]
    public void Casts_and_overlaps_find_the_given_layers_and_triggers_only_on_request()
    {
        using var track = new Track();
        var near = track.Box(new Vector3(0, 1, 0), Vector3.One); // from 0.5 to 1.5
        var far = track.Mesh(TestMeshes.Grid(-2, 2, -2, 2, 1)); // at 0
        far.SceneObject.Layer = 8;
        // The box lies above the mesh but is on a layer that ordinary rays skip, so the layers
        // asked for decide which of the two is found.
        near.SceneObject.Layer = BuiltInLayers.IgnoreRaycast;
        var volume = track.Trigger(new Vector3(0, 3, 0), Vector3.One); // from 2.5 to 3.5

        // Straight down a seam of the mesh, where four triangles meet.
        var origin = new Vector3(0, 6, 0);
        // Returns the first collider below the origin, or null if the ray meets nothing on these
        // layers.
        Collider? First(uint layers, bool triggers = false) =>
            Casts.Ray(origin, Vector3.Down, out var hit, layers: layers, triggers: triggers) ? hit.Collider : null;
        Assert.Same(far, First(BuiltInLayers.Raycast));
        Assert.Same(near, First(BuiltInLayers.All));
        Assert.Same(volume, First(BuiltInLayers.All, triggers: true));
        // Queries take a mask with one bit for each layer, while Debris is a layer's number and
        // has to be shifted first.
        Assert.Null(First(1u << BuiltInLayers.Debris));

        // From a height of 1.4 to 2, and from 3.4 to 4.4.
        Assert.Equal([near], Casts.OverlapBox(new Vector3(0, 1.7f, 0), new Vector3(5, 0.6f, 5), Quaternion.Identity, BuiltInLayers.All));
        Assert.Equal([volume], Casts.OverlapSphere(new Vector3(0, 3.9f, 0), 0.5f, BuiltInLayers.All, triggers: true));

        // From below the mesh to just below the box.
        Assert.False(Casts.Ray(new Vector3(0.3f, -5, 0.3f), Vector3.Up, out _, 5.4f), "triangles are solid on one side");
    }

    /// <summary>The scales of all parents count, and a rotated box becomes skewed below a stretched parent.</summary>
    [Fact]
    public void Colliders_are_stretched_and_skewed_like_the_drawn_object()
    {
        using var track = new Track();
        var parent = new SceneObject("Parent").Transform;
        parent.LocalScale = new Vector3(4, 1, 1);
        var box = track.Box(Vector3.Zero, Vector3.One);
        // Keeping the local values lets the parent's stretch act on the box. Keeping the world
        // pose would work against it.
        box.Transform.SetParent(parent, keepWorld: false);
        box.Transform.LocalRotation = Quaternion.AngleAxis(45, Vector3.Forward);
        var mesh = track.Mesh(Engine.Graphics.MeshShapes.Cube);
        mesh.Transform.SetParent(parent, keepWorld: false);
        mesh.Transform.LocalRotation = box.Transform.LocalRotation;

        // A cube on its edge reaches up to half of its diagonal, 0.7071. The parent makes it four times as wide.
        // So its edge falls by x / 4: at 1.4, it is at 0.7071 - 0.35.
        foreach (var (collider, other) in new (Collider, Collider)[] { (box, mesh), (mesh, box) })
        {
            // Both shapes are in the same place, so one is switched off while the other is tested.
            // The mesh serves as the drawn shape that the box has to match.
            other.Enabled = false;
            collider.Enabled = true;
            AssertNear(0.7071f, Hit(new Vector3(0.01f, 5, 0), Vector3.Down).y);
            AssertNear(2.8284f, Hit(new Vector3(9, 0.001f, 0), Vector3.Left).x);
            AssertNear(0.357f, Hit(new Vector3(1.4f, 5, 0), Vector3.Down).y);

            // A miss gives NaN, and since each comparison with NaN is false, the check below fails
            // instead of passing by chance.
            Vector3 Hit(Vector3 origin, Vector3 direction) =>
                Casts.Ray(origin, direction, out var hit) ? hit.Point : new Vector3(float.NaN, float.NaN, float.NaN);

            void AssertNear(float expected, float actual) =>
                Assert.True(MathF.Abs(actual - expected) < 0.01f, $"{collider}: {actual} instead of {expected}");
        }
    }
}
