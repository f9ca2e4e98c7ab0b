/*
 * Checks the cutting of holes into blocks by measuring the parts that MeshSplitter leaves, not by
 * comparing their triangles. A test builds a block with Block, cuts it along a path that is
 * usually a Square, and compares what Measure finds with volumes and positions worked out by hand.
 * The block object stays the handle for further cuts: a later Split with it works on what the
 * earlier ones left, and GetTarget returns that remainder. Most tests call Split directly and need
 * no frame, but a MeshCut component does its work only when the host steps.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Rollendra.Game.Procedural;
using Rollendra.Game.Templates;
using Xunit;

namespace Rollendra.Game.Tests.Procedural;

public sealed class CuttingTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so each case has its own host,
    /// made before the first scene object and disposed of afterwards.
    /// </summary>
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    /// <summary>A block extends from its position along x, and against y and z.</summary>
    private static SceneObject Block(Vector3 position, Vector3 scale, Transform? parent = null)
    {
        var block = new SceneObject("Block", parent);
        block.AddComponent<MeshFilter>();
        // Two materials are needed, because a block with only one is refused by Split.
        block.AddComponent<MeshRenderer>().SharedMaterials = [TemplateMaterials.Floor, TemplateMaterials.Medium];
        block.Transform.LocalPosition = position;
        block.Transform.LocalScale = scale;
        // Built by hand, so that the block can be cut and measured without a step of the host.
        block.AddComponent<ProceduralBlock>().Build();
        return block;
    }

    /// <summary>Measures the part in world space, so that its position and height are checked too.</summary>
    private static (float Volume, Bounds Bounds) Measure(SceneObject part)
    {
        var mesh = part.GetComponent<MeshFilter>()!.SharedMesh!;
        var corners = Array.ConvertAll(mesh.Vertices, part.Transform.TransformPoint);
        var volume = 0f;
        // Each triangle forms a tetrahedron with the world's origin, whose signed volume is a · (b
        // × c) / 6. What lies outside the mesh cancels out in the sum, so the result is right
        // wherever the part is, but only if its surface is closed.
        for (var i = 0; i < mesh.Triangles.Length; i += 3)
            volume += Vector3.Dot(
                corners[mesh.Triangles[i]], Vector3.Cross(corners[mesh.Triangles[i + 1]], corners[mesh.Triangles[i + 2]])) / 6;
        // Starts at a real corner, because bounds that start at the origin would include it even
        // if the part is far away.
        var bounds = new Bounds(corners[0], Vector3.Zero);
        foreach (var corner in corners) bounds.Encapsulate(corner);
        // Mirroring reverses the winding of the triangles and with it the sign of the sum, so the
        // sign is turned back if the determinant is negative.
        return (part.Transform.ToWorld.GetDeterminant() < 0 ? -volume : volume, bounds);
    }

    /// <summary>
    /// The given x and z are the smallest of the square, whereas a block's position has its largest
    /// z. Square(-1, -1, 1.5f) reaches from -1 to 0.5 on both axes.
    /// </summary>
    private static BezierCurve Square(float x, float z, float size) => CurveUtils.ToCurve(
        [new(new Vector3(x, 0, z)), new(new Vector3(x + size, 0, z)), new(new Vector3(x + size, 0, z + size)),
            new(new Vector3(x, 0, z + size))], true);

    [Theory]
    [InlineData(1, 0, 1)]
    [InlineData(3, 0, 1)]
    [InlineData(3, 5, 1)]
    [InlineData(3, 5, -1)]
    public void The_parts_of_a_cut_block_have_its_volume(float height, float parentHeight, float sawWidth)
    {
        var parent = new SceneObject("Base");
        parent.Transform.Position = new Vector3(0, parentHeight, 0);
        var block = Block(new Vector3(-2, 1, 2), new Vector3(4, height, 4), parent.Transform);

        // The path is relative to the saw. It's mirrored with the saw, so that the cut stays in the same place.
        var saw = new SceneObject("Saw");
        saw.Transform.LocalScale = new Vector3(sawWidth, 1, 1);
        // With a saw width of -1, the square from -1 to 0.5 is passed as -0.5 to 1, which the
        // saw's scale mirrors back to -1 to 0.5.
        BezierCurve SquareInWorld(float x, float z, float size) => Square(sawWidth < 0 ? -x - size : x, z, size);

        var (inner, outer) = MeshSplitter.Split(saw, block, SquareInWorld(-1, -1, 1.5f), 4);
        var hole = Measure(inner!);
        var rest = Measure(outer!);
        Assert.Equal(1.5f * 1.5f * height, hole.Volume, 3);
        Assert.Equal(16 * height - hole.Volume, rest.Volume, 3);
        // The block's top is at its position, so its middle is half a height lower: with height 3
        // and a parent at 5, y is 5 + 1 - 1.5 = 4.5.
        var expectedCenter = new Vector3(-1 + 1.5f / 2, parentHeight + 1 - height / 2, -1 + 1.5f / 2);
        Assert.True(hole.Bounds.center == expectedCenter, hole.Bounds.ToString());
        Assert.Equal(height, outer!.Transform.LocalScale.y);

        // A second cut into the same block works on what the first one left.
        var (second, remaining) = MeshSplitter.Split(saw, block, SquareInWorld(0, 0, 1), 4);
        // The first square ends at 0.5 and the second begins at 0 on both axes, so a quarter of
        // the second is already gone and 0.75 of its area is left to cut out.
        const float overlap = 0.5f * 0.5f; // of both squares
        Assert.Equal((1 - overlap) * height, Measure(second!).Volume, 3);
        Assert.Equal(rest.Volume - Measure(second!).Volume, Measure(remaining!).Volume, 3);
        Assert.Same(remaining, MeshSplitter.GetTarget(block));
    }

    [Fact]
    public void A_block_in_a_flat_mirrored_group_is_cut_completely()
    {
        var group = new SceneObject("Group").Transform;
        const float height = 0.5f;
        group.LocalScale = new Vector3(-1, height, 1);
        var block = Block(Vector3.Zero, new Vector3(4, 1, 4), group);
        // The saw is in the same group as the block, so the path is mirrored and flattened along
        // with it. The hole has an area of 1 and a height of 0.5.
        var (inner, outer) = MeshSplitter.Split(new SceneObject("Saw", group), block, Square(1, -2, 1), 4);
        Assert.Equal(height, Measure(inner!).Volume, 3);
        Assert.Equal((16 - 1) * height, Measure(outer!).Volume, 3);
    }

    [Fact]
    public void A_second_hole_leaves_no_wall_above_the_block()
    {
        var block = Block(new Vector3(-8, 0, 8), new Vector3(16, 1, 16));
        var circle = CurveUtils.ToCurve(CurveUtils.Scale(CurveUtils.CircleXZ, 3), true);
        var saw = new SceneObject("Saw");

        // The saw is turned, so the holes reach from x = -3 to 0 and from x = 1 to 4.
        saw.Transform.SetPositionAndRotation(new Vector3(0, 0, -3), Quaternion.Euler(0, 180, 0));
        MeshSplitter.Split(saw, block, circle, 4);
        saw.Transform.Position = new Vector3(4, 0, -1);
        // The height is compared instead of the volume, because a thin leftover wall would hardly
        // change the volume but would stretch the bounds beyond the block's height of 1.
        Assert.Equal(1, Measure(MeshSplitter.Split(saw, block, circle, 4).Outer!).Bounds.Size.y, 3);
    }

    [Fact]
    public void Holes_that_touch_leave_no_wall_between_them()
    {
        var block = Block(new Vector3(-8, 0, 8), new Vector3(16, 1, 16));
        var saw = new SceneObject("Saw");
        MeshSplitter.Split(saw, block, Square(-1, 1, 2), 4);
        MeshSplitter.Split(saw, block, Square(6, 3, 2), 4);
        // The third square, x from 5 to 7 and z from 1 to 3, shares the edge at z = 3 with the
        // second one. None of them overlap, so the holes take 3 * 4 from 256.
        Assert.Equal(256 - 3 * 4, Measure(MeshSplitter.Split(saw, block, Square(5, 1, 2), 4).Outer!).Volume, 2);
    }

    /// <summary>The seams between its tiles run through all parts, because the tiles are fitted to this mesh.</summary>
    [Fact]
    public void The_parts_of_a_block_refer_to_its_original_mesh()
    {
        var block = Block(new Vector3(-2, 0, 2), new Vector3(4, 1, 4));
        var mesh = block.GetComponent<MeshFilter>()!.SharedMesh;
        var saw = new SceneObject("Saw");
        MeshSplitter.Split(saw, block, Square(-1, -1, 1), 4);

        // Only a second cut can tell the first mesh from the one that the first cut left.
        var (inner, outer) = MeshSplitter.Split(saw, block, Square(0, 0, 1), 4);

        Assert.All([inner!, outer!], part => Assert.Same(mesh, part.GetComponent<MeshFilter>()!.SharedMesh!.CutFrom));
    }

    [Fact]
    public void A_cut_block_moves_with_its_parent_and_can_be_cut_again()
    {
        var ferry = new SceneObject("Ferry").Transform;
        var block = Block(new Vector3(-2, 0, 2), new Vector3(4, 1, 4), ferry);
        var saw = new SceneObject("Saw", ferry);
        MeshSplitter.Split(saw, block, Square(-1, -1, 1), 4);
        // The saw is a child of the ferry too, so its next path still lies over the block after
        // the move.
        ferry.SetPositionAndRotation(new Vector3(20, 3, 0), Quaternion.Euler(0, 90, 0));
        var remaining = MeshSplitter.Split(saw, block, Square(0, 0, 1), 4).Outer!;
        var rest = Measure(remaining);
        Assert.Equal(0, remaining.Transform.SiblingIndex); // It has taken the place of the block.
        Assert.Equal(16 - 1 - 1, rest.Volume, 3);

        // Blocks hang below their position.
        Assert.True(rest.Bounds.center == new Vector3(20, 3 - 1 / 2f, 0), rest.Bounds.ToString());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_copied_cut_makes_another_hole_unless_its_block_was_copied_too(bool isSwitchGrid)
    {
        // In a SwitchGrid, the parts get a group of their own.
        var group = new SceneObject("Group");
        if (isSwitchGrid) group.AddComponent<SwitchGrid>();
        var block = Block(new Vector3(-2, 0, 2), new Vector3(4, 1, 4), group.Transform);
        var cut = new SceneObject("Cut", group.Transform).AddComponent<MeshCut>();
        cut.Target = block.GetComponent<MeshFilter>();
        cut.Path = Square(0, 0, 1);
        host.Step();

        var copy = Copies.Make(group);
        copy.Transform.Position = new Vector3(-1, 5, 0);
        host.Step();
        // The sum covers all meshes in the group, so a leftover inner part or uncut block would
        // raise it above 15, and a second cut at another place would lower it.
        Assert.All([group, copy], item => Assert.Equal(16 - 1, VolumeOf(item), 3));

        // Only the cut is copied, so its target is still the first block. Its hole reaches from x
        // = -1 to 0, right beside the first one.
        Copies.Make(cut).Transform.Position = new Vector3(-1, 0, 0);
        host.Step();
        Assert.Equal(16 - 1 - 1, Measure(MeshSplitter.GetTarget(block)).Volume, 3);

        float VolumeOf(SceneObject item) => item.GetComponentsInChildren<MeshFilter>().Sum(part => Measure(part.SceneObject).Volume);
    }

    [Fact]
    public void A_copy_made_in_the_frame_of_the_cut_has_the_hole()
    {
        var group = new SceneObject("Group");
        var block = Block(new Vector3(-2, 0, 2), new Vector3(4, 1, 4), group.Transform);
        // Without the inner part, the outer one is the only mesh that the group should still hold.
        EngineObject.DestroyNow(MeshSplitter.Split(new SceneObject("Saw"), block, Square(0, 0, 1), 4).Inner);
        // No step lies between cut and copy. If the uncut block were still found in the group, the
        // volume would be 16.
        Assert.Equal(15, Measure(Copies.Make(group).GetComponentInChildren<MeshFilter>()!.SceneObject).Volume, 3);
        Assert.Equal(1, group.Transform.ChildCount);
    }

    [Fact]
    public void Blocks_that_cannot_be_cut_stay_unchanged()
    {
        var block = Block(Vector3.Zero, Vector3.One);
        var saw = new SceneObject("Saw");
        // A path with a single point encloses no area, so Split returns no parts.
        Assert.Equal(default, MeshSplitter.Split(saw, block, new BezierCurve([new(Vector3.Zero)]), 4));

        // The faces of a cut would show the second material.
        block.GetComponent<MeshRenderer>()!.SharedMaterials = [TemplateMaterials.Floor];
        // This square lies within the block, which covers x from 0 to 1 and z from -1 to 0, so
        // only the missing material can be the reason for the refusal.
        Assert.Equal(default, MeshSplitter.Split(saw, block, Square(0, -1, 0.5f), 4));
        // The step gives a delayed destruction the time to take effect before the block is
        // checked.
        host.Step();
        Assert.True(block.IsAlive);
    }
}
