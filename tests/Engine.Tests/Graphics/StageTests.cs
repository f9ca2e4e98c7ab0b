/*
 * Checks the gathered stage, mostly by drawing small scenes and reading pixels. A typical test
 * creates a DrawnScene, adds a camera with LookDown and objects with Show, calls LevelStage.Build
 * to gather them, and compares ColorAt with the expected colour. Tests of changes draw once more
 * at once, while tests of regathering let time pass and look at StagePart, which is null as long
 * as an object is not gathered. Others skip the picture and call BoxCutter, StageWriter or
 * LightVolume directly. ColorAt counts 10 pixels to a unit as LookDown shows it, so tests with
 * another zoom must convert their coordinates.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Xunit;
using static Rollendra.Engine.Tests.Graphics.DrawnScene;

namespace Rollendra.Engine.Tests.Graphics;

/// <summary>Objects that stand still are gathered into the stage. If one changes after all, the picture must be right at once.</summary>
public sealed class StageTests
{
    /// <summary>
    /// The camera of the test below leaves this layer out through its culling mask.
    /// </summary>
    private const int HiddenLayer = 11;

    /// <summary>Walls are up to this much darker than their colour.</summary>
    private const float WallShade = 0.15f;

    /// <summary>
    /// Ways to make a block disappear, by the name that the test shows. Each acts on a block that
    /// has already been gathered and drawn.
    /// </summary>
    private static readonly Dictionary<string, Action<MeshRenderer>> changes = new()
    {
        ["moved away"] = block => block.Transform.Position += new Vector3(0, 0, 50),
        ["switched off"] = block => block.SceneObject.Active = false,
        ["destroyed"] = block => EngineObject.DestroyNow(block.SceneObject),
        ["on another layer"] = block => block.SceneObject.Layer = HiddenLayer,
        ["without a mesh"] = block => block.GetComponent<MeshFilter>()!.SharedMesh = null,
        ["seen through"] = block =>
        {
            // The block stays in its place, but its material becomes transparent and gets a clear
            // colour, so what lies behind it must show.
            MakeTransparent(block.SharedMaterial!);
            block.SharedMaterial!.Color = Color.Clear;
        },
    };

    /// <summary>How far from a thing its shadow falls, for each unit of height: the sun stands to the left and in front.</summary>
    private static readonly (float X, float Z) shadowPerHeight = (0.35f, 0.55f);
    public static TheoryData<string> Changes => [.. changes.Keys];

    [Theory]
    [MemberData(nameof(Changes))]
    public void A_gathered_block_vanishes_at_once_when_it_is(string change)
    {
        using var scene = new DrawnScene();
        LookDown().CullingMask = ~(1u << HiddenLayer);
        // A blue sheet below the block fills the whole view, so a block that is gone shows as
        // blue, and a sheet lost by mistake as black.
        Show(MeshShapes.Quad, Plain(0x0000FF), new Vector3(0, -5, 0), 16);
        var block = Show(MeshShapes.Cube, Plain(0xFF0000), size: 4);
        LevelStage.Build();
        AssertNear(0xFF0000, ColorAt(scene.Draw(), 0, 0));

        changes[change](block);
        // Draw without a time plays a single short step, so the old stage can't simply be replaced
        // by a new one first.
        AssertNear(0x0000FF, ColorAt(scene.Draw(), 0, 0));

        // The block must still be gone after the stage was gathered again in the background.
        scene.Draw(1);
        AssertNear(0x0000FF, ColorAt(scene.Draw(1), 0, 0));
    }

    [Fact]
    public void The_wall_of_a_hole_is_seen_as_soon_as_the_piece_inside_leaves()
    {
        using var scene = new DrawnScene();
        var camera = LookDown();
        camera.Transform.Position = new Vector3(-7, 10, -7);
        camera.Transform.LookAt(Vector3.Zero);

        // Both are turned, because the stage hides covered faces only if they belong to other meshes than upright boxes.
        var towardsWall = new Vector3(1, 0, 1).Normalized;
        // The middles of both cubes lie one unit from the origin, and each cube reaches one unit
        // from its middle. They therefore share a face that runs through the origin, at which the
        // camera looks.
        var wall = Show(MeshShapes.Cube, Plain(0xFF0000), towardsWall, 2);
        var piece = Show(MeshShapes.Cube, Plain(0x0000FF), -towardsWall, 2);
        wall.Transform.EulerAngles = piece.Transform.EulerAngles = new Vector3(0, 45, 0);
        // Tells the stage that this piece may leave, so the wall's face behind it must be kept
        // although it is covered now.
        piece.LeavesHole = true;
        LevelStage.Build();
        AssertNear(0x0000FF, ColorAt(scene.Draw(), 0, 0));

        piece.Transform.Position += new Vector3(0, -50, 0);

        AssertNear(0xFF0000, ColorAt(scene.Draw(), 0, 0));
    }

    /// <summary>Two rims meet at their inner corners, or end a little apart on purpose.</summary>
    [Theory]
    [InlineData(0, true)]
    [InlineData(0.3f, false)]
    public void Narrow_blocks_that_meet_at_an_angle_leave_no_gap(float distance, bool isClosed)
    {
        using var scene = new DrawnScene();
        const float zoom = 5;
        var camera = LookDown();
        // Enlarges the view five times. The place to look at is multiplied by the same factor
        // below.
        camera.OrthographicSize /= zoom;
        camera.ShowsBackgroundSheet = false;
        // Green shows wherever neither rim covers the view. The sheet is switched off so that the
        // plain colour is seen.
        camera.BackgroundColor = Color.Rgb(0x00FF00);

        // The second rim turns right around the origin, where the right side of the first one ends.
        var turn = Quaternion.Euler(0, 30, 0);
        // Reaches from x = -0.5 to 0 and from z = -4 to 0, so its inner corner is the origin.
        var first = Show(MeshShapes.Cube, Plain(0xFF0000), new Vector3(-0.25f, 0, -2));
        var second = Show(MeshShapes.Cube, Plain(0xFF0000), turn * new Vector3(-0.25f, 0, 2 + distance));
        second.Transform.Rotation = turn;
        first.Transform.LocalScale = second.Transform.LocalScale = new Vector3(0.5f, 1, 4);
        LevelStage.Build();

        // The turn is 30 degrees, so the middle of the wedge between the rims is at 15. The outer
        // corners are 0.5 from the origin, and the line between them passes at 0.5 * cos(15°) =
        // 0.48. The point at 0.45 lies just inside it.
        var betweenOuterCorners = Quaternion.Euler(0, 15, 0) * new Vector3(-0.45f, 0, 0);
        var seen = ColorAt(scene.Draw(), betweenOuterCorners.x * zoom, betweenOuterCorners.z * zoom);

        AssertNear(isClosed ? 0xFF0000u : 0x00FF00u, seen);
    }

    [Fact]
    public void Where_a_turned_block_overlaps_a_straight_one_of_the_same_height_only_one_shows()
    {
        using var scene = new DrawnScene();
        var camera = LookDown();
        // The view is one unit high and lies entirely within the tops of both cubes, which are at
        // height 2.
        camera.OrthographicSize = 0.5f;
        camera.Transform.Position = new Vector3(9, 14, -9);
        camera.Transform.LookAt(new Vector3(0, 2, 0));
        Show(MeshShapes.Cube, Plain(0xFF0000), size: 4);
        Show(MeshShapes.Cube, Plain(0x0000FF), size: 4).Transform.EulerAngles = new Vector3(0, 45, 0);
        LevelStage.Build();

        var seen = scene.Draw();

        // Surfaces at the same height have the same depth, so pixels of both could mix. The
        // straight block must win everywhere.
        for (var y = 0; y < seen.Height; y++)
            for (var x = 0; x < seen.Width; x++) AssertNear(0xFF0000, seen.GetPixel(x, y));
    }

    [Fact]
    public void A_block_that_overlaps_another_isnt_drawn_lower_than_its_neighbour()
    {
        using var scene = new DrawnScene();
        var direction = new Vector3(1, 0, 1).Normalized;
        // Its corner lies 2.83 along the diagonal, while the red block begins at 2, so the two
        // overlap there. The red block ends at 6, where the blue one begins.
        Show(MeshShapes.Cube, Plain(0x00FF00), size: 4);
        var overlapping = Show(MeshShapes.Cube, Plain(0xFF0000), direction * 4, 4);
        var neighbour = Show(MeshShapes.Cube, Plain(0x0000FF), direction * 8, 4);
        overlapping.Transform.EulerAngles = neighbour.Transform.EulerAngles = new Vector3(0, 45, 0);
        LevelStage.Build();

        // Looks at the seam between both, so closely that a pixel is about a ten-thousandth of a unit wide.
        var seam = direction * 6 + Vector3.Up * 2;
        var camera = LookDown();
        camera.Orthographic = false;
        // The seam is 1.41 away, so the view is 2 * 1.41 * tan(0.25°) = 0.012 units high.
        camera.FieldOfView = 0.5f;
        camera.Transform.Position = seam - direction + Vector3.Up;
        camera.Transform.LookAt(seam);
        var seen = scene.Draw();

        // Five pixels before and behind the seam, or about a thousandth of a unit on the tops. If
        // the red block were drawn lower to avoid the green one, the side of the blue block would
        // show here.
        AssertNear(0xFF0000, ColorAt(seen, 0, -0.5f));
        AssertNear(0x0000FF, ColorAt(seen, 0, 0.5f));
    }

    [Fact]
    public void Two_thin_plates_that_overlap_on_a_block_both_stay_in_view()
    {
        using var scene = new DrawnScene();
        LookDown();
        Show(MeshShapes.Cube, Plain(0xFF0000), size: 4);
        foreach (var (x, color) in new[] { (-0.5f, 0x00FF00u), (0.5f, 0x0000FFu) })
        {
            // The plate is 0.02 thick, so its top is at 2.003, just above the block's at 2.
            var plate = Show(MeshShapes.Cube, Plain(color), new Vector3(x, 1.993f, 0)).Transform;
            plate.LocalScale = new Vector3(1.5f, 0.02f, 1.5f);
            // Turned by 45 degrees, a plate reaches 1.06 to each side. The left one spans x from
            // -1.56 to 0.56 and the right one from -0.56 to 1.56, so they overlap in the middle,
            // and the points at -1 and 1 belong to one plate each.
            plate.EulerAngles = new Vector3(0, 45, 0);
        }

        LevelStage.Build();

        var seen = scene.Draw();
        AssertNear(0x00FF00, ColorAt(seen, -1, 0));
        AssertNear(0x0000FF, ColorAt(seen, 1, 0));
    }

    [Fact]
    public void A_picture_that_lies_on_a_block_stays_in_view()
    {
        using var scene = new DrawnScene();
        LookDown();
        Show(MeshShapes.Cube, Plain(0xFF0000), size: 4);
        // A gap of 0.001 is all that separates the picture from the block, so it must neither
        // count as covered nor lose against the block's top.
        var picture = Show(MeshShapes.Quad, Plain(0x0000FF), new Vector3(0, 2.001f, 0), size: 2);
        picture.ShadowCasting = ShadowCastingMode.Off;
        picture.Transform.EulerAngles = new Vector3(0, 45, 0);
        LevelStage.Build();

        AssertNear(0x0000FF, ColorAt(scene.Draw(), 0, 0));
    }

    [Fact]
    public void No_gap_shows_between_the_pieces_of_a_wall()
    {
        using var scene = new DrawnScene();
        // The wall's right side, at x = 0, is the one that is watched.
        ShowBox(new Vector3(-1, 0, 0), new Vector3(0, 4, 5));

        // Blocks continue the wall at two heights, so it is split there. The other end of the wall is covered.
        ShowBox(new Vector3(-1, 0, -1), new Vector3(0, 1, 0));
        ShowBox(new Vector3(-1, 2, -1), new Vector3(0, 3, 0));
        ShowBox(new Vector3(0, 0, 4), new Vector3(1, 4, 5));
        LevelStage.Build();

        // Height 2 is one of the splits, and the covering block begins at z = 4. The view spans z
        // from about 3.87 to 4.03, so it contains both borders.
        LookClosely(at: new Vector3(0, 2, 3.95f));
        AssertNear(0xFF0000, ColorAt(scene.Draw(), 0, 0), WallShade);
    }

    [Fact]
    public void No_hole_shows_above_a_slope_that_covers_most_of_a_wall()
    {
        using var scene = new DrawnScene();
        ShowBox(new Vector3(-2, 0, 0), new Vector3(0, 1, 0.5f));

        // The upper edge of the slope rises to the top of the wall.
        const float angle = 7;
        var slope = ShowBox(new Vector3(0, 0, -3.5f), new Vector3(1, 1, 0.5f)).Transform;
        var upperEnd = new Vector3(0.5f, 1, 0.5f);
        slope.Rotation = Quaternion.Euler(-angle, 0, 0);
        // Turns the slope around its upper end, which stays in place, instead of around its
        // middle.
        slope.Position = upperEnd + slope.Rotation * (slope.Position - upperEnd);
        LevelStage.Build();

        // At z = 0.15, the slope has fallen by 0.35 * tan(7°) = 0.04 below the wall's top, to
        // 0.96. The camera looks at 0.98, into the narrow strip of wall that is left above it.
        LookClosely(at: new Vector3(0, 0.98f, 0.15f));
        AssertNear(0xFF0000, ColorAt(scene.Draw(), 0, 0), WallShade);
    }

    /// <summary>
    /// Adds a red box between two opposite corners. The cube is one unit large, so its scale is the
    /// difference of the corners: from (-1, 0, 0) to (0, 4, 5) gives the size (1, 4, 5) around
    /// (-0.5, 2, 2.5).
    /// </summary>
    private static MeshRenderer ShowBox(Vector3 min, Vector3 max)
    {
        var box = Show(MeshShapes.Cube, Plain(0xFF0000), (min + max) / 2);
        box.Transform.LocalScale = max - min;
        return box;
    }

    /// <summary>Looks at a wall from its right side. A pixel is a thousandth of a unit wide.</summary>
    private static void LookClosely(Vector3 at)
    {
        var camera = LookDown();
        camera.OrthographicSize = 0.045f;
        camera.ShowsBackgroundSheet = false;
        // The walls are red, so a gap shows as green, which the tolerance for shaded walls doesn't
        // cover.
        camera.BackgroundColor = Color.Rgb(0x00FF00);
        camera.Transform.Position = at + new Vector3(3, 0, 0);
        camera.Transform.LookAt(at);
    }

    /// <summary>A thousand large cubes behind each other would take seconds to draw.</summary>
    [Theory]
    [InlineData(50, false, 0xFF0000)]
    [InlineData(50, true, 0xFF0000)]
    [InlineData(1000, true, 0x000000)]
    public void Too_many_large_things_in_one_place_are_left_out(int cubes, bool gathered, uint expected)
    {
        using var scene = new DrawnScene();
        LookDown();
        var red = Plain(0xFF0000);
        // All cubes have the same place and material. They reach from x = -6 to 6, so they lie
        // behind both points that are checked.
        for (var i = 0; i < cubes; i++) Show(MeshShapes.Cube, red, new Vector3(0, -20, 0), 12);
        Show(MeshShapes.Cube, Plain(0x0000FF), new Vector3(-3, 0, 0));
        if (gathered) LevelStage.Build();

        var picture = scene.Draw();
        // Leaving out the pile must not affect other things in front of it.
        AssertNear(0x0000FF, ColorAt(picture, -3, 0));
        AssertNear(expected, ColorAt(picture, 3, 0));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Many_overlapping_triangles_are_left_out_despite_a_far_corner(bool gathered)
    {
        using var scene = new DrawnScene();
        LookDown();

        // A thousand copies of one triangle would take too long to draw. The far corner makes them seem spread out.
        var mesh = new Mesh
        {
            Vertices = [new(-15, -5, -10), new(0, -5, 20), new(15, -5, -10), new(700, -5, 700)],
            Triangles = [.. Enumerable.Range(0, 3 * 1000).Select(i => i % 3), 3, 3, 3],
        };
        // The last triangle, 3, 3, 3, has no area and draws nothing. Its corner at 700 still
        // stretches the bounds, so a limit that compares the number of triangles with the size of
        // the bounds would miss the pile.
        mesh.RecalculateBounds();
        Show(mesh, Plain(0xFF0000));
        if (gathered) LevelStage.Build();
        // The triangle covers the middle, which would be red if it were drawn.
        AssertNear(0x000000, ColorAt(scene.Draw(), 0, 0));
    }

    [Fact]
    public void New_blocks_and_changed_colours_are_seen_at_once()
    {
        using var scene = new DrawnScene();
        LookDown();
        var material = Plain(0xFF0000);
        Show(MeshShapes.Cube, material, new Vector3(-4, 0, 0), 2);
        LevelStage.Build();
        // The stage has been drawn with the old colour before anything changes, so a colour kept
        // from then would be noticed.
        scene.Draw();

        material.Color = Color.Rgb(0x00FF00);
        // This block is not part of the stage, as it was added after the stage was built.
        Show(MeshShapes.Cube, Plain(0xFFFFFF), new Vector3(4, 0, 0), 2);
        var seen = scene.Draw();

        AssertNear(0x00FF00, ColorAt(seen, -4, 0));
        AssertNear(0xFFFFFF, ColorAt(seen, 4, 0));
    }

    /// <summary>After each move, a block must rest four times longer, but in the editor at most 2 s.</summary>
    [Theory, InlineData(true), InlineData(false)]
    public void What_moves_often_rejoins_the_stage_late_except_in_the_editor(bool edited)
    {
        using var scene = new DrawnScene();
        LookDown();
        var block = Show(MeshShapes.Cube, Plain(0xFF0000));
        LevelStage.Build(edited);
        for (var move = 0; move < 5; move++)
        {
            // Long enough for the block to rest between its moves, even by the editor's limit of 2
            // s.
            Rest(scene, seconds: 10);
            block.Transform.Position += Vector3.Right;
        }

        Rest(scene, seconds: 10);
        // The last rest of 10 s is more than the editor asks for, but too short for a block that
        // has moved five times in a game.
        Assert.Equal(edited, block.StagePart is not null);
    }

    /// <summary>Gives the stage time to be gathered again.</summary>
    private static void Rest(DrawnScene scene, int seconds)
    {
        // Time passes in steps of one second, and the work in the background is finished after
        // each. The result then depends on the time played, not on the speed of the computer.
        for (var i = 0; i < seconds; i++)
        {
            scene.Draw(1);
            Background.Finish();
        }
    }

    [Fact]
    public void The_first_block_in_an_empty_level_joins_the_stage()
    {
        using var scene = new DrawnScene();
        LookDown();
        // Builds a stage from nothing, so the block that follows has no existing part of the stage
        // to join.
        LevelStage.Build();
        scene.Draw();
        var block = Show(MeshShapes.Cube, Plain(0xFF0000));
        Rest(scene, seconds: 3);
        Assert.NotNull(block.StagePart);
    }

    [Fact]
    public void A_new_block_joins_the_stage_although_others_keep_appearing()
    {
        using var scene = new DrawnScene();
        LookDown();
        Show(MeshShapes.Cube, Plain(0xFF0000));
        LevelStage.Build();
        scene.Draw();
        var first = Show(MeshShapes.Cube, Plain(0xFF0000), Vector3.Right * 2);
        // A new block appears every 0.2 s for 2 s, so the scene is never quiet for longer. If the
        // stage waited for quiet, the first block would not be gathered.
        for (var i = 0; i < 10; i++)
        {
            Show(MeshShapes.Cube, Plain(0xFF0000), Vector3.Left * (i + 2));
            scene.Draw(0.2f);
            Background.Finish();
        }

        Assert.NotNull(first.StagePart);
    }

    [Fact]
    public void The_stage_is_not_rebuilt_for_a_block_that_still_moves_while_others_keep_appearing()
    {
        using var scene = new DrawnScene();
        LookDown();
        var block = Show(MeshShapes.Cube, Plain(0xFF0000));
        var moving = Show(MeshShapes.Cube, Plain(0xFF0000), Vector3.Right * 2);
        // The new blocks are transparent, unlike those in the test above, so their appearance must
        // not be a reason to rebuild the stage.
        var glass = Plain(0x0000FF);
        MakeTransparent(glass);
        LevelStage.Build();
        scene.Draw();
        // Kept to compare it later: the same object after 2 s means that the block's part was not
        // made anew.
        var part = block.StagePart;
        for (var i = 0; i < 10; i++)
        {
            // Moves in each round, so it has no time to rest.
            moving.Transform.Position += Vector3.Up * 0.1f;
            Show(MeshShapes.Cube, glass, Vector3.Left * (i + 2));
            scene.Draw(0.2f);
            Background.Finish();
        }

        // Two nulls would also count as the same, so the block must have been gathered in the
        // first place.
        Assert.NotNull(part);
        Assert.Same(part, block.StagePart);
    }

    [Fact]
    public void Huge_and_very_distant_blocks_do_not_hide_the_others()
    {
        using var scene = new DrawnScene();
        LookDown();
        Show(MeshShapes.Cube, Plain(0xFF0000), size: 4);
        // The huge block's top lies at -2005 + 2000 = -5, below the red one. At 1e30, adding 2
        // does not change a float, so the distant block's bounds have no width.
        var (hugeBelow, veryFar) = (new Vector3(0, -2005, 0), new Vector3(1e30f, 0, 0));
        Show(MeshShapes.Cube, Plain(0x00FF00), hugeBelow, 4000);
        Show(MeshShapes.Cube, Plain(0x00FF00), veryFar, 4);
        LevelStage.Build();
        AssertNear(0xFF0000, ColorAt(scene.Draw(), 0, 0));
    }

    /// <summary>Adds a floor at height 0, and returns its material.</summary>
    private static Material AddFloor()
    {
        // Not made with Plain, because an unlit material would show no shadows.
        var grey = new Material { Color = Color.Rgb(0xC0C0C0) };
        Show(MeshShapes.Cube, grey, new Vector3(0, -8, 0), 16);
        return grey;
    }

    /// <summary>The block is either part of the stage or an object that moves.</summary>
    [Theory]
    [InlineData(QualityLevel.Low, false)]
    [InlineData(QualityLevel.Medium, false)]
    [InlineData(QualityLevel.High, false)]
    [InlineData(QualityLevel.Low, true)]
    [InlineData(QualityLevel.Medium, true)]
    public void A_block_in_the_air_darkens_the_floor_beside_it(QualityLevel quality, bool moves)
    {
        using var scene = new DrawnScene(quality);
        LookDown();
        Light.MakeSun();
        var floor = AddFloor();
        var block = Show(MeshShapes.Cube, floor, new Vector3(0, 3, 0), 2);
        // The Rigidbody marks the block as a thing that moves, so it is drawn on its own instead
        // of with the stage.
        if (moves) block.SceneObject.AddComponent<Engine.Physics.Rigidbody>();
        LevelStage.Build();

        var seen = scene.Draw();

        // At low quality, moving things have a soft patch, half as far away as a real shadow.
        var hasPatch = moves && quality == QualityLevel.Low;
        var height = hasPatch ? 1.5f : 3;
        // The shadow's middle is at (1.05, 1.65) for height 3, and the patch's at (0.53, 0.83) for
        // 1.5. The block covers the floor up to 1 in both directions, so the points checked,
        // (1.45, 2.05) and (0.93, 1.23), are in view beside it.
        var (x, z) = (height * shadowPerHeight.X, height * shadowPerHeight.Z);

        // The block hides the middle of the patch, but not this point beside it.
        var shadow = ColorAt(seen, x + 0.4f, z + 0.4f);
        // The floor at x = -5 is in full light, since shadows fall to the right.
        Assert.True(shadow.g < ColorAt(seen, -5, 0).g - 0.08f, $"{shadow} is not darker than {ColorAt(seen, -5, 0)}.");
    }

    [Theory]
    [InlineData(0.8f, true)]
    [InlineData(0.2f, false)]
    public void An_object_casts_a_shadow_until_it_is_half_faded(float opacity, bool expectShadow)
    {
        using var scene = new DrawnScene(QualityLevel.Medium);
        LookDown();
        Light.MakeSun();
        AddFloor();
        // A lit material whose opacity comes from the alpha of its colour.
        var fading = new Material { Color = Color.White.WithAlpha(opacity) };
        MakeTransparent(fading);
        Show(MeshShapes.Cube, fading, new Vector3(0, 3, 0), 2);
        LevelStage.Build();

        var seen = scene.Draw();

        // The shadow's middle for height 3, moved by 0.4 so that the block itself does not hide
        // it.
        var shadow = ColorAt(seen, 3 * shadowPerHeight.X + 0.4f, 3 * shadowPerHeight.Z + 0.4f);
        // Checks both directions: at an opacity of 0.8 the floor must be darker here, and at 0.2
        // it must not.
        Assert.Equal(expectShadow, shadow.g < ColorAt(seen, -5, 0).g - 0.08f);
    }

    [Fact]
    public void A_low_sun_casts_long_shadows_of_moving_objects()
    {
        using var scene = new DrawnScene(QualityLevel.Medium);
        LookDown();
        // The sun stands 5 degrees above the horizon and shines towards +x.
        Light.MakeSun().Transform.Rotation = Quaternion.Euler(5, 90, 0);
        var floor = AddFloor();
        // The block is 2 high, so its shadow is 2 / tan(5°) = 23 units long and passes over the
        // origin, 4 units from its right side.
        Show(MeshShapes.Cube, floor, new Vector3(-5, 1, 0), size: 2).SceneObject.AddComponent<Engine.Physics.Rigidbody>();
        LevelStage.Build();

        var seen = scene.Draw();
        // The point at z = 3 is beside the shadow, which is as wide as the block and reaches from
        // z = -1 to 1.
        Assert.InRange(ColorAt(seen, 0, 0).g, 0, ColorAt(seen, 0, 3).g - 0.05f);
    }

    [Fact]
    public void A_flat_body_on_the_floor_has_a_soft_shadow_on_both_sides()
    {
        using var scene = new DrawnScene();
        LookDown();
        Light.MakeSun();
        var floor = AddFloor();
        var body = Show(MeshShapes.Cube, floor, new Vector3(0, 0.1f, 0));
        // The body lies on the floor and ends at x = -1 and 1. The points checked are 0.1 beyond
        // its edges.
        body.Transform.LocalScale = new Vector3(2, 0.2f, 2);
        body.SceneObject.AddComponent<Engine.Physics.Rigidbody>();
        LevelStage.Build();

        // Darker than in the sun, but not as dark as in a hard shadow.
        var seen = scene.Draw();
        var lit = ColorAt(seen, -5, 0).g;
        // A real shadow would reach just 0.2 * 0.35 = 0.07 to the right and not appear on the left
        // at all. Darkness on both sides must come from the soft patch.
        foreach (var x in new[] { -1.1f, 1.1f }) Assert.InRange(ColorAt(seen, x, 0).g, lit - 0.2f, lit - 0.06f);
    }

    [Fact]
    public void The_soft_shadow_of_a_ball_stays_the_same_while_it_rolls()
    {
        using var scene = new DrawnScene();
        LookDown();
        Light.MakeSun();
        var floor = AddFloor();
        var ball = Show(MeshShapes.Sphere, floor, new Vector3(0, 1, 0), size: 2);
        ball.SceneObject.AddComponent<Engine.Physics.Rigidbody>();
        LevelStage.Build();
        // The point is 1.27 from the ball's middle, so the ball, whose radius is 1, does not hide
        // it.
        var before = ColorAt(scene.Draw(), 0.9f, 0.9f).g;

        // Turned like this, the box around the ball's mesh is larger from above, but the ball
        // looks the same. Its shadow must not follow the box.
        ball.Transform.Rotation = Quaternion.Euler(45, 0, 0);

        Assert.Equal(before, ColorAt(scene.Draw(), 0.9f, 0.9f).g, 0.01f);
        // Without this, the test would also pass if there were no shadow that could change.
        Assert.True(before < ColorAt(scene.Draw(), -5, 0).g - 0.02f, "The ball throws no shadow.");
    }

    [Fact]
    public void A_cross_casts_no_shadow_between_its_arms()
    {
        using var scene = new DrawnScene();
        LookDown();
        Light.MakeSun();
        var floor = AddFloor();

        // The arms are diagonal. As bodies, they have soft shadows.
        foreach (var turn in new[] { 45, 135 })
        {
            var bar = Show(MeshShapes.Cube, floor, new Vector3(0, 0.5f, 0));
            // The upright bounds of a turned bar reach (3.5 + 0.25) * 0.71 = 2.65 to each side. A
            // shadow as large as these would fill the space between the arms.
            bar.Transform.LocalScale = new Vector3(7, 0.5f, 0.5f);
            bar.Transform.Rotation = Quaternion.Euler(0, turn, 0);
            bar.SceneObject.AddComponent<Engine.Physics.Rigidbody>();
        }

        LevelStage.Build();

        var seen = scene.Draw();
        var lit = ColorAt(seen, -6, 0).g;
        // This point is 1.56 from the middle line of the nearest arms, but within their bounds.
        var betweenArms = ColorAt(seen, 2.2f, 0).g;
        // This point is 0.42 from an arm's middle line, so it is 0.17 outside its edge, where the
        // soft shadow must still be seen.
        var closeToArm = ColorAt(seen, 1.6f, -1).g;
        Assert.Equal(lit, betweenArms, 0.02f);
        Assert.True(closeToArm < lit - 0.08f, "The cross throws no shadow.");
    }

    [Fact]
    public void Without_sunlight_nothing_shows_where_the_sun_stands()
    {
        using var scene = new DrawnScene();
        var camera = LookDown();
        camera.Orthographic = false;
        camera.ShowsBackgroundSheet = true;
        var sun = Light.MakeSun();
        // The sun keeps its direction but gives no light.
        sun.Intensity = 0;
        Show(MeshShapes.Cube, new Material { Color = Color.Rgb(0x808080) }, size: 3);
        var marble = new SceneObject("Marble").AddComponent<MarbleRenderer>();
        marble.Look = MarbleLook.Glass;
        // The marble itself is not drawn, so it can affect the picture just by what it does to the
        // light around it.
        marble.ShadowCasting = ShadowCastingMode.ShadowsOnly;
        marble.Transform.Position = new Vector3(0, 2, 0);
        LevelStage.Build();
        var before = scene.Draw().Pixels;

        sun.Transform.Rotation = Quaternion.Euler(45, 200, 0);
        // Built again, so that whatever the stage derives from the sun's direction is calculated
        // for the new one.
        LevelStage.Build();

        // Compares whole pictures, so that a trace of the sun is found wherever it appears.
        Assert.Equal(before, scene.Draw().Pixels);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Each_of_two_views_shows_the_shadows_of_its_own_place(bool gathered)
    {
        using var scene = new DrawnScene(QualityLevel.Medium);
        Light.MakeSun();
        var floor = new Material { Color = Color.Rgb(0xC0C0C0) };
        foreach (var side in (int[])[0, 1])
        {
            var place = new Vector3(side * 100, 0, 0);
            var camera = LookDown();
            // Each camera fills one half of the window. The height of its view stays the same, so
            // a unit is still 10 pixels, but a view is 8 units wide instead of 16.
            camera.Viewport = new Rect(side * 0.5f, 0, 0.5f, 1);
            // The places are 100 units apart, so neither view contains anything of the other.
            camera.Transform.Position += place;
            Show(MeshShapes.Cube, floor, place + new Vector3(0, -8, 0), 16);
            Show(MeshShapes.Cube, floor, place + new Vector3(-2, 3, -2));
            var marble = new SceneObject("Marble").AddComponent<MarbleRenderer>();
            marble.Look = MarbleLook.Rubber;
            marble.Transform.Position = place + new Vector3(1, 3, 0);
        }

        if (gathered) LevelStage.Build();

        var seen = scene.Draw();

        // The middles of the two views lie at -4 and 4.
        var (shadowX, shadowZ) = (3 * shadowPerHeight.X, 3 * shadowPerHeight.Z);
        foreach (var middle in (float[])[-4, 4])
        {
            // A corner of the floor that no shadow reaches, in the same view as the shadows it is
            // compared with.
            var lit = ColorAt(seen, middle - 3, 3).g;
            // The block hangs at (-2, 3, -2), so its shadow lies around (-0.95, -0.35) from the
            // view's middle, just clear of the block, which ends at x = -1.5.
            var shadowOfBlock = ColorAt(seen, middle - 2 + shadowX, -2 + shadowZ).g;
            var shadowOfMarble = ColorAt(seen, middle + 1 + shadowX, shadowZ).g;
            Assert.True(shadowOfBlock < lit - 0.08f, "The block throws no shadow.");
            Assert.True(shadowOfMarble < lit - 0.08f, "The marble throws no shadow.");
        }
    }

    [Theory]
    [InlineData(1, true)]
    [InlineData(4, true)]
    [InlineData(4, false)]
    public void Shadow_edges_are_soft_however_high_the_block_hangs(float height, bool gathered)
    {
        using var scene = new DrawnScene(QualityLevel.Medium);
        Light.MakeSun();
        // The view is one unit high, so a pixel is 1 / 90 = 0.011 units wide.
        LookDown().OrthographicSize = 0.5f;
        AddFloor();

        // The top's right edge casts its shadow into the middle of the picture.
        var top = height + 0.5f;
        // The cube's right side is at x = -top * 0.35, and the shadow of its upper edge falls
        // exactly that far to the right, at x = 0.
        Show(MeshShapes.Cube, new Material(), new Vector3(-0.5f - top * shadowPerHeight.X, height, -top * shadowPerHeight.Z));
        if (gathered) LevelStage.Build();
        var seen = scene.Draw();

        // 31 pixels across the shadow's edge, 15 on each side of the middle. The first lies in the
        // shadow, the last in the light.
        var row = Enumerable.Range(0, 31).Select(i => seen.GetPixel(seen.Width / 2 - 15 + i, seen.Height / 2).g).ToArray();
        var (dark, lit) = (row[0], row[^1]);
        Assert.True(dark < lit - 0.08f, "The block throws no shadow.");
        var between = row.Count(brightness => brightness > dark + 0.02f && brightness < lit - 0.02f);
        // The transition must be 4 to 12 pixels wide, about 0.04 to 0.13 units, for a low block as
        // well as for a high one.
        Assert.InRange(between, 4, 12);
    }

    [Fact]
    public void Shadows_in_an_enlarged_view_are_as_fine_as_in_a_large_one()
    {
        // The second picture is drawn at full width after one at half width. If it still used the
        // shadows made for the smaller view, they would be coarser and the bytes would differ.
        Assert.Equal(PictureAfter(1), PictureAfter(0.5f, 1));

        // Draws the view once for each width, which is a share of the window's, and returns the last picture.
        static byte[] PictureAfter(params float[] widths)
        {
            using var scene = new DrawnScene(QualityLevel.Medium);
            Light.MakeSun();
            var camera = LookDown();
            camera.OrthographicSize = 1;
            AddFloor();
            var block = Show(MeshShapes.Cube, new Material(), new Vector3(-1, 2, -1));
            // Turned, so that the shadow's edges cross the pixels at an angle, where a difference
            // in fineness shows.
            block.Transform.EulerAngles = new Vector3(0, 30, 0);
            byte[] picture = [];
            foreach (var width in widths)
            {
                camera.Viewport = new Rect(0, 0, width, 1);
                picture = [.. scene.Draw().Pixels];
            }

            return picture;
        }
    }

    /// <summary>The marble flies from its shadow on the floor towards the sun, or rolls away from a wall that it darkens.</summary>
    [Theory]
    [InlineData(true, 0, 1)]
    [InlineData(false, 0, 1)]
    [InlineData(true, 0.3f, 0)]
    [InlineData(false, 0.3f, 0)]
    public void The_shadow_of_a_marble_fades_evenly_as_it_leaves(bool gathered, float awayFromWall, float towardsSun)
    {
        using var scene = new DrawnScene();
        // The direction in which the light travels, so subtracting it leads towards the sun.
        var sun = Light.MakeSun().Transform.Forward;
        var camera = LookDown();
        // Looks back at the origin from above, so that both the floor and the wall's face at z = 0
        // are in view.
        camera.Transform.SetPositionAndRotation(new Vector3(0, 8, 8), Quaternion.Euler(45, 180, 0));
        var grey = AddFloor();
        var hasWall = awayFromWall > 0;
        if (hasWall) Show(MeshShapes.Cube, grey, new Vector3(0, 1, -2), 4);
        var marble = new SceneObject("Marble").AddComponent<MarbleRenderer>();
        marble.Look = MarbleLook.Rubber;
        // The marble would otherwise hide the point that is watched on some of its way.
        marble.ShadowCasting = ShadowCastingMode.ShadowsOnly;
        if (gathered) LevelStage.Build();

        List<float> light = [];
        var start = new Vector3(0, 0.5f, 0.5f);

        // On the wall, or in the marble's shadow on the floor.
        var watchedPoint = hasWall ? new Vector3(0, 0.5f, 0) : start + sun * 0.6f;
        for (var distance = 0.6f; distance < 7; distance += 0.1f)
        {
            // One of the two factors is 0 in each case, so the marble moves either away from the
            // wall or towards the sun.
            marble.Transform.Position = start + Vector3.Forward * (distance * awayFromWall) - sun * (distance * towardsSun);
            // Gives shares of the picture's width and height, which are multiplied by its size to
            // find the pixel.
            var watched = camera.WorldToViewportPoint(watchedPoint);
            var seen = scene.Draw();
            light.Add(seen.GetPixel((int)(watched.x * seen.Width), (int)(watched.y * seen.Height)).g);
        }

        // The shadow must be there at the start, or an even brightness would pass the test.
        Assert.True(light[^1] > light[0] + 0.05f, "The marble darkens nothing.");
        // Compares neighbouring pictures, between which the distance grows by 0.1. A shadow that
        // vanished at some limit would show as one large step.
        var largestJump = light.Zip(light.Skip(1), (before, after) => after - before).Max();
        Assert.InRange(largestJump, 0, 0.025f);
    }

    [Fact]
    public void Edges_are_only_cut_where_no_other_block_touches_them()
    {
        // The sides are numbered axis by axis, the one at the lower coordinate first.
        const int left = 0, right = 1, top = 3;
        var field = new SolidField();
        field.Add(new(new(0, 0, 0), new(2, 1, 2)));
        field.Add(new(new(2, 0, 0), new(4, 1, 1)));

        var pieces = new BoxCutter(field).Cut(new(0, 0, 0), new(2, 1, 2));

        // The neighbour covers half of one side, so the block is divided there.
        Assert.Equal(2, pieces.Count);
        // The piece from z = 0 to 1 touches the neighbour and keeps its upper right edge sharp.
        // The one from 1 to 2 is free there, so its edge is cut.
        Assert.Equal([false, true], pieces.OrderBy(piece => piece.Min.Z).Select(piece => piece.HasBevel(top, right)));
        Assert.All(pieces, piece => Assert.True(piece.HasBevel(top, left)));
    }

    [Theory]
    [InlineData(false, 0.43f)]
    [InlineData(true, 0.5f)]
    public void The_edges_of_objects_that_appear_during_a_race_stay_sharp(bool appears, float expectedRadiusOfTop)
    {
        using var scene = new DrawnScene();
        var cylinder = Show(MeshShapes.Cylinder, Plain(0xFF0000));
        // Must be set before the StagePart is made from the renderer.
        cylinder.HasSharpEdges = appears;

        var part = new StagePart(cylinder, MeshShapes.Cylinder, scene.Materials);
        // The field is empty, so no neighbour can be the reason for an edge that stays sharp.
        var geometry = StageWriter.Write([part], new SolidField(), TestContext.Current.CancellationToken);

        var top = geometry.Vertices.Where(vertex => vertex.Normal.Y > 0.9f);
        // The cylinder's radius is 0.5. A cut edge takes about 0.07 of it away from the flat top.
        Assert.Equal(expectedRadiusOfTop, top.Max(vertex => vertex.Position.X), 0.02f);
    }

    /// <summary>A slab leads down from the block's upper edge at the front, and a thin sheet leads up from the one at the back.</summary>
    [Fact]
    public void Edges_are_not_cut_where_a_slope_begins()
    {
        const int left = 0, top = 3, front = 4, back = 5;
        using var scene = new DrawnScene();
        var field = new SolidField();
        // The slab's end is at the block's upper front edge. As it is 0.4 thick and tilted by 30
        // degrees, it covers the block's front down to 0.4 / cos(30°) = 0.46 below the top.
        AddSlope(MeshShapes.Cube, edge: Vector3.Zero, new Vector3(0, -0.2f, -2), new Vector3(4, 0.4f, 4));
        // The sheet begins at the upper back edge, at z = 2, and rises from there.
        AddSlope(MeshShapes.Quad, edge: new Vector3(0, 0, 2), new Vector3(0, 0, 2), new Vector3(4, 1, 4));

        // Sorted from bottom to top, so the second piece is the one that touches both slopes.
        var pieces = new BoxCutter(field).Cut(new(-2, -1, 0), new(2, 0, 2)).OrderBy(piece => piece.Min.Y).ToList();

        // Below the slab, the vertical edges are cut, so the block is divided there.
        Assert.Equal([true, false], pieces.Select(piece => piece.HasBevel(left, front)));
        Assert.False(pieces[1].HasBevel(top, front));
        Assert.False(pieces[1].HasBevel(top, back));
        // Nothing touches the left side, so the upper edge there must still be cut.
        Assert.True(pieces[1].HasBevel(top, left));

        void AddSlope(Mesh mesh, Vector3 edge, Vector3 center, Vector3 size)
        {
            var rotation = Quaternion.Euler(-30, 0, 0);
            // The centre is given relative to the edge before the turn, so the slope turns around
            // that edge.
            var slope = Show(mesh, Plain(0), edge + rotation * center);
            slope.Transform.Rotation = rotation;
            slope.Transform.LocalScale = size;
            var part = new StagePart(slope, mesh, scene.Materials);
            // The mesh is added along with the bounds, because a tilted body fills just a part of
            // its upright box.
            field.Add(new(part.Bounds.Min, part.Bounds.Max, SolidMesh.Of(part)));
        }
    }

    /// <summary>Blocks that touch a floor divide it. Above it, single pixels of the faces between its pieces would show.</summary>
    [Fact]
    public void Faces_between_the_pieces_of_a_floor_do_not_rise_above_it()
    {
        // The floor's top is at height 0 and its bottom at -1, which are the limits checked below.
        var pieces = CutFloorBelowBumper();

        // The corners of the faces at which the floor was split along x.
        const int xAxis = 0;
        var corners =
            from piece in pieces
            from corner in Enumerable.Range(0, 8)
            where piece.IsSplitFace(corner, xAxis)
            select piece.DrawnCorner(corner, xAxis);
        // Guards against a floor that was not split along x, for which the check of all corners
        // would have nothing to examine.
        Assert.NotEmpty(corners);
        Assert.All(corners, corner => Assert.InRange(corner.Y, -1, 0));
    }

    /// <summary>Through a gap between the pieces of a floor, single pixels of what lies below it would show.</summary>
    [Fact]
    public void The_pieces_of_a_floor_overlap_where_they_meet()
    {
        const int yAxis = 1, zAxis = 2;
        // Takes the upper corners of faces that were split along z, and measures how far they are
        // drawn beyond their true place. Multiplying by the outward direction makes an overlap
        // positive on both sides: a shift of 0.01 at the far end and one of -0.01 at the near end
        // both give 0.01.
        var ends =
            from piece in CutFloorBelowBumper()
            from corner in Enumerable.Range(0, 8)
            where BoxPiece.Outwards(corner, yAxis) == 1 && piece.IsSplitFace(corner, zAxis)
            select (piece.DrawnCorner(corner, yAxis).Z - piece.Corner(corner).Z) * BoxPiece.Outwards(corner, zAxis);
        Assert.NotEmpty(ends);
        Assert.All(ends, distance => Assert.True(distance > 0));
    }

    /// <summary>A bumper stands on the floor, a pillar below it.</summary>
    private static List<BoxPiece> CutFloorBelowBumper()
    {
        // Show and the StagePart need a scene with a material table. The pieces are complete when
        // it is disposed.
        using var scene = new DrawnScene();
        var bumper = Show(MeshShapes.Cube, Plain(0xFF0000), new Vector3(0.46f, 0.5f, -2.04f));
        bumper.Transform.LocalScale = new Vector3(6.17f, 1, 0.5f);
        bumper.Transform.EulerAngles = new Vector3(0, 225, 0);
        var part = new StagePart(bumper, MeshShapes.Cube, scene.Materials);
        var field = new SolidField();
        field.Add(new(new(-2.5f, -1, -5), new(2.5f, 0, 0))); // the floor
        // The bumper is turned, so its mesh must tell which part of the bounds is really filled.
        field.Add(new(part.Bounds.Min, part.Bounds.Max, SolidMesh.Of(part)));
        field.Add(new(new(-1.5f, -2, -4), new(-1.06f, -1, -1))); // the pillar
        // Cuts the same box that was added to the field as the floor.
        return new BoxCutter(field).Cut(new(-2.5f, -1, -5), new(2.5f, 0, 0));
    }

    /// <summary>
    /// Boxes that fit together exactly, by the name that the test shows. The step has an inner edge
    /// along z = 0. The four floors leave a hole of one by one unit, which the pillar fills and
    /// rises out of.
    /// </summary>
    private static readonly Dictionary<string, (Vector3 Min, Vector3 Max)[]> adjoiningBlocks = new()
    {
        ["a step"] = [(new(-9, -1, -9), new(9, 0, 0)), (new(-9, 0, 0), new(9, 1, 9))],
        ["a pillar between floors"] =
        [
            (new(0, -1, 0), new(1, 1, 1)),
            (new(-9, -1, -9), new(9, 0, 0)), (new(-9, -1, 1), new(9, 0, 9)), (new(-9, -1, 0), new(0, 0, 1)), (new(1, -1, 0), new(9, 0, 1)),
        ],
    };

    public static TheoryData<string> AdjoiningBlocks => [.. adjoiningBlocks.Keys];

    [Theory]
    [MemberData(nameof(AdjoiningBlocks))]
    public void The_background_is_not_visible_where_blocks_meet(string blocks)
    {
        using var scene = new DrawnScene();
        var camera = LookDown();
        // The view is 1.6 units high, close enough to the origin that a thin gap where the blocks
        // meet covers whole pixels or a visible share of one.
        camera.OrthographicSize = 0.8f;
        camera.ShowsBackgroundSheet = false;
        camera.BackgroundColor = Color.Rgb(0x00FF00);
        camera.Transform.Position = new Vector3(9, 14, -9);
        camera.Transform.LookAt(Vector3.Zero);
        foreach (var (min, max) in adjoiningBlocks[blocks])
            Show(MeshShapes.Cube, Plain(0xFF0000), (min + max) / 2).Transform.LocalScale = max - min;
        LevelStage.Build();

        var seen = scene.Draw();

        // The blocks have no green at all, so even a pixel that is mixed with a twentieth of the
        // background fails.
        for (var y = 0; y < seen.Height; y++)
            for (var x = 0; x < seen.Width; x++) Assert.True(seen.GetPixel(x, y).g < 0.05f, $"The background shows at {x}, {y}.");
    }

    /// <summary>The camera sees the far corner of a block. Its sides are black, and its top has the colour of the background.</summary>
    [Fact]
    public void The_sides_of_a_block_do_not_show_beyond_its_textured_top()
    {
        using var scene = new DrawnScene();
        var camera = LookDown();
        camera.OrthographicSize = 0.3f;
        camera.ShowsBackgroundSheet = false;
        camera.BackgroundColor = Color.Rgb(0xFF0000);
        camera.Transform.Position = new Vector3(9, 14, -9);
        // The corner of the top that is farthest from the camera. The sides that meet there face
        // away and must stay hidden.
        camera.Transform.LookAt(new Vector3(-0.5f, 0.5f, 0.5f));
        var texture = new Texture2D(1, 1);
        // A white texture leaves the material's colour as it is, but makes the top a textured one.
        texture.SetPixel(0, 0, Color.White);
        texture.Apply();
        var top = Plain(0xFF0000);
        top.MainTexture = texture;
        // The first material is for the top, the second for the other sides. Show has set the same
        // one twice, so the array is replaced.
        Show(MeshShapes.Cube, top).SharedMaterials = [top, Plain(0x000000)];
        LevelStage.Build();

        var seen = scene.Draw();

        // The top and the background are both red, so any darker pixel belongs to a side.
        for (var y = 0; y < seen.Height; y++)
            for (var x = 0; x < seen.Width; x++) Assert.True(seen.GetPixel(x, y).r > 0.9f, $"A side shows at {x}, {y}.");
    }

    /// <summary>Two tiles fit on each side of the larger cube.</summary>
    [Theory]
    [InlineData(2, false)]
    [InlineData(4, true)]
    public void A_seam_cuts_through_a_floor_but_not_through_a_single_tile(float size, bool isCut)
    {
        using var scene = new DrawnScene();
        // The view reaches 0.89 to the left and right, so it stays within the smaller block, which
        // ends at 1, and sees no edge of it.
        LookDown().OrthographicSize = 0.5f;
        Light.MakeSun();
        // The material below finds its style by this name, so the style must be there before the
        // stage is built.
        SurfaceStyle.Named["Tiles"] = new SurfaceStyle(Gloss: 0, Tiled: true);
        Show(MeshShapes.Cube, new Material(name: "Tiles") { Color = Color.Rgb(0xC0C0C0) }, size: size);
        LevelStage.Build();

        var seen = scene.Draw();

        // Not the middle row, because a seam would run along it.
        var brightness = Enumerable.Range(0, seen.Width).Select(x => seen.GetPixel(x, seen.Height / 4).g).ToArray();
        // The larger cube has a seam at x = 0, which crosses the row and changes its brightness.
        // On the smaller one, the row must be even.
        Assert.Equal(isCut, brightness.Max() - brightness.Min() > 0.02f);
    }

    /// <summary>After a change, only the light near it is calculated again.</summary>
    [Fact]
    public void Updating_the_light_gives_the_same_result_as_calculating_it_anew()
    {
        using var scene = new DrawnScene();
        var table = scene.Materials;
        for (var i = 0; i < 12; i++) Show(MeshShapes.Cube, Plain(0), new Vector3(i * 3, i % 3 * 2, i % 5 * 2), 2);
        var all = VisibleWorld.Renderers.Cast<MeshRenderer>().Select(renderer => new StagePart(renderer, renderer.Mesh!, table)).ToList();
        // Points towards the sun, to the left and in front, the opposite of the way in which
        // shadows fall.
        var sun = System.Numerics.Vector3.Normalize(new(-0.35f, 1, -0.55f));
        // Without an earlier result, everything is calculated.
        var before = LightVolume.Bake(all, sun, null);
        // Leaves out the cube at (15, 4, 0). Others reach as far as it does in each direction, so
        // the space that the light covers keeps its size.
        var fewer = all.Where((_, i) => i != 5).ToList();

        var changed = LightVolume.Bake(fewer, sun, before);

        Assert.Equal(before.Size, changed.Size);
        // Proves that the missing cube matters, as otherwise returning the old data would pass.
        Assert.NotEqual(before.Data, changed.Data);
        Assert.Equal(LightVolume.Bake(fewer, sun, null).Data, changed.Data);
    }
}
