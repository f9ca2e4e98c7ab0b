/*
 * Draws small scenes and reads single points back from the picture to check lights, shadows,
 * materials, textures, blending and meshes. A drawing test first creates a DrawnScene, points the
 * camera with LookDown, adds objects and lights, calls Draw and looks up colours with ColorAt.
 * LookDown, Show and ColorAt come from DrawnScene as static members and get no scene passed in, so
 * the scene is made before they are used. Expected values are either known colours or points of an
 * earlier picture of the same scene, compared with a small tolerance. AddLamp and Stripes supply
 * the lamp and the texture that several tests share.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Xunit;
using static Rollendra.Engine.Tests.Graphics.DrawnScene;

namespace Rollendra.Engine.Tests.Graphics;

/// <summary>
/// Under LookDown, the two numbers given to ColorAt match x and z in the scene. A cube of size 4 at
/// the origin has its top at y = 2 and reaches from -2 to 2, so points such as (1, 1) lie well
/// inside it.
/// </summary>
public sealed class SurfaceTests
{
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_top_face_in_the_sun_shows_exactly_its_colour(bool gathered)
    {
        using var scene = new DrawnScene();
        LookDown();
        Light.MakeSun();
        var dull = new Material { Color = Color.Rgb(0x98C0E2) };
        // Without gloss, no highlight is added to the colour that is compared.
        dull.SetFloat("_Glossiness", 0);
        Show(MeshShapes.Cube, dull, size: 4);
        if (gathered) LevelStage.Build();

        AssertNear(0x98C0E2, ColorAt(scene.Draw(), 1, -1));
    }

    [Theory]
    [InlineData(LightType.Directional, false)]
    [InlineData(LightType.Point, false)]
    [InlineData(LightType.Spot, false)]
    [InlineData(LightType.Point, true)]
    [InlineData(LightType.Spot, true)]
    public void Each_kind_of_light_makes_surfaces_and_dull_marbles_brighter(LightType type, bool marble)
    {
        using var scene = new DrawnScene();
        LookDown();
        var grey = new Material { Color = Color.Rgb(0x808080) };
        if (marble)
        {
            var shown = new SceneObject("Marble").AddComponent<MarbleRenderer>();
            shown.Look = MarbleLook.Plastic;
            shown.SharedMaterial = grey;
        }
        else
        {
            Show(MeshShapes.Cube, grey, size: 4);
        }

        var dark = ColorAt(scene.Draw(), 0, 0);

        // One placement serves all three kinds: a directional light needs only the downward
        // rotation, a point light only the position, and a spot light both.
        var light = new SceneObject("Light").AddComponent<Light>();
        light.Type = type;
        light.Transform.SetPositionAndRotation(new Vector3(0, 5, 0), Quaternion.Euler(90, 0, 0));

        Assert.True(ColorAt(scene.Draw(), 0, 0).g > dark.g + 0.05f);
    }

    /// <summary>
    /// Checks both directions at once: with ten lamps in the same place, the light must neither add
    /// up nor drop when there are more lamps than a picture takes.
    /// </summary>
    [Fact]
    public void Bright_lamps_that_overlap_are_no_brighter_than_one()
    {
        using var scene = new DrawnScene();
        LookDown();
        Show(MeshShapes.Cube, new Material { Color = Color.Rgb(0x808080) }, size: 4);
        AddLamp();
        var single = ColorAt(scene.Draw(), 1, 1);

        // More than a picture can have.
        for (var i = 0; i < 9; i++) AddLamp();

        Assert.Equal(single.g, ColorAt(scene.Draw(), 1, 1).g, 0.02f);
    }

    [Fact]
    public void A_bright_lamp_that_is_switched_off_leaves_the_others_as_bright_as_before()
    {
        using var scene = new DrawnScene();
        LookDown();
        Show(MeshShapes.Cube, new Material { Color = Color.Rgb(0x808080) }, size: 4);
        for (var i = 0; i < 3; i++) AddLamp();
        var before = ColorAt(scene.Draw(), 1, 1);

        var brightLamp = AddLamp();
        brightLamp.Intensity = 50;
        // The bright lamp has to take part in one picture before it is switched off, so that
        // anything kept from that picture would show in the next one.
        scene.Draw();
        brightLamp.Enabled = false;

        Assert.Equal(before.g, ColorAt(scene.Draw(), 1, 1).g, 0.02f);
    }

    [Fact]
    public void Of_too_many_lamps_those_near_what_the_camera_looks_at_shine()
    {
        using var scene = new DrawnScene();
        LookDown();
        Show(MeshShapes.Cube, new Material { Color = Color.Rgb(0x808080) }, size: 4);
        AddLamp();
        var before = ColorAt(scene.Draw(), 1, 1);
        for (var i = 0; i < 8; i++)
        {
            var lampByCamera = AddLamp();
            // With a range of 1 at a height of 9, these lamps reach down only to y = 8, far above
            // the cube's top at y = 2. They add no light themselves, so the picture gets darker if
            // they displace the first lamp.
            lampByCamera.Range = 1;
            lampByCamera.Transform.Position = new Vector3(0, 9, 0);
        }

        Assert.Equal(before.g, ColorAt(scene.Draw(), 1, 1).g, 0.02f);
    }

    [Fact]
    public void In_a_view_along_the_ground_the_lamps_in_the_foreground_shine()
    {
        using var scene = new DrawnScene();
        var camera = LookDown();
        camera.Orthographic = false;
        // From a height of 5 and tilted down by 5 degrees, the middle of the view meets the ground
        // about 57 units away (5 / tan 5°). The eight lamps at z = 60 are near that point, yet the
        // one at z = 8 must light the foreground.
        camera.Transform.SetPositionAndRotation(new Vector3(0, 5, 0), Quaternion.Euler(5, 0, 0));
        // A size of 40 centred at y = -20 puts the top at y = 0, which makes a wide ground.
        Show(MeshShapes.Cube, new Material { Color = Color.Rgb(0x808080) }, size: 40).Transform.Position = new Vector3(0, -20, 0);
        var before = ColorAt(scene.Draw(), 0, -4);
        AddLamp().Transform.Position = new Vector3(0, 5, 8);
        for (var i = 0; i < 8; i++) AddLamp().Transform.Position = new Vector3(0, 5, 60);

        Assert.True(ColorAt(scene.Draw(), 0, -4).g > before.g + 0.2f);
    }

    [Theory]
    [InlineData(LightShadows.None)]
    [InlineData(LightShadows.Soft)]
    public void Of_too_many_lamps_the_farthest_goes_on_slowly(LightShadows shadows)
    {
        using var scene = new DrawnScene();
        LookDown();
        Show(MeshShapes.Cube, new Material { Color = Color.Rgb(0x808080) }, size: 4);
        // Only the last lamp gets a visible intensity; the other four at 0.001 compete for places
        // but add almost no light. A change in brightness therefore shows how far the last lamp is
        // switched on.
        float[] heights = [3, 3, 3, 6, 6.1f];
        var lamps = heights.Select(height =>
        {
            var lamp = AddLamp();
            lamp.Shadows = shadows;
            lamp.Intensity = 0.001f;
            lamp.Transform.Position = new Vector3(0, height, 0);
            // ToList below runs this once per height straight away, so all five lamps exist before
            // the first picture.
            return lamp;
        }).ToList();
        lamps[^1].Intensity = 1.5f;
        var before = ColorAt(scene.Draw(), 1, 1);

        // Going from 6.1 to 5.9 passes the lamp at 6 and swaps their order by distance. The
        // brightness may change by no more than 0.1 here, so the swap must not make the light
        // jump.
        lamps[^1].Transform.Position = new Vector3(0, 5.9f, 0);
        Assert.Equal(before.g, ColorAt(scene.Draw(), 1, 1).g, 0.1f);

        // At 3.5 the lamp is clearly nearer than the one at 6 and must shine visibly.
        lamps[^1].Transform.Position = new Vector3(0, 3.5f, 0);
        Assert.True(ColorAt(scene.Draw(), 1, 1).g > before.g + 0.2f);
    }

    [Fact]
    public void Too_many_directional_lamps_still_shine_beside_another_lamp()
    {
        using var scene = new DrawnScene();
        LookDown();
        Show(MeshShapes.Cube, new Material { Color = Color.Rgb(0x808080) }, size: 4);
        // This lamp and the sun are nearly dark, so the gain measured at the end comes from the
        // nine lamps added later.
        AddLamp().Intensity = 0.001f;
        var sun = Light.MakeSun();
        sun.Intensity = 0.001f;
        var before = ColorAt(scene.Draw(), 1, 1);
        for (var i = 0; i < 9; i++)
        {
            var lamp = AddLamp();
            lamp.Type = LightType.Directional;
            // The position from AddLamp means nothing to a directional light, so the direction has
            // to be set to one that reaches the top face.
            lamp.Transform.Rotation = sun.Transform.Rotation;
        }

        Assert.True(ColorAt(scene.Draw(), 1, 1).g > before.g + 0.2f);
    }

    [Fact]
    public void A_marble_casts_a_shadow_below_it_in_the_light_of_a_lamp()
    {
        using var scene = new DrawnScene();
        LookDown();
        Show(MeshShapes.Cube, new Material { Color = Color.Rgb(0x808080) }, size: 4);
        AddLamp();
        var before = scene.Draw();
        var marble = new SceneObject("Marble").AddComponent<MarbleRenderer>();
        marble.Radius = 0.5f;
        // The marble itself stays out of the picture, so the point in the middle shows the cube
        // and not the marble.
        marble.ShadowCasting = ShadowCastingMode.ShadowsOnly;
        marble.Transform.Position = new Vector3(0, 4, 0);

        var after = scene.Draw();
        // The lamp at y = 6 is 2 above the marble's centre and 4 above the cube's top. A radius of
        // 0.5 thus throws a shadow about 1.03 wide from its middle: the point at 0 lies inside it
        // and the one at 1.5 outside.
        Assert.True(ColorAt(after, 0, 0).g < ColorAt(before, 0, 0).g * 0.8f);
        Assert.Equal(ColorAt(before, 1.5f, 0).g, ColorAt(after, 1.5f, 0).g, 0.02f);
    }

    /// <summary>Adds a lamp that lights the top of a cube of size 4 brightly.</summary>
    private static Light AddLamp()
    {
        // Hangs 4 units above the cube's top. Callers change the returned lamp afterwards, before
        // the next Draw.
        var lamp = new SceneObject("Lamp").AddComponent<Light>();
        lamp.Intensity = 1.5f;
        lamp.Range = 20;
        lamp.Transform.Position = new Vector3(0, 6, 0);
        return lamp;
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_texture_offset_shifts_the_picture(bool gathered)
    {
        using var scene = new DrawnScene();
        LookDown();
        var material = new Material(Material.Unlit) { MainTexture = Stripes() };
        Show(MeshShapes.Cube, material, size: 4);
        if (gathered) LevelStage.Build();
        var before = ColorAt(scene.Draw(), 1, 1);

        // Half the width is one of the two pixels, so black and white trade places. This happens
        // after LevelStage.Build in the gathered case, where the change must show as well.
        material.MainTextureOffset = new Vector2(0.5f, 0);

        // The absolute difference passes whichever of the two colours was at the point first.
        Assert.InRange(MathF.Abs(before.r - ColorAt(scene.Draw(), 1, 1).r), 0.8f, 1);
    }

    [Theory]
    [InlineData("_Metallic", 1f, false)]
    [InlineData("_Metallic", 1f, true)]
    [InlineData("_SpecularHighlights", 0f, true)]
    [InlineData("_GlossyReflections", 0f, true)]
    [InlineData("_METALLICGLOSSMAP", null, true)]
    [InlineData("_NORMALMAP", null, true)]
    public void Changing_the_finish_of_a_material_changes_the_picture(string key, float? value, bool gathered)
    {
        using var scene = new DrawnScene();
        LookDown();
        Light.MakeSun().Transform.Rotation = Quaternion.Euler(80, 0, 0);
        var material = new Material { Color = Color.Rgb(0x808080) };
        material.SetFloat("_Glossiness", 1);
        // Both maps are set from the start while their keywords are not, so the keyword cases
        // change only the switch.
        material.SetTexture("_MetallicGlossMap", Stripes());
        material.SetTexture("_BumpMap", Stripes());
        Show(MeshShapes.Cube, material, size: 8);
        if (gathered) LevelStage.Build();
        var before = scene.Draw();

        // A number sets a float property; null means that the key is a keyword to turn on.
        if (value is { } number) material.SetFloat(key, number);
        else material.SetKeyword(key, true);

        // The change must still show in the second picture.
        scene.Draw();
        var after = scene.Draw();

        // One differing point is enough, because the stripes and highlights need not alter the
        // whole face. The earlier picture is read here after later draws, so each Draw must return
        // a picture of its own.
        Assert.Contains([-3f, -1, 1, 3], x => MathF.Abs(ColorAt(before, x, 2).g - ColorAt(after, x, 2).g) > 0.02f);
    }

    [Fact]
    public void One_picture_can_be_used_with_two_filter_modes_at_once()
    {
        using var scene = new DrawnScene();
        LookDown();
        Light.MakeSun();
        var picture = Stripes();
        var material = new Material { MainTexture = new Texture2D(picture) { FilterMode = FilterMode.Point } };

        // Blurs the same picture, but adds no light.
        material.SetTexture("_EmissionMap", new Texture2D(picture) { FilterMode = FilterMode.Bilinear });
        material.SetColor("_EmissionColor", Color.Black);
        material.SetKeyword("_EMISSION", true);
        Show(MeshShapes.Quad, material, size: 8);

        var seen = scene.Draw();

        // Without blur, white is as bright at the border as farther away.
        var (black, whiteAtBorder, white) = (ColorAt(seen, -0.5f, 0).g, ColorAt(seen, 0.5f, 0).g, ColorAt(seen, 2, 0).g);
        Assert.Equal(white, whiteAtBorder, 0.02f);
        Assert.True(whiteAtBorder > black + 0.5f);
    }

    /// <summary>Black on the left, white on the right.</summary>
    private static Texture2D Stripes()
    {
        var stripes = new Texture2D(2, 1);
        stripes.SetPixel(0, 0, Color.Black);
        stripes.SetPixel(1, 0, Color.White);
        return stripes;
    }

    [Fact]
    public void A_texture_is_neither_turned_nor_mirrored()
    {
        using var scene = new DrawnScene();
        LookDown();
        // Four different colours reveal a turn or a mirroring, since either would move a colour to
        // another corner. Point filtering keeps them unmixed.
        var picture = new Texture2D(2, 2) { FilterMode = FilterMode.Point };
        picture.SetPixel(0, 0, Color.Rgb(0xFF0000));
        picture.SetPixel(1, 0, Color.Rgb(0x00FF00));
        picture.SetPixel(0, 1, Color.Rgb(0x0000FF));
        picture.SetPixel(1, 1, Color.Rgb(0xFFFFFF));
        picture.Apply();
        Show(MeshShapes.Quad, new Material(Material.Unlit) { MainTexture = picture }, size: 4);

        var seen = scene.Draw();

        AssertNear(0xFF0000, ColorAt(seen, -1, -1));
        AssertNear(0x00FF00, ColorAt(seen, 1, -1));
        AssertNear(0x0000FF, ColorAt(seen, -1, 1));
        AssertNear(0xFFFFFF, ColorAt(seen, 1, 1));
    }

    /// <summary>A red sheet with an alpha of 0.4 over a blue one, with the blend factors that the four blend modes store.</summary>
    [Theory]
    [InlineData(1, 0, false, 0xFF0000)] // opaque
    [InlineData(1, 0, true, 0x0000FF)] // cutout: drops low alphas
    [InlineData(5, 10, false, 0x660099)] // fade
    [InlineData(1, 10, false, 0x660099)] // transparent
    public void Blend_modes_mix_a_sheet_with_what_is_below_it(float source, float destination, bool cutout, uint expected)
    {
        using var scene = new DrawnScene();
        LookDown();
        Show(MeshShapes.Quad, Plain(0x0000FF), size: 8);
        var sheet = new Material(Material.Unlit) { Color = Color.Rgb(0xFF0000).WithAlpha(0.4f) };
        sheet.SetFloat("_SrcBlend", source);
        sheet.SetFloat("_DstBlend", destination);
        sheet.SetKeyword("_ALPHATEST_ON", cutout);
        // The sheet lies 1 above the blue one, so it is the upper of the two for the camera.
        Show(MeshShapes.Quad, sheet, new Vector3(0, 1, 0), 4);

        // In the mixed cases, red is 0.4 × 255 = 102 (0x66) and blue 0.6 × 255 = 153 (0x99). The
        // cutout case drops the whole sheet and leaves pure blue.
        AssertNear(expected, ColorAt(scene.Draw(), 0, 0));
    }

    [Fact]
    public void Each_part_of_a_mesh_has_its_own_material_and_missing_ones_are_magenta()
    {
        using var scene = new DrawnScene();
        LookDown();
        // Two rectangles share the edge at x = 0. Their triangles run clockwise seen from above,
        // which turns them towards the camera.
        var mesh = new Mesh { Vertices = [new(-4, 0, -2), new(-4, 0, 2), new(0, 0, 2), new(0, 0, -2), new(4, 0, 2), new(4, 0, -2)] };
        mesh.SetTriangles([0, 1, 2, 0, 2, 3], 0);
        mesh.SetTriangles([3, 2, 4, 3, 4, 5], 1);
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        var renderer = Show(mesh, Plain(0));
        // The position in the array is the number of the mesh part: the left half gets the green,
        // the right half has no material.
        renderer.SharedMaterials = [Plain(0x30C060), null!];

        var seen = scene.Draw();

        AssertNear(0x30C060, ColorAt(seen, -2, 0));
        AssertNear(0xFF00FF, ColorAt(seen, 2, 0));
    }

    [Fact]
    public void A_changed_mesh_is_shown_in_the_next_frame()
    {
        using var scene = new DrawnScene();
        LookDown();
        var shown = Show(MeshShapes.Quad, Plain(0xFFFFFF), size: 2);
        var mesh = shown.GetComponent<MeshFilter>()!.Mesh;
        // Draws the old shape first, so the test fails if the next picture still uses it.
        scene.Draw();

        // At a size of 2, these are 4 units.
        mesh.Vertices = [.. mesh.Vertices.Select(vertex => vertex + new Vector3(2, 0, 0))];
        // Bounds do not follow from assigning vertices; the old ones would still surround the
        // former place.
        mesh.RecalculateBounds();
        var seen = scene.Draw();

        AssertNear(0x000000, ColorAt(seen, 0, 0));
        AssertNear(0xFFFFFF, ColorAt(seen, 4, 0));
    }

    [Fact]
    public void A_mirrored_object_is_not_turned_inside_out()
    {
        using var scene = new DrawnScene();
        LookDown();
        // One negative factor reverses the winding of the triangles, so without a correction the
        // top would count as a back face.
        Show(MeshShapes.Cube, Plain(0xFFFFFF)).Transform.LocalScale = new Vector3(-3, 1, 3);

        AssertNear(0xFFFFFF, ColorAt(scene.Draw(), 0, 0));
    }

    [Fact]
    public void A_shader_that_does_not_exist_is_replaced_and_logged()
    {
        LoggedErrors.Expect("is missing");
        using var scene = new DrawnScene();
        // Must listen before Get is called, because the message is logged from there.
        using var heard = new LogRecorder();

        var program = scene.Shaders.Get("nowhere");

        // The replacement has to be a usable program: an exception here fails the test.
        program.Use();
        Assert.Contains(heard.Problems, text => text.Contains("nowhere"));
    }
}
