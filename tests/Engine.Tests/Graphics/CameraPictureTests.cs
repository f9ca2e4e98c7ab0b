/*
 * Draws small scenes and compares single pixels to check what layers, viewports, fog, filters,
 * bloom and render textures do to a camera's picture. A test opens a DrawnScene, places cameras
 * and shapes, and draws again after each change of a setting. ColorAt takes the coordinates in
 * which the shapes are placed, while GetPixel counts pixels. Atmosphere and Screen are static, so
 * what a test sets there doesn't belong to its scene object.
 */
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
        // Clears bit 11 and leaves the other 31 set, so just the quad's layer is dropped. The
        // black that follows is the background.
        camera.CullingMask = ~(1u << 11);
        AssertNear(0x000000, ColorAt(scene.Draw(), 0, 0));
    }

    [Fact]
    public void A_camera_with_a_higher_depth_covers_its_part_of_the_window()
    {
        using var scene = new DrawnScene();
        var over = LookDown();
        // This camera is created first, so it is the depth and not the order of creation that puts
        // it on top.
        over.Depth = 1;
        // An empty mask draws no layer, so its half of the window shows the bare background
        // colour.
        over.CullingMask = 0;
        over.BackgroundColor = Color.Rgb(0xFF0000);
        over.Viewport = new Rect(0.5f, 0, 0.5f, 1);
        LookDown().BackgroundColor = Color.Rgb(0x0000FF);

        var seen = scene.Draw();

        AssertNear(0x0000FF, ColorAt(seen, -4, 0));
        AssertNear(0xFF0000, ColorAt(seen, 4, 0));
    }

    [Theory]
    [InlineData(QualityLevel.Medium)]
    [InlineData(QualityLevel.High)]
    public void A_filter_changes_the_picture_as_long_as_it_runs(QualityLevel quality)
    {
        using var scene = new DrawnScene(quality);
        var filter = LookDown().SceneObject.AddComponent<GreyscaleFilter>();
        Show(MeshShapes.Quad, Plain(0xFF0000), size: 4);
        var grey = ColorAt(scene.Draw(), 0, 0);
        // Pure red has r = 1 and g = 0, so equal channels show that the filter ran.
        Assert.Equal(grey.r, grey.g, 0.02f);

        filter.Enabled = false;
        AssertNear(0xFF0000, ColorAt(scene.Draw(), 0, 0));
    }

    [Fact]
    public void Fog_has_the_colour_of_the_background_until_it_gets_its_own()
    {
        using var scene = new DrawnScene();
        var camera = LookDown();
        camera.Orthographic = false;
        camera.BackgroundColor = Color.Rgb(0x0000FF);
        (Atmosphere.Fog, Atmosphere.FogStart, Atmosphere.FogEnd) = (true, 0, 1);
        // The fog is complete after 1 unit, so the cube loses its green entirely.
        Show(MeshShapes.Cube, Plain(0x00FF00), size: 2);
        LevelStage.Build();
        // Blue alone could also mean that the cube is missing. The red found at the same place
        // below shows that it is drawn.
        AssertNear(0x0000FF, ColorAt(scene.Draw(), 0, 0));

        Atmosphere.FogColor = Color.Rgb(0xFF0000);
        var seen = scene.Draw();

        AssertNear(0xFF0000, ColorAt(seen, 0, 0));
        // The cube doesn't reach x = 6, and the background there keeps its own colour when the fog
        // gets another.
        AssertNear(0x0000FF, ColorAt(seen, 6, 0), 0.1f);
    }

    /// <param name="size">Small textures are drawn larger and then scaled down.</param>
    [Theory]
    [InlineData(64)]
    [InlineData(600)]
    public void A_disabled_camera_can_still_render_into_a_transparent_texture(int size)
    {
        using var scene = new DrawnScene(QualityLevel.High);
        var camera = LookDown();
        // The test draws no frame, so the texture is filled by the explicit Render below.
        camera.Enabled = false;
        camera.BackgroundColor = Color.Clear;
        camera.TargetTexture = new RenderTexture(size, size);
        // Covers x from -4 to 0, left of the middle. A quarter of the picture's width falls on it
        // and three quarters on the clear background: pixels 16 and 48 of 64.
        Show(MeshShapes.Quad, Plain(0x40FF80), new Vector3(-2, 0, 0), 4);

        camera.Render();
        // Has to come before the texture is destroyed, as the checks run afterwards.
        var picture = camera.TargetTexture.Read();

        // Otherwise the texture would be freed during a later test, where its number may belong to another texture.
        EngineObject.DestroyNow(camera.TargetTexture);

        AssertNear(0x40FF80, picture.GetPixel(size / 4, size / 2));
        Assert.Equal(1, picture.GetPixel(size / 4, size / 2).a);
        Assert.Equal(0, picture.GetPixel(size * 3 / 4, size / 2).a);
    }

    [Fact]
    public void A_greyscale_filter_affects_only_its_own_camera()
    {
        using var scene = new DrawnScene();
        var left = LookDown();
        left.BackgroundColor = Color.Rgb(0xFF0000);
        left.Viewport = new Rect(0, 0, 0.5f, 1);
        left.SceneObject.AddComponent<GreyscaleFilter>();
        var right = LookDown();
        // Both halves have the same red background, so a difference between them comes from the
        // filter on the left camera.
        right.BackgroundColor = Color.Rgb(0xFF0000);
        right.Viewport = new Rect(0.5f, 0, 0.5f, 1);

        var seen = scene.Draw();

        var grey = ColorAt(seen, -4, 0);
        Assert.Equal(grey.r, grey.g, 0.01);
        AssertNear(0xFF0000, ColorAt(seen, 4, 0));
    }

    [Fact]
    public void Frozen_animations_look_the_same_at_any_time()
    {
        using var scene = new DrawnScene();
        var camera = LookDown();
        var strip = new Material(Material.SpeedStrip);
        strip.SetColor("_PrimaryColor", Color.White);
        Show(MeshShapes.Quad, strip, size: 8);
        camera.FreezesAnimations = true;
        // The spread copies the pixels, so later pictures are compared with a separate array.
        byte[] first = [.. scene.Draw().Pixels];
        Assert.Equal(first, scene.Draw(0.4f).Pixels);

        camera.FreezesAnimations = false;
        // Shows that the strip does move, without which the equality above would prove nothing.
        Assert.NotEqual(first, scene.Draw().Pixels);
    }

    [Fact]
    public void Bloom_shines_beyond_glowing_things_and_fades_evenly()
    {
        using var scene = new DrawnScene(QualityLevel.High);
        var camera = LookDown();
        // Covers x from -6 to -4. The samples start at -3.5, so without bloom they must all be
        // black.
        Show(MeshShapes.Quad, Glowing(), new Vector3(-5, 0, 0), 2);
        Assert.Equal(0, Beside().Max());

        var bloom = camera.SceneObject.AddComponent<Bloom>();
        bloom.Intensity = 8;
        bloom.Spread = 6;
        var halo = Beside();
        Assert.True(halo[0] > 0.1f);
        // A list that equals its own descending order doesn't rise anywhere. Equal neighbours are
        // allowed.
        Assert.Equal(halo.OrderDescending(), halo);

        bloom.Threshold = 1; // White isn't brighter.
        Assert.Equal(0, Beside().Max());

        float[] Beside()
        {
            // Draws anew on each call, so it sees the bloom settings of that moment. The ten
            // samples run from x = -3.5 to x = 5.5.
            var seen = scene.Draw();
            return [.. Enumerable.Range(0, 10).Select(step => ColorAt(seen, -3.5f + step, 0).g)];
        }
    }

    private static Material Glowing()
    {
        // With a black base colour, the brightness comes from the emission.
        var material = new Material { Color = Color.Black };
        material.SetKeyword("_EMISSION", true);
        material.SetColor("_EmissionColor", Color.White);
        return material;
    }

    [Fact]
    public void A_transparent_thing_hides_the_glow_of_what_it_covers()
    {
        using var scene = new DrawnScene(QualityLevel.High);
        var bloom = LookDown().SceneObject.AddComponent<Bloom>();
        bloom.Intensity = 2;
        bloom.Spread = 0;
        Show(MeshShapes.Quad, Glowing(), size: 4);
        var cover = Plain(0x808080);
        MakeTransparent(cover); // Its alpha is still 1.
        // Lies 1 above the glowing quad, on the camera's side, and is larger all round. Glow that
        // came through would make the grey brighter.
        Show(MeshShapes.Quad, cover, new Vector3(0, 1, 0), 6);

        AssertNear(0x808080, ColorAt(scene.Draw(), 0, 0));
    }

    [Theory]
    [InlineData(QualityLevel.Low)]
    [InlineData(QualityLevel.Medium)]
    [InlineData(QualityLevel.High)]
    public void The_picture_fills_the_window_after_a_resize_at_every_quality(QualityLevel quality)
    {
        using var scene = new DrawnScene(quality);
        LookDown().BackgroundColor = Color.Rgb(0x5198D2);
        // Drawing once before the resize means that the next picture has to adapt to a new size
        // instead of starting with it.
        scene.Draw();
        Screen.Resize(120, 60);

        var seen = scene.Draw();
        // Screen is static, so its size is set before the checks, which would end the test early
        // if they failed.
        Screen.Resize(160, 90);

        // Both points are 3 pixels in from opposite corners of the 120 by 60 picture, so a picture
        // that is too small or shifted would miss one.
        AssertNear(0x5198D2, seen.GetPixel(3, 3));
        AssertNear(0x5198D2, seen.GetPixel(116, 56));
    }
}
