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
    private static readonly Dictionary<string, Action<MeshRenderer>> changes = new()
    {
        ["moved away"] = block => block.Transform.Position += new Vector3(0, 0, 50),
        ["switched off"] = block => block.SceneObject.Active = false,
        ["destroyed"] = block => EngineObject.DestroyNow(block.SceneObject),
        ["on another layer"] = block => block.SceneObject.Layer = 11,
        ["without a mesh"] = block => block.GetComponent<MeshFilter>()!.SharedMesh = null,
        ["seen through"] = block =>
        {
            block.SharedMaterial!.SetFloat("_DstBlend", 10);
            block.SharedMaterial.Color = Color.Clear;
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
        LookDown().CullingMask = ~(1u << 11);
        Show(MeshShapes.Quad, Plain(0x0000FF), new Vector3(0, -5, 0), 16);
        var block = Show(MeshShapes.Cube, Plain(0xFF0000), size: 4);
        StillWorld.Gather();
        AssertNear(0xFF0000, ColorAt(scene.Draw(), 0, 0));

        changes[change](block);
        AssertNear(0x0000FF, ColorAt(scene.Draw(), 0, 0));

        // The block must still be gone after the stage was gathered again in the background.
        scene.Draw(1);
        AssertNear(0x0000FF, ColorAt(scene.Draw(1), 0, 0));
    }

    [Theory]
    [InlineData(50, false, 0xFF0000)]
    [InlineData(50, true, 0xFF0000)]
    [InlineData(1000, true, 0x000000)]
    public void A_heap_that_paints_the_view_over_and_over_is_left_out_and_small_things_stay(int sheets, bool gathered, uint seen)
    {
        using var scene = new DrawnScene();
        LookDown();
        var red = Plain(0xFF0000);
        for (var i = 0; i < sheets; i++) Show(MeshShapes.Cube, red, new Vector3(0, -20, 0), 12);
        Show(MeshShapes.Cube, Plain(0x0000FF), new Vector3(-3, 0, 0));
        if (gathered) StillWorld.Gather();

        var picture = scene.Draw();
        AssertNear(0x0000FF, ColorAt(picture, -3, 0));
        AssertNear(seen, ColorAt(picture, 3, 0));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_far_corner_does_not_make_a_heap_look_thin(bool gathered)
    {
        using var scene = new DrawnScene();
        LookDown();
        var heap = new Mesh
        {
            Vertices = [new(-15, -5, -10), new(0, -5, 20), new(15, -5, -10), new(700, -5, 700)],
            Triangles = [.. Enumerable.Range(0, 3 * 1000).Select(i => i % 3), 3, 3, 3],
        };
        heap.RecalculateBounds();
        Show(heap, Plain(0xFF0000), Vector3.Zero);
        if (gathered) StillWorld.Gather();
        AssertNear(0x000000, ColorAt(scene.Draw(), 0, 0));
    }

    [Fact]
    public void Blocks_that_appear_and_colours_that_change_are_seen_at_once()
    {
        using var scene = new DrawnScene();
        LookDown();
        var material = Plain(0xFF0000);
        Show(MeshShapes.Cube, material, new Vector3(-4, 0, 0), 2);
        StillWorld.Gather();
        scene.Draw();

        material.Color = Color.Rgb(0x00FF00);
        Show(MeshShapes.Cube, Plain(0xFFFFFF), new Vector3(4, 0, 0), 2);
        var seen = scene.Draw();

        AssertNear(0x00FF00, ColorAt(seen, -4, 0));
        AssertNear(0xFFFFFF, ColorAt(seen, 4, 0));
    }

    [Theory, InlineData(true), InlineData(false)]
    public void What_keeps_moving_is_left_out_for_long_but_not_while_a_level_is_edited(bool edited)
    {
        using var scene = new DrawnScene();
        LookDown();
        var block = Show(MeshShapes.Cube, Plain(0xFF0000));
        StillWorld.Gather(edited);
        for (var move = 0; move < 5; move++)
        {
            Rest(10);
            block.Transform.Position += Vector3.Right;
        }

        Rest(10);
        Assert.Equal(edited, block.OnStage is not null);

        void Rest(int seconds)
        {
            for (var i = 0; i < seconds; i++)
            {
                scene.Draw(1);
                Background.Finish();
            }
        }
    }

    [Fact]
    public void The_first_block_in_an_empty_level_is_gathered()
    {
        using var scene = new DrawnScene();
        LookDown();
        StillWorld.Gather();
        scene.Draw();
        var block = Show(MeshShapes.Cube, Plain(0xFF0000));
        for (var i = 0; i < 3; i++)
        {
            scene.Draw(1);
            Background.Finish();
        }

        Assert.NotNull(block.OnStage);
    }

    [Fact]
    public void Blocks_without_measure_hold_up_nothing()
    {
        using var scene = new DrawnScene();
        LookDown();
        Show(MeshShapes.Cube, Plain(0xFF0000), size: 4);
        Show(MeshShapes.Cube, Plain(0x00FF00), new Vector3(0, -2005, 0), 4000);
        Show(MeshShapes.Cube, Plain(0x00FF00), new Vector3(1e30f, 0, 0), 4);
        StillWorld.Gather();
        AssertNear(0xFF0000, ColorAt(scene.Draw(), 0, 0));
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
        var floor = new Material { Color = Color.Rgb(0xC0C0C0) };
        Show(MeshShapes.Cube, floor, new Vector3(0, -8, 0), 16);
        var block = Show(MeshShapes.Cube, floor, new Vector3(0, 3, 0), 2);
        if (moves) block.SceneObject.AddComponent<Engine.Physics.Rigidbody>();
        StillWorld.Gather();

        var seen = scene.Draw();

        var height = 3 * (moves && quality == QualityLevel.Low ? 0.5f : 1);
        var (x, z) = (height * shadowPerHeight.X, height * shadowPerHeight.Z);
        var shadow = ColorAt(seen, x + 0.4f, z + 0.4f);
        Assert.True(shadow.g < ColorAt(seen, -5, 0).g - 0.08f, $"{shadow} is not darker than {ColorAt(seen, -5, 0)}.");
    }

    [Fact]
    public void A_figure_on_a_broad_foot_stands_in_a_soft_shadow()
    {
        using var scene = new DrawnScene();
        LookDown();
        Light.MakeSun();
        var floor = new Material { Color = Color.Rgb(0xC0C0C0) };
        Show(MeshShapes.Cube, floor, new Vector3(0, -8, 0), 16);
        var foot = Show(MeshShapes.Cube, floor, new Vector3(0, 0.1f, 0));
        foot.Transform.LocalScale = new Vector3(2, 0.2f, 2);
        foot.SceneObject.AddComponent<Engine.Physics.Rigidbody>();
        StillWorld.Gather();

        var seen = scene.Draw();
        foreach (var side in new[] { -1.1f, 1.1f })
            Assert.InRange(ColorAt(seen, side, 0).g, ColorAt(seen, -5, 0).g - 0.2f, ColorAt(seen, -5, 0).g - 0.06f);
    }

    [Fact]
    public void A_turning_cross_darkens_only_what_lies_below_it()
    {
        using var scene = new DrawnScene();
        LookDown();
        Light.MakeSun();
        var floor = new Material { Color = Color.Rgb(0xC0C0C0) };
        Show(MeshShapes.Cube, floor, new Vector3(0, -8, 0), 16);
        foreach (var turn in new[] { 45, 135 })
        {
            var bar = Show(MeshShapes.Cube, floor, new Vector3(0, 0.5f, 0));
            bar.Transform.LocalScale = new Vector3(7, 0.5f, 0.5f);
            bar.Transform.Rotation = Quaternion.Euler(0, turn, 0);
            bar.SceneObject.AddComponent<Engine.Physics.Rigidbody>();
        }

        StillWorld.Gather();

        var seen = scene.Draw();
        Assert.Equal(ColorAt(seen, -6, 0).g, ColorAt(seen, 2.2f, 0).g, 0.02f);
        Assert.True(ColorAt(seen, 1.6f, -1).g < ColorAt(seen, -6, 0).g - 0.08f, "The cross throws no shadow.");
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Each_of_two_views_shows_the_shadows_at_its_own_place(bool gathered)
    {
        using var scene = new DrawnScene(QualityLevel.Medium);
        Light.MakeSun();
        var floor = new Material { Color = Color.Rgb(0xC0C0C0) };
        foreach (var side in (int[])[0, 1])
        {
            var middle = new Vector3(side * 100, 0, 0);
            var camera = LookDown();
            camera.Viewport = new Rect(side * 0.5f, 0, 0.5f, 1);
            camera.Transform.Position += middle;
            Show(MeshShapes.Cube, floor, middle + new Vector3(0, -8, 0), 16);
            Show(MeshShapes.Cube, floor, middle + new Vector3(-2, 3, -2));
            var marble = new SceneObject("Marble").AddComponent<MarbleRenderer>();
            marble.Look = MarbleLook.Rubber;
            marble.Transform.Position = middle + new Vector3(1, 3, 0);
        }

        if (gathered) StillWorld.Gather();

        var seen = scene.Draw();

        var (x, z) = (3 * shadowPerHeight.X, 3 * shadowPerHeight.Z);
        foreach (var middle in (float[])[-4, 4])
        {
            var lit = ColorAt(seen, middle - 3, 3).g;
            Assert.True(ColorAt(seen, middle - 2 + x, -2 + z).g < lit - 0.08f, "The block throws no shadow.");
            Assert.True(ColorAt(seen, middle + 1 + x, z).g < lit - 0.08f, "The marble throws no shadow.");
        }
    }

    [Fact]
    public void A_view_that_has_grown_shows_shadows_as_finely_as_one_that_was_always_large()
    {
        Assert.Equal(PictureAfter(1), PictureAfter(0.5f, 1));

        // Draws the view once for each width, which is a share of the window's, and returns the last picture.
        static byte[] PictureAfter(params float[] widths)
        {
            using var scene = new DrawnScene(QualityLevel.Medium);
            Light.MakeSun();
            var camera = LookDown();
            camera.OrthographicSize = 1;
            Show(MeshShapes.Cube, new Material { Color = Color.Rgb(0xC0C0C0) }, new Vector3(0, -8, 0), 16);
            var block = Show(MeshShapes.Cube, new Material(), new Vector3(-1, 2, -1));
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

    /// <summary>The marble leaves towards the sun, until its shadow is gone, or along the floor, away from a wall.</summary>
    [Theory]
    [InlineData(true, 0, 1)]
    [InlineData(false, 0, 1)]
    [InlineData(true, 0.3f, 0)]
    [InlineData(false, 0.3f, 0)]
    public void What_a_marble_darkens_fades_as_it_leaves(bool gathered, float sideways, float upwards)
    {
        using var scene = new DrawnScene();
        var sun = Light.MakeSun().Transform.Forward;
        var camera = LookDown();
        camera.Transform.SetPositionAndRotation(new Vector3(0, 8, 8), Quaternion.Euler(45, 180, 0));
        var grey = new Material { Color = Color.Rgb(0xC0C0C0) };
        Show(MeshShapes.Cube, grey, new Vector3(0, -8, 0), 16);
        if (sideways > 0) Show(MeshShapes.Cube, grey, new Vector3(0, 1, -2), 4);
        var marble = new SceneObject("Marble").AddComponent<MarbleRenderer>();
        marble.Look = MarbleLook.Rubber;
        marble.ShadowCasting = ShadowCastingMode.ShadowsOnly;
        if (gathered) StillWorld.Gather();

        List<float> light = [];
        for (var distance = 0.6f; distance < 7; distance += 0.1f)
        {
            marble.Transform.Position = new Vector3(0, 0.5f, 0.5f + distance * sideways) - sun * (distance * upwards);
            var watchedPoint = sideways > 0 ? new Vector3(0, 0.5f, 0) : new Vector3(0, 0.5f, 0.5f) + sun * 0.6f;
            var watched = camera.WorldToViewportPoint(watchedPoint);
            var seen = scene.Draw();
            light.Add(seen.GetPixel((int)(watched.x * seen.Width), (int)(watched.y * seen.Height)).g);
        }

        Assert.True(light[^1] > light[0] + 0.05f, "The marble darkens nothing.");
        var changes = light.Zip(light.Skip(1), (before, after) => after - before);
        Assert.InRange(changes.Max(), 0, 0.025f);
    }

    [Fact]
    public void Only_open_edges_of_blocks_are_cut()
    {
        var field = new SolidField();
        field.Add(new(new(0, 0, 0), new(2, 1, 2)));
        field.Add(new(new(2, 0, 0), new(4, 1, 1)));

        var pieces = new BoxCutter(field).Cut(new(0, 0, 0), new(2, 1, 2));

        // The neighbour covers half of one side, so the block is divided there.
        Assert.Equal(2, pieces.Count);
        Assert.Equal([false, true], pieces.OrderBy(piece => piece.Min.Z).Select(piece => piece.IsOpen(3, 1)));
        Assert.All(pieces, piece => Assert.True(piece.IsOpen(3, 0)));
    }

    /// <summary>The ends of the pieces have the colour of the floor's sides. Above the floor, single pixels of them would show.</summary>
    [Fact]
    public void The_pieces_of_a_floor_end_below_it()
    {
        using var scene = new DrawnScene();
        var bumper = Show(MeshShapes.Cube, Plain(0xFF0000), new Vector3(0.46f, 0.5f, -2.04f));
        bumper.Transform.LocalScale = new Vector3(6.17f, 1, 0.5f);
        bumper.Transform.EulerAngles = new Vector3(0, 225, 0);
        var part = new StagePart(bumper, MeshShapes.Cube, scene.Materials);
        var field = new SolidField();
        field.Add(new(new(-2.5f, -1, -5), new(2.5f, 0, 0)));
        field.Add(new(part.Bounds.Min, part.Bounds.Max, SolidMesh.Of(part)));
        field.Add(new(new(-1.5f, -2, -4), new(-1.06f, -1, -1)));

        var pieces = new BoxCutter(field).Cut(new(-2.5f, -1, -5), new(2.5f, 0, 0));

        var ends =
            from piece in pieces
            from corner in Enumerable.Range(0, 8)
            where piece.IsEnd(corner, 0)
            select piece.DrawnCorner(corner, 0);
        Assert.NotEmpty(ends);
        Assert.All(ends, end => Assert.InRange(end.Y, -1, 0));
    }

    private static readonly Dictionary<string, (Vector3 Min, Vector3 Max)[]> meetings = new()
    {
        ["a step"] = [(new(-9, -1, -9), new(9, 0, 0)), (new(-9, 0, 0), new(9, 1, 9))],
        ["a pillar between floors"] =
        [
            (new(0, -1, 0), new(1, 1, 1)),
            (new(-9, -1, -9), new(9, 0, 0)), (new(-9, -1, 1), new(9, 0, 9)), (new(-9, -1, 0), new(0, 0, 1)), (new(1, -1, 0), new(9, 0, 1)),
        ],
    };

    public static TheoryData<string> Meetings => [.. meetings.Keys];

    [Theory]
    [MemberData(nameof(Meetings))]
    public void Nobody_sees_through_the_edges_where_blocks_meet(string meeting)
    {
        using var scene = new DrawnScene();
        var camera = LookDown();
        camera.OrthographicSize = 0.8f;
        camera.ShowsPaper = false;
        camera.BackgroundColor = Color.Rgb(0x00FF00);
        camera.Transform.Position = new Vector3(9, 14, -9);
        camera.Transform.LookAt(Vector3.Zero);
        foreach (var (min, max) in meetings[meeting])
            Show(MeshShapes.Cube, Plain(0xFF0000), (min + max) / 2).Transform.LocalScale = max - min;
        StillWorld.Gather();

        var seen = scene.Draw();

        for (var y = 0; y < seen.Height; y++)
            for (var x = 0; x < seen.Width; x++) Assert.True(seen.GetPixel(x, y).g < 0.05f, $"The background shows at {x}, {y}.");
    }

    /// <summary>A line of the world's grid runs through the middle of the cube in both cases.</summary>
    [Theory]
    [InlineData(2, false)]
    [InlineData(4, true)]
    public void A_seam_cuts_through_a_floor_but_not_through_a_single_tile(float size, bool isCut)
    {
        using var scene = new DrawnScene();
        LookDown().OrthographicSize = 0.5f;
        Light.MakeSun();
        SurfaceStyle.Named["Tiles"] = new SurfaceStyle(Gloss: 0, Tiled: true);
        Show(MeshShapes.Cube, new Material(name: "Tiles") { Color = Color.Rgb(0xC0C0C0) }, size: size);
        StillWorld.Gather();

        var seen = scene.Draw();

        var brightness = Enumerable.Range(0, seen.Width).Select(x => seen.GetPixel(x, seen.Height / 4).g).ToArray();
        Assert.Equal(isCut, brightness.Max() - brightness.Min() > 0.02f);
    }

    /// <summary>After a change, only the light near it is calculated again.</summary>
    [Fact]
    public void Light_after_a_change_is_the_same_as_light_from_scratch()
    {
        using var scene = new DrawnScene();
        var table = scene.Materials;
        for (var i = 0; i < 12; i++) Show(MeshShapes.Cube, Plain(0), new Vector3(i * 3, i % 3 * 2, i % 5 * 2), 2);
        var all = VisibleWorld.Renderers.Cast<MeshRenderer>().Select(renderer => new StagePart(renderer, renderer.Mesh!, table)).ToList();
        var sun = System.Numerics.Vector3.Normalize(new(-0.35f, 1, -0.55f));
        var before = LightVolume.Bake(all, sun, null);
        var fewer = all.Where((_, i) => i != 5).ToList();

        var changed = LightVolume.Bake(fewer, sun, before);

        Assert.Equal(before.Size, changed.Size);
        Assert.NotEqual(before.Data, changed.Data);
        Assert.Equal(LightVolume.Bake(fewer, sun, null).Data, changed.Data);
    }
}
