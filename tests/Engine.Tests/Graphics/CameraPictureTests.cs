using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Xunit;
using static Rollendra.Engine.Tests.Graphics.DrawnScene;

namespace Rollendra.Engine.Tests.Graphics;

public sealed class CameraPictureTests
{
    [Fact]
    public void A_camera_draws_only_the_layers_of_its_mask()
    {
        using var scene = new DrawnScene();
        var camera = LookDown();
        var shown = Show(MeshShapes.Quad, Plain(0xFFFFFF), size: 4);
        shown.SceneObject.Layer = 11;

        AssertNear(0xFFFFFF, ColorAt(scene.Draw(), 0, 0));
        camera.CullingMask = ~(1u << 11);
        AssertNear(0x000000, ColorAt(scene.Draw(), 0, 0));
    }

    [Fact]
    public void Later_cameras_draw_over_a_part_of_the_window()
    {
        using var scene = new DrawnScene();
        var over = LookDown();
        over.Depth = 1;
        over.CullingMask = 0;
        over.BackgroundColor = Color.Rgb(0xFF0000);
        over.Viewport = new Rect(0.5f, 0, 0.5f, 1);
        LookDown().BackgroundColor = Color.Rgb(0x0000FF);

        var seen = scene.Draw();

        AssertNear(0x0000FF, ColorAt(seen, -4, 0));
        AssertNear(0xFF0000, ColorAt(seen, 4, 0));
    }

    [Fact]
    public void Far_things_fade_into_the_background_until_fog_gets_a_colour_of_its_own()
    {
        using var scene = new DrawnScene();
        var camera = LookDown();
        camera.Orthographic = false;
        camera.BackgroundColor = Color.Rgb(0x0000FF);
        (Atmosphere.Fog, Atmosphere.FogStart, Atmosphere.FogEnd) = (true, 0, 1);
        Show(MeshShapes.Cube, Plain(0x00FF00), size: 2);
        StillWorld.Gather();
        AssertNear(0x0000FF, ColorAt(scene.Draw(), 0, 0));

        Atmosphere.FogColor = Color.Rgb(0xFF0000);
        var seen = scene.Draw();

        AssertNear(0xFF0000, ColorAt(seen, 0, 0));
        AssertNear(0x0000FF, ColorAt(seen, 6, 0), 0.1f);
    }

    /// <summary>The small picture is drawn at a larger size and then scaled down.</summary>
    [Theory]
    [InlineData(64)]
    [InlineData(600)]
    public void A_camera_that_is_off_still_renders_by_hand_into_a_clear_picture(int size)
    {
        using var scene = new DrawnScene(QualityLevel.High);
        var camera = LookDown();
        camera.Enabled = false;
        camera.BackgroundColor = Color.Clear;
        camera.TargetTexture = new RenderTexture(size, size);
        Show(MeshShapes.Quad, Plain(0x40FF80), new Vector3(-2, 0, 0), 4);

        camera.Render();
        var picture = camera.TargetTexture.Read();

        // Otherwise the texture would be freed during a later test, where its number may belong to another texture.
        EngineObject.DestroyNow(camera.TargetTexture);

        AssertNear(0x40FF80, picture.GetPixel(size / 4, size / 2));
        Assert.Equal(1, picture.GetPixel(size / 4, size / 2).a);
        Assert.Equal(0, picture.GetPixel(size * 3 / 4, size / 2).a);
    }

    [Fact]
    public void A_filter_takes_the_colour_out_of_one_camera_only()
    {
        using var scene = new DrawnScene();
        var left = LookDown();
        left.BackgroundColor = Color.Rgb(0xFF0000);
        left.Viewport = new Rect(0, 0, 0.5f, 1);
        left.SceneObject.AddComponent<GreyscaleFilter>();
        var right = LookDown();
        right.BackgroundColor = Color.Rgb(0xFF0000);
        right.Viewport = new Rect(0.5f, 0, 0.5f, 1);

        var seen = scene.Draw();

        var grey = ColorAt(seen, -4, 0);
        Assert.Equal(grey.r, grey.g, 0.01);
        AssertNear(0xFF0000, ColorAt(seen, 4, 0));
    }

    [Fact]
    public void A_still_picture_looks_the_same_whenever_it_is_taken()
    {
        using var scene = new DrawnScene();
        var camera = LookDown();
        var strip = new Material(Material.SpeedStrip);
        strip.SetColor("_PrimaryColor", Color.White);
        Show(MeshShapes.Quad, strip, size: 8);
        camera.FreezesAnimations = true;
        byte[] first = [.. scene.Draw().Pixels];
        Assert.Equal(first, scene.Draw(0.4f).Pixels);

        camera.FreezesAnimations = false;
        Assert.NotEqual(first, scene.Draw().Pixels);
    }

    [Fact]
    public void With_bloom_a_light_of_its_own_shines_over_the_edge_of_a_thing_and_fades_evenly()
    {
        using var scene = new DrawnScene(QualityLevel.High);
        var camera = LookDown();
        var lit = new Material { Color = Color.Black };
        lit.SetKeyword("_EMISSION", true);
        lit.SetColor("_EmissionColor", Color.White);
        Show(MeshShapes.Quad, lit, new Vector3(-5, 0, 0), 2);
        Assert.Equal(0, Beside().Max());

        var bloom = camera.SceneObject.AddComponent<Bloom>();
        bloom.Intensity = 8;
        bloom.Spread = 6;
        var halo = Beside();
        Assert.True(halo[0] > 0.1f);
        Assert.Equal(halo.OrderDescending(), halo);

        bloom.Threshold = 1;
        Assert.Equal(0, Beside().Max());

        float[] Beside()
        {
            var seen = scene.Draw();
            return [.. Enumerable.Range(0, 10).Select(step => ColorAt(seen, -3.5f + step, 0).g)];
        }
    }

    [Fact]
    public void What_covers_a_glowing_thing_hides_its_glow()
    {
        using var scene = new DrawnScene(QualityLevel.High);
        var bloom = LookDown().SceneObject.AddComponent<Bloom>();
        bloom.Intensity = 2;
        bloom.Spread = 0;
        var lit = new Material { Color = Color.Black };
        lit.SetKeyword("_EMISSION", true);
        lit.SetColor("_EmissionColor", Color.White);
        Show(MeshShapes.Quad, lit, size: 4);
        var faded = Plain(0x808080);
        faded.SetFloat("_DstBlend", 10);
        Show(MeshShapes.Quad, faded, new Vector3(0, 1, 0), 6);

        AssertNear(0x808080, ColorAt(scene.Draw(), 0, 0));
    }

    [Theory]
    [InlineData(QualityLevel.Low)]
    [InlineData(QualityLevel.Medium)]
    [InlineData(QualityLevel.High)]
    public void Every_quality_fills_the_window_also_after_it_changed_its_size(QualityLevel quality)
    {
        using var scene = new DrawnScene(quality);
        LookDown().BackgroundColor = Color.Rgb(0x5198D2);
        scene.Draw();
        Screen.Resize(120, 60);

        var seen = scene.Draw();
        Screen.Resize(160, 90);

        AssertNear(0x5198D2, seen.GetPixel(3, 3));
        AssertNear(0x5198D2, seen.GetPixel(116, 56));
    }
}
