using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Vector3 = System.Numerics.Vector3;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>What one camera sees at this moment, and the light in which it sees it.</summary>
internal sealed class CameraView
{
    /// <summary>A brightness that nothing reaches, so that nothing glows.</summary>
    private const float NeverGlows = 1e9f;

    /// <summary>A height that nothing reaches down to, so that nothing vanishes there.</summary>
    private const float NoSheet = -1e9f;

    private ViewBlock block;

    public ref ViewBlock Block => ref block;
    public Camera Camera { get; private set; } = null!;
    public Frustum Frustum { get; private set; }
    public Vector3 Eye { get; private set; }
    public Vector3 Forward { get; private set; }
    public uint Mask { get; private set; }
    public Overdraw Overdraw { get; } = new();

    /// <summary>The ground colour that marbles mirror on their underside.</summary>
    public Vector3 FloorColor { get; set; }

    /// <summary>The part of the target in pixels.</summary>
    public (int Left, int Bottom, int Width, int Height) Pixels { get; private set; }

    /// <summary>The printed sheet lies behind everything, in place of the plain background.</summary>
    public bool ShowsPaper { get; private set; }

    /// <summary>Takes everything from a camera as it is now.</summary>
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
        ShowsPaper = hasPaper && camera.ShowsPaper && !camera.Orthographic && camera.BackgroundColor.a >= 1 && seesDefaultLayer;

        block.ViewProjection = viewProjection;
        block.Eye = new Vector4(Eye, PixelSize(camera));
        block.Axis = new Vector4(Forward, camera.Orthographic ? 1 : 0);
        block.Viewport = new Vector4(Pixels.Left, Pixels.Bottom, 1f / Pixels.Width, 1f / Pixels.Height);
        var glowsFrom = camera.GetComponent<Bloom>() is { Running: true } bloom ? bloom.Threshold : NeverGlows;
        var time = camera.FreezesAnimations ? 0 : (float)Clock.Time;
        var (opacity, glow) = intoTexture ? (1, 0) : (0, 1);
        block.Output = new Vector4(opacity, glow, time, glowsFrom);
        SetAtmosphere(camera);
        Overdraw.Begin(Frustum);
    }

    /// <summary>The size of a pixel in the world at distance 1, or at any distance if the camera is orthographic.</summary>
    private float PixelSize(Camera camera) => camera.Orthographic
        ? 2 * camera.OrthographicSize / Pixels.Height
        : 2 * MathF.Tan(HalfInRadians(camera.FieldOfView)) / Pixels.Height;

    /// <summary>Half of an angle that is given in degrees.</summary>
    public static float HalfInRadians(float degrees) => degrees * MathF.PI / 360;

    /// <summary>Tells the shaders the colours of the indirect light, of the background and of the fog.</summary>
    private void SetAtmosphere(Camera camera)
    {
        // The colours of the light from above and from below follow from the level's own colours, in fractions that were chosen by eye. The
        // shader gets the mean of the two lights, and how far both are from it.
        var fromAbove = Squared(Atmosphere.AmbientLight);
        var fog = Squared(Atmosphere.FogColor);
        var fromBelow = fog * 0.42f + fromAbove * 0.20f;
        block.AmbientMean = new Vector4((fromAbove + fromBelow) * 0.5f, 0);
        block.AmbientUp = new Vector4((fromAbove - fromBelow) * 0.5f, 0);
        block.AmbientSide = new Vector4(fog * 0.10f, 0);
        block.Corner = new Vector4(Vector3.Min(fromAbove * fromAbove * 0.55f + fog * 0.08f, Vector3.One), 0);
        block.Backdrop = ShowsPaper ? new Vector4(Squared(camera.BackgroundColor), 1) : new Vector4(fog, 0);
        block.Haze = Atmosphere.Haze is null ? block.Backdrop : new Vector4(fog, block.Backdrop.W);

        var fogLength = Math.Max(Atmosphere.FogEnd - Atmosphere.FogStart, 0.01f);
        block.Fog = Atmosphere.Fog ? new Vector4(Atmosphere.FogStart, 1 / fogLength, 0, NoSheet) : new Vector4(0, 0, 0, NoSheet);
        SetSun(fromAbove);
    }

    /// <summary>The sun is the first directional light. With the ambient light it adds up to a top face's exact colour.</summary>
    private void SetSun(Vector3 ambient)
    {
        block.Sun = new Vector4(0, 1, 0, 1);
        block.SunColor = default;
        block.Half = new Vector4(0, 1, 0, 0);
        Sun = SceneLights.Sun(Mask);
        if (Sun is not { } sun) return;

        var towards = -(Vector3)sun.Transform.Forward;
        block.Sun = new Vector4(towards, 1 / MathF.Max(towards.Y, SceneLights.MinSunHeight));
        block.SunColor = new Vector4((Vector3.One - Vector3.Min(ambient, Vector3.One)) * Squared(sun.Color) * sun.Intensity, 0);

        // The direction halfway between sun and eye. It leans up a tiny bit, because a camera that looks into the sun would have none.
        block.Half = new Vector4(Vector3.Normalize(towards - Forward + new Vector3(0, 1e-5f, 0)), 0);
    }

    public Light? Sun { get; private set; }

    public static Vector3 Squared(Color color) => new(color.r * color.r, color.g * color.g, color.b * color.b);
}
