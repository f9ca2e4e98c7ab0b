using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Vector3 = System.Numerics.Vector3;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>The view of one camera in the current frame: its frustum, its lighting and the values for the shaders.</summary>
internal sealed class CameraView
{
    /// <summary>A threshold that no brightness reaches, so that emissive surfaces don't glow.</summary>
    private const float NeverGlows = 1e9f;

    /// <summary>The sheet height for views without a sheet. It is so low that no surface fades into it.</summary>
    private const float NoSheet = -1e9f;

    private ViewBlock block;

    public ref ViewBlock Block => ref block;
    public Camera Camera { get; private set; } = null!;
    public Frustum Frustum { get; private set; }
    public Vector3 Eye { get; private set; }
    public Vector3 Forward { get; private set; }
    public uint Mask { get; private set; }
    public Overdraw Overdraw { get; } = new();

    /// <summary>The colour of the ground, which marbles reflect on their underside.</summary>
    public Vector3 FloorColor { get; set; }

    /// <summary>The rectangle of the window or texture into which the camera draws, in pixels.</summary>
    public (int Left, int Bottom, int Width, int Height) Pixels { get; private set; }

    /// <summary>Whether the background is the printed sheet instead of a plain colour.</summary>
    public bool ShowsBackgroundSheet { get; private set; }

    /// <summary>Updates the view with the camera's current pose and settings.</summary>
    public void Use(Camera camera, int targetWidth, int targetHeight, bool intoTexture, bool hasPaper)
    {
        Camera = camera;
        Mask = camera.CullingMask;
        var rect = camera.Viewport;
        var left = (int)MathF.Round(rect.x * targetWidth);
        var bottom = (int)MathF.Round(rect.y * targetHeight);
        Pixels = (left, bottom,
            Math.Max(1, (int)MathF.Round(rect.XMax * targetWidth) - left),
            Math.Max(1, (int)MathF.Round(rect.YMax * targetHeight) - bottom));

        Eye = camera.Transform.Position;
        Forward = camera.Transform.Forward;
        var viewProjection = camera.View * camera.Projection;
        Frustum = new Frustum(viewProjection);
        var seesDefaultLayer = (Mask & 1u << BuiltInLayers.Default) != 0;
        ShowsBackgroundSheet = hasPaper && camera.ShowsBackgroundSheet && !camera.Orthographic && camera.BackgroundColor.a >= 1
            && seesDefaultLayer;

        block.ViewProjection = viewProjection;
        block.Eye = new Vector4(Eye, PixelSize(camera));
        block.Axis = new Vector4(Forward, camera.Orthographic ? 1 : 0);
        block.Viewport = new Vector4(Pixels.Left, Pixels.Bottom, 1f / Pixels.Width, 1f / Pixels.Height);
        var glowThreshold = camera.GetComponent<Bloom>() is { Running: true } bloom ? bloom.Threshold : NeverGlows;
        var time = camera.FreezesAnimations ? 0 : (float)Clock.Time;

        // In a texture, alpha is opacity. In the window's picture it is glow, so surfaces write 0 there unless they glow.
        var (alpha, glowFactor) = intoTexture ? (1, 0) : (0, 1);
        block.Output = new Vector4(alpha, glowFactor, time, glowThreshold);
        SetAtmosphere(camera);
        Overdraw.Begin(Frustum);
    }

    /// <summary>Returns the size of a pixel in units, at distance 1 or, with an orthographic camera, at any distance.</summary>
    private float PixelSize(Camera camera) => camera.Orthographic
        ? 2 * camera.OrthographicSize / Pixels.Height
        : 2 * MathF.Tan(HalfInRadians(camera.FieldOfView)) / Pixels.Height;

    /// <summary>Returns half of an angle in radians. The angle is given in degrees.</summary>
    public static float HalfInRadians(float degrees) => degrees * MathF.PI / 360;

    /// <summary>Sets the shader values for ambient light, background, fog and sun.</summary>
    private void SetAtmosphere(Camera camera)
    {
        // The ambient light has one colour from above and one from below. The shader gets their mean, and the difference of each from it.
        // All factors were chosen by eye.
        var fromAbove = ToLinear(Atmosphere.AmbientLight);
        var fogColor = ToLinear(Atmosphere.FogColor);
        var fromBelow = fogColor * 0.42f + fromAbove * 0.20f;
        block.AmbientMean = new Vector4((fromAbove + fromBelow) * 0.5f, 0);
        block.AmbientUp = new Vector4((fromAbove - fromBelow) * 0.5f, 0);
        block.AmbientSide = new Vector4(fogColor * 0.10f, 0);

        // Squaring the ambient colour makes corners darker and more saturated.
        block.Corner = new Vector4(Vector3.Min(fromAbove * fromAbove * 0.55f + fogColor * 0.08f, Vector3.One), 0);

        // The printed sheet gets brighter towards the top left (W = 1). Fog without a custom colour fades into the background.
        block.Background = ShowsBackgroundSheet ? new Vector4(ToLinear(camera.BackgroundColor), 1) : new Vector4(fogColor, 0);
        block.FogColor = Atmosphere.CustomFogColor is null ? block.Background : new Vector4(fogColor, block.Background.W);

        var fogLength = Math.Max(Atmosphere.FogEnd - Atmosphere.FogStart, 0.01f);
        block.Fog = Atmosphere.Fog ? new Vector4(Atmosphere.FogStart, 1 / fogLength, 0, 0) : Vector4.Zero;
        block.SheetHeight = NoSheet;
        SetSun(fromAbove);
    }

    /// <summary>
    /// Sets the shader values for the sun, which is the first directional light. On upward faces, white sunlight of intensity 1 and the
    /// ambient light add up to 1, so that these faces show exactly the colour of their material.
    /// </summary>
    private void SetSun(Vector3 ambient)
    {
        block.Sun = new Vector4(0, 1, 0, 1);
        block.SunColor = default;
        block.Half = new Vector4(0, 1, 0, 0);
        Sunlight = default;
        Sun = SceneLights.Sun(Mask);
        if (Sun is not { } sun) return;

        // The shader multiplies the sunlight by the fourth number, so that upward faces are fully lit unless the sun is below MinSunHeight.
        var towards = -(Vector3)sun.Transform.Forward;
        block.Sun = new Vector4(towards, 1 / MathF.Max(towards.Y, SceneLights.MinSunHeight));
        Sunlight = ToLinear(sun.Color) * sun.Intensity;
        block.SunColor = new Vector4((Vector3.One - Vector3.Min(ambient, Vector3.One)) * Sunlight, 0);

        // The half vector between the directions to the sun and to the camera. If the camera looks straight into the sun, their sum is
        // zero, and the tiny offset keeps it from becoming NaN.
        block.Half = new Vector4(Vector3.Normalize(towards - Forward + new Vector3(0, 1e-5f, 0)), 0);
    }

    public Light? Sun { get; private set; }

    /// <summary>The colour of the sun, multiplied by its intensity: 1 for an ordinary sun, 0 if there is none.</summary>
    public Vector3 Sunlight { get; private set; }

    /// <summary>Converts a colour to linear light, for which squaring it is close enough.</summary>
    public static Vector3 ToLinear(Color color) => new(color.r * color.r, color.g * color.g, color.b * color.b);
}
