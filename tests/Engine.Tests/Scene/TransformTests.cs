/*
 * Checks how a transform keeps its position, angles and scale consistent when one angle is set,
 * its parent changes or its world pose is copied. The tests put a shared block into parents that
 * are turned, mirrored, stretched or flat, then read its local values back or compare points with
 * AssertSamePose. Comparing points shows whether two objects look alike even when their local
 * values differ. xUnit creates the class anew for each case, so no pose carries over from one case
 * to the next.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Scene;

public sealed class TransformTests : IDisposable
{
    /// <summary>
    /// Serves as angles and as a position. Its three values differ and none is zero, so swapped or
    /// dropped axes change the result.
    /// </summary>
    private static readonly Vector3 sample = new(10, 20, 30);

    private readonly HeadlessHost host = new();
    private readonly Transform block;

    /// <summary>
    /// The field initializers run first, so the host exists before these objects are created. The
    /// parent is neither turned nor scaled, so the block's local and world values agree at first.
    /// </summary>
    public TransformTests() => block = new SceneObject("Block", new SceneObject("Level").Transform).Transform;

    public void Dispose() => host.Dispose();

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void Setting_one_angle_keeps_the_others(int axis)
    {
        block.EulerAngles = sample;
        var expected = sample;
        for (var angle = -30; angle < 400; angle += 15)
        {
            expected[axis] = angle;
            // The angles are read back from the block in each round, so an angle that changed in
            // one round would spoil the following ones too. Setting just one axis must work beyond
            // a quarter turn as well, where the same rotation can be written with other angles.
            var angles = block.LocalEulerAngles;
            angles[axis] = angle;
            block.LocalEulerAngles = angles;

            Assert.True(block.LocalRotation == Quaternion.Euler(expected), $"{angle}");
            // Angles are read back within one full turn: -30 comes back as 330, and 390 as 30.
            Assert.Equal((angle + 360) % 360, block.LocalEulerAngles[axis]);
        }
    }

    [Fact]
    public void The_given_angles_are_returned_as_long_as_they_fit_the_rotation()
    {
        var steep = new Vector3(120, 20, 30);
        block.LocalEulerAngles = steep;
        // There is no tolerance here: the copy has to carry the given angles themselves, since
        // computing them from the rotation could give another set for the same rotation.
        Assert.Equal(steep, Copies.Make(block).LocalEulerAngles);

        // In a rotated parent, the block has other angles.
        var turned = new SceneObject("Turned") { Transform = { EulerAngles = sample } }.Transform;
        block.SetParent(turned);
        AssertAnglesFit(block);
        Assert.NotEqual(steep, block.LocalEulerAngles);
        // Without a parent, the block has the rotation it was first given, because its first
        // parent wasn't turned. The given angles fit again and come back exactly.
        block.SetParent(null);
        Assert.Equal(steep, block.LocalEulerAngles);

        // This rotation doesn't fit the given angles, so they have to be computed from it, which
        // is why the next check has a tolerance.
        block.LocalRotation = Quaternion.Euler(0, 45, 0);
        Assert.Equal(0, Vector3.Distance(new Vector3(0, 45, 0), block.LocalEulerAngles), 0.001f);

        // The physics turns the block.
        block.LocalEulerAngles = steep;
        block.SceneObject.AddComponent<SphereCollider>();
        block.SceneObject.AddComponent<Rigidbody>().AngularVelocity = Vector3.Up;
        host.Step(0.5f);
        AssertAnglesFit(block);
        Assert.NotEqual(steep, block.LocalEulerAngles);

        static void AssertAnglesFit(Transform block) => Assert.True(Quaternion.Euler(block.LocalEulerAngles) == block.LocalRotation);
    }

    [Theory]
    // scale of the parent, scale of the object in it
    [InlineData(1, 1, 1, 1, 1, 1)]
    [InlineData(2, 2, 2, 1, 3, 1)]
    [InlineData(-1, 1, 1, 1, 2, -1)]
    [InlineData(-2, -2, 2, 1, 1, 1)]
    [InlineData(1, -3, 1, -2, 2, 2)]
    public void A_free_object_can_copy_the_pose_of_one_with_scaled_parents(float x, float y, float z, float ownX, float ownY, float ownZ)
    {
        // The block is rotated about y, so x and z are scaled equally, apart from mirroring. Otherwise it would be sheared.
        var outer = new SceneObject("Outer") { Transform = { Position = sample, EulerAngles = sample, LocalScale = Vector3.One * 1.5f } };
        var inner = new SceneObject("Inner", outer.Transform) { Transform = { LocalPosition = sample, LocalScale = new Vector3(x, y, z) } };
        // The values below are meant relative to the inner object, so nothing needs to be
        // converted from the old parent.
        block.SetParent(inner.Transform, keepWorld: false);
        block.LocalPosition = Vector3.One;
        block.LocalEulerAngles = new Vector3(0, 40, 0);
        block.LocalScale = new Vector3(ownX, ownY, ownZ);

        var free = new SceneObject("Free").Transform;
        free.CopyWorldPose(block);
        AssertSamePose(block, free);

        // Changing the parent keeps the world pose, so the copied pose must also survive the
        // conversion into the scaled and mirrored parent.
        free.SetParent(inner.Transform);
        AssertSamePose(block, free);
    }

    [Theory]
    [InlineData(4, 90)]
    [InlineData(-1, 90)]
    [InlineData(-4, 270)]
    public void A_turned_object_keeps_its_look_in_a_stretched_or_mirrored_parent(float stretch, float angle)
    {
        var parent = new SceneObject("Parent") { Transform = { LocalScale = new Vector3(stretch, 1, 1) } };
        var free = new SceneObject("Free").Transform;

        // A quarter turn to either side.
        block.LocalEulerAngles = free.LocalEulerAngles = new Vector3(0, angle, 0);
        // The long side now lies across the direction in which the parent stretches. With a
        // stretch of 4, the block has to keep its length of 3 on x and become a quarter as large
        // on z. Dividing the scale axis by axis would shorten the wrong side.
        block.LocalScale = free.LocalScale = new Vector3(3, 1, 1);

        block.SetParent(parent.Transform);

        // The free object shows how the block looked before.
        AssertSamePose(free, block);
        // Matching points aren't enough: a half turn combined with two negative scales puts every
        // point in the same place, yet the axis directions differ.
        Assert.Equal(0, Vector3.Distance(free.Right, block.Right), 0.001f);
    }

    [Theory]
    [InlineData(3, 1, 1, 30)]
    [InlineData(-1, 1, 1, 65)]
    [InlineData(-3, 2, 1, 70)]
    [InlineData(2, 0, 3, 90)]
    public void Moving_an_object_to_a_container_and_back_keeps_its_angles_and_size(float x, float y, float z, float angle)
    {
        var size = new Vector3(6, -1, 2);
        var container = new SceneObject("Container") { Transform = { EulerAngles = Vector3.Up * 20, LocalScale = new Vector3(x, y, z) } };
        var (home, angles) = (block.Parent, new Vector3(0, angle, 0));
        (block.LocalEulerAngles, block.LocalScale) = (angles, size);

        // Inside the container the block may be skewed, which angles and scale can't express
        // exactly. A hundred round trips would add up the loss if each one started from
        // approximated values.
        for (var i = 0; i < 100; i++)
        {
            block.SetParent(container.Transform);
            block.SetParent(home);
        }

        Assert.Equal(0, Vector3.Distance(angles, block.LocalEulerAngles), 0.01f);
        Assert.Equal(0, Vector3.Distance(size, block.LocalScale), 0.001f);
    }

    [Fact]
    public void An_object_keeps_its_length_and_width_in_a_flat_parent()
    {
        block.LocalScale = new Vector3(6, 1, 2);
        block.SetParent(new SceneObject("Flat") { Transform = { LocalScale = new Vector3(0.5f, 0, 0.25f) } }.Transform);
        // Lengths are divided by the parent's scale: 6 / 0.5 = 12 and 2 / 0.25 = 8. The height
        // can't be divided by 0, so it stays 1.
        Assert.Equal(new Vector3(12, 1, 8), block.LocalScale);
    }

    [Fact]
    public void The_copied_pose_of_a_skewed_object_is_close_to_it()
    {
        // Stretching the turned block skews it. Its tip lies at 6 * cos 30° * 2, about 10.4, along
        // x and 3 across, so the tolerance of 1 below is about a tenth of the length.
        block.Parent!.LocalScale = new Vector3(2, 1, 1);
        block.LocalEulerAngles = new Vector3(0, 30, 0);
        block.LocalScale = new Vector3(6, 1, 1);

        var free = new SceneObject("Free").Transform;
        free.CopyWorldPose(block);

        // Free objects can't be skewed. The block is 6 long.
        Assert.InRange(Vector3.Distance(block.TransformPoint(Vector3.Right), free.TransformPoint(Vector3.Right)), 0, 1);
    }

    private static void AssertSamePose(Transform expected, Transform actual)
    {
        // The origin and the ends of the three axes determine position, rotation, scale, mirroring
        // and skew together.
        foreach (var corner in new[] { Vector3.Zero, Vector3.Right, Vector3.Up, Vector3.Forward })
            Assert.Equal(0, Vector3.Distance(expected.TransformPoint(corner), actual.TransformPoint(corner)), 0.001f);
    }

    /// <summary>The uneven numbers cause large rounding errors.</summary>
    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(270, 137.75f, 90)]
    [InlineData(10, 20, 30)]
    public void An_object_in_a_flat_parent_moves_to_its_origin_and_does_not_become_huge(float x, float y, float z)
    {
        var angles = new Vector3(180, 45.58f, 45);
        var flat = new SceneObject("Flat") { Transform = { EulerAngles = angles, LocalScale = new Vector3(7.49f, 0, 0) } };
        // Turned within the flat object, the inner one has flat directions that no longer match
        // its own axes. Rounding can then leave tiny sizes in place of zeros, and dividing by
        // those would give an enormous position or scale.
        var inner = new SceneObject("Inner", flat.Transform) { Transform = { LocalEulerAngles = new Vector3(x, y, z) } };
        block.Position = sample;

        block.SetParent(inner.Transform);

        Assert.Equal(Vector3.Zero, block.LocalPosition);
        Assert.InRange(block.LocalScale.Length, 0, 10);
    }
}
