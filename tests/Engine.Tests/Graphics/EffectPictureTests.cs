/*
 * Draws effects such as lines, particles, trails, texts, outlines and marbles, and checks the
 * colours of pixels. The table of effects maps a name to an action that builds the effect in green
 * at the origin, which the camera of LookDown shows in the middle of the picture. The scene must
 * exist before such an action runs. Two further tests reuse entries of the table, then find the
 * new component in the scene and change it. The last tests draw a text into a picture of its own
 * and examine its margins.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Xunit;
using static Rollendra.Engine.Tests.Graphics.DrawnScene;

namespace Rollendra.Engine.Tests.Graphics;

public sealed class EffectPictureTests
{
    private static readonly Color green = Color.Rgb(0x00FF00);

    private static readonly Dictionary<string, Action> effects = new()
    {
        ["a line"] = () =>
        {
            var line = new SceneObject().AddComponent<LineRenderer>();
            line.Points = [new(-3, 0, 0), new(3, 0, 0)];
            line.Width = 1;
            line.Color = green;
        },
        ["particles"] = () =>
        {
            // With no speed, equal sizes and colours at start and end, and a life of 10 s, the
            // particle looks the same whenever the picture is taken.
            var particles = new SceneObject().AddComponent<ParticleSystem>();
            particles.Shape = ParticleShape.Speck;
            particles.Speed = 0;
            particles.StartSize = 1;
            particles.EndSize = 1;
            particles.StartColor = green;
            particles.EndColor = green;
            particles.Lifetime = 10;
            particles.Emit(1);
        },
        ["a trail"] = () =>
        {
            var trail = new SceneObject().AddComponent<TrailRenderer>();
            trail.Time = 10;
            trail.StartWidth = 1;
            trail.EndWidth = 1;
            trail.StartColor = green;
            trail.EndColor = green;
            // The object starts at x = -2 and moves 0.2 per frame, so it needs 10 frames to reach
            // the middle. The trail lasts 10 s and is still there when the picture is drawn.
            trail.SceneObject.AddComponent<RightwardMovement>();
        },
        ["a text"] = () =>
        {
            var text = new SceneObject().AddComponent<WorldText>();
            // Turned like the camera of LookDown, so that the text faces it.
            text.Transform.Rotation = Quaternion.Euler(90, 0, 0);
            text.Text = "\u25A0\nIIIIIIIIIIIIII";
            text.Color = green;
            text.Size = new Vector2(8, 6);
            text.AutoSize = true;
            text.OutlineWidth = 1;
            text.OutlineColor = green;
        },
        ["a text that is marked large and green"] = () =>
        {
            var text = new SceneObject().AddComponent<WorldText>();
            text.Transform.Rotation = Quaternion.Euler(90, 0, 0);
            // The component gets neither a colour nor a font size, so both must come from the
            // marks in the text.
            text.Text = "<color=#00FF00><size=500%>I</size></color>";
            text.Size = new Vector2(8, 7);
        },
        ["an outline"] = () =>
        {
            // The black block reaches from x = -2.2 to -0.2. The middle of the picture lies 0.2
            // units beside it, which is 2 pixels, so green can only come from the outline.
            var block = Show(MeshShapes.Cube, Plain(0), new Vector3(-1.2f, 0, 0), 2);
            var outline = block.SceneObject.AddComponent<Outline>();
            outline.Color = green;
            outline.Width = 20;
        },
        ["a marble"] = () =>
        {
            var marble = new SceneObject().AddComponent<MarbleRenderer>();
            marble.Look = MarbleLook.Rubber;
            marble.Color = green;
            marble.Transform.Rotation = Quaternion.Euler(30, 30, 30);
            Light.MakeSun();
        },
    };

    /// <summary>
    /// The tests get names, and look up the actions themselves.
    /// </summary>
    public static TheoryData<string> Effects => [.. effects.Keys];

    [Theory]
    [MemberData(nameof(Effects))]
    public void The_middle_of_the_picture_turns_green_with(string effect)
    {
        // The fonts belong to the game, so they are missing here.
        LoggedErrors.Allow("Font [");
        using var scene = new DrawnScene();
        LookDown();
        effects[effect]();

        var seen = ColorAt(scene.Draw(0.5f), 0, 0);

        // The limit for red rules out white, which has as much green as pure green has.
        Assert.True(seen.g > 0.5f && seen.r < seen.g * 0.6f, $"Saw {seen}.");
    }

    [Theory]
    [InlineData(2, 0)]
    [InlineData(10, 1)]
    public void Particles_fade_out_close_to_the_camera(float distance, float expected)
    {
        using var scene = new DrawnScene();
        var camera = LookDown();
        camera.Orthographic = false;
        // With a fade distance of 5, a particle 2 units away must be invisible, and one 10 units
        // away fully visible.
        camera.Transform.Position = Vector3.Up * distance;
        effects["particles"]();
        SceneManager.Find<ParticleSystem>()!.FadeDistance = 5;
        Assert.Equal(expected, ColorAt(scene.Draw(0.5f), 0, 0).g, 0.1f);
    }

    [Fact]
    public void A_trail_lies_flat_on_its_ground_even_if_its_object_is_scaled_to_nothing()
    {
        using var scene = new DrawnScene();
        // The camera looks at the origin from the front, at an angle of 45 degrees. The ground's
        // top lies at height 0.
        LookDown().Transform.SetPositionAndRotation(new Vector3(0, 10, -10), Quaternion.Euler(45, 0, 0));
        var ground = Show(MeshShapes.Cube, Plain(0xFF0000), new Vector3(0, -2, 0), size: 4);
        effects["a trail"]();
        var trail = SceneManager.Find<TrailRenderer>()!;
        // The width and the direction of the trail must not depend on the scale of its object.
        trail.Transform.LocalScale = Vector3.Zero;
        trail.Ground = ground.Transform;
        trail.Lift = 0.01f;

        var picture = scene.Draw(0.5f);

        // The trail is one unit wide, but looks narrower from this angle.
        var foreshortening = MathF.Sqrt(0.5f);
        uint[] expected = [0xFF0000, 0x00FF00, 0x00FF00, 0xFF0000];
        float[] across = [-0.7f, -0.35f, 0.35f, 0.7f];
        // The trail's edges are 0.5 from its middle and appear at 0.5 * 0.71 = 0.35. The inner
        // points appear at 0.25, on the trail, and the outer ones at 0.49, on the red ground.
        foreach (var (z, color) in across.Zip(expected)) AssertNear(color, ColorAt(picture, 0, z * foreshortening));
    }

    [Fact]
    public void A_text_too_large_for_its_rectangle_is_not_cut_off()
    {
        LoggedErrors.Allow("Font [");
        var look = new TextPicture.Look("BIG", new Vector2(6, 1.5f), FontSize: 24, AutoSize: false, Color.White, Color.Black,
            OutlineWidth: 0.25f, ShadowEnabled: false, Color.Black, Vector2.Zero);
        var picture = TextPicture.Draw(look);
        var (columns, lastRow) = (Enumerable.Range(0, picture.Width), picture.Height - 1);

        // Only the black outline may reach the edges, not the white letters.
        Assert.DoesNotContain(columns, x => picture.GetPixel(x, 0).r > 0 || picture.GetPixel(x, lastRow).r > 0);
    }

    [Fact]
    public void The_shadow_of_a_text_that_is_made_smaller_is_not_cut_off()
    {
        LoggedErrors.Allow("Font [");
        var look = new TextPicture.Look("MMMMMMMMMM", new Vector2(6, 1.5f), FontSize: 12, AutoSize: false, Color.White, Color.Black,
            OutlineWidth: 0, ShadowEnabled: true, Color.Black, ShadowOffset: new Vector2(1, -1));
        var picture = TextPicture.Draw(look);
        // The shadow falls to the right, so a cut would show as an opaque pixel in the last
        // column.
        Assert.DoesNotContain(Enumerable.Range(0, picture.Height), y => picture.GetPixel(picture.Width - 1, y).a > 0.5f);
    }

    private sealed class RightwardMovement : Component
    {
        /// <summary>
        /// The step is made per frame, whatever time the frame takes.
        /// </summary>
        protected override void Update() => Transform.Position += new Vector3(0.2f, 0, 0);

        protected override void Awake() => Transform.Position = new Vector3(-2, 0, 0);
    }
}
