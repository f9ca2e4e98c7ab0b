using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Vector3 = System.Numerics.Vector3;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>What one camera sees at this moment, and the light in which it sees it.</summary>
internal sealed class CameraView
{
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

    public void Look(Camera camera, int targetWidth, int targetHeight, bool intoTexture, bool hasPaper)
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
        ShowsPaper = hasPaper && camera.Paper && !camera.Orthographic && camera.BackgroundColor.a >= 1
            && (Mask & 1u << BuiltInLayers.Default) != 0;

        block.ViewProjection = viewProjection;
        block.Eye = new Vector4(Eye, PixelSize(camera));
        block.Axis = new Vector4(Forward, camera.Orthographic ? 1 : 0);
        block.Viewport = new Vector4(Pixels.Left, Pixels.Bottom, 1f / Pixels.Width, 1f / Pixels.Height);
        var glowsFrom = camera.GetComponent<Bloom>() is { Running: true } bloom ? bloom.Threshold : 1e9f;
        var time = camera.Still ? 0 : (float)Clock.Time;
        block.Output = intoTexture ? new Vector4(1, 0, time, glowsFrom) : new Vector4(0, 1, time, glowsFrom);
        SetAtmosphere(camera);
        Overdraw.Begin(Frustum);
    }

    private float PixelSize(Camera camera) => camera.Orthographic
        ? 2 * camera.OrthographicSize / Pixels.Height
        : 2 * MathF.Tan(camera.FieldOfView * MathF.PI / 360) / Pixels.Height;

    private void SetAtmosphere(Camera camera)
    {
        var shade = Squared(Atmosphere.AmbientLight);
        var ground = Squared(Atmosphere.FogColor);
        var below = ground * 0.42f + shade * 0.20f;
        block.AmbientMean = new Vector4((shade + below) * 0.5f, 0);
        block.AmbientUp = new Vector4((shade - below) * 0.5f, 0);
        block.AmbientSide = new Vector4(ground * 0.10f, 0);
        block.Corner = new Vector4(Vector3.Min(shade * shade * 0.55f + ground * 0.08f, Vector3.One), 0);
        block.Backdrop = ShowsPaper ? new Vector4(Squared(camera.BackgroundColor), 1) : new Vector4(ground, 0);
        block.Haze = Atmosphere.Haze is null ? block.Backdrop : new Vector4(ground, block.Backdrop.W);

        var length = Math.Max(Atmosphere.FogEnd - Atmosphere.FogStart, 0.01f);
        block.Fog = Atmosphere.Fog ? new Vector4(Atmosphere.FogStart, 1 / length, 0, -1e9f) : new Vector4(0, 0, 0, -1e9f);
        SetSun(shade);
    }

    /// <summary>The sun is the first directional light. With the ambient light it adds up to a top face's exact colour.</summary>
    private void SetSun(Vector3 shade)
    {
        block.Sun = new Vector4(0, 1, 0, 1);
        block.SunColor = default;
        block.Half = new Vector4(0, 1, 0, 0);
        Sun = SceneLights.Sun(Mask);
        if (Sun is not { } sun) return;

        var towards = -(Vector3)sun.Transform.Forward;
        block.Sun = new Vector4(towards, 1 / MathF.Max(towards.Y, 0.25f));
        block.SunColor = new Vector4((Vector3.One - Vector3.Min(shade, Vector3.One)) * Squared(sun.Color) * sun.Intensity, 0);
        block.Half = new Vector4(Vector3.Normalize(towards - Forward + new Vector3(0, 1e-5f, 0)), 0);
    }

    public Light? Sun { get; private set; }

    public static Vector3 Squared(Color color) => new(color.r * color.r, color.g * color.g, color.b * color.b);
}
