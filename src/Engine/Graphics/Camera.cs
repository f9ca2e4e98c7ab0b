using System.Numerics;
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Vector3 = Rollendra.Engine.Maths.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws the world as seen from its object along +z, into a part of the window or into a texture.</summary>
public sealed class Camera : Component
{
    /// <summary>The tag of the camera that is used where no other is given.</summary>
    public const string MainTag = "MainCamera";

    public bool Orthographic;

    /// <summary>The vertical opening angle in degrees.</summary>
    public float FieldOfView = 60;

    /// <summary>Half the height of what an orthographic camera shows.</summary>
    public float OrthographicSize = 5;
    public float NearClip = 0.3f;
    public float FarClip = 1000;

    /// <summary>The part of the window or texture that it fills, from (0, 0) at the lower left to (1, 1).</summary>
    public Rect Viewport = new(0, 0, 1, 1);

    /// <summary>Cameras of a lower depth draw first.</summary>
    public float Depth;
    public uint CullingMask = BuiltInLayers.All;
    public Color BackgroundColor = Color.Rgb(0x5198D2);
    public RenderTexture? TargetTexture;

    /// <summary>Whether to show the level's printed sheet, if it has one, behind everything instead of the background colour.</summary>
    public bool ShowsPaper = true;

    /// <summary>Whether to draw the sun's shadow map. Small pictures do without, since the map would cost far more than they do.</summary>
    public bool SunShadows = true;

    /// <summary>Draws everything, also what lies outside its view.</summary>
    public bool NeverCull;

    /// <summary>For a small picture that is redrawn in every frame: uses the lowest quality and doesn't smooth the edges.</summary>
    public bool LowestQuality;

    /// <summary>Shows animated surfaces as they are at time 0, so that stored pictures always look the same.</summary>
    public bool FreezesAnimations;

    /// <summary>The first active camera whose object has the tag <see cref="MainTag"/>.</summary>
    public static Camera? Main => SceneManager.FindAllByTag(MainTag)
        .Select(item => item.GetComponent<Camera>())
        .FirstOrDefault(camera => camera is { Running: true });

    public int PixelWidth => Math.Max(1, (int)MathF.Round(Viewport.width * (TargetTexture is { } target ? target.Width : Screen.Width)));
    public int PixelHeight =>
        Math.Max(1, (int)MathF.Round(Viewport.height * (TargetTexture is { } target ? target.Height : Screen.Height)));
    public float Aspect => PixelWidth / (float)PixelHeight;

    /// <summary>Half of <see cref="FieldOfView"/>, in radians.</summary>
    private float HalfFieldOfView => FieldOfView * MathF.PI / 360;

    /// <summary>From the world into the camera's space, in which z still points forward.</summary>
    public Matrix4x4 View
    {
        get
        {
            var pose = Matrix4x4.CreateFromQuaternion(Transform.Rotation) * Matrix4x4.CreateTranslation(Transform.Position);
            return Matrix4x4.Invert(pose, out var view) ? view : Matrix4x4.Identity;
        }
    }

    /// <summary>Left-handed, depth from -1 to 1 as OpenGL wants it.</summary>
    public Matrix4x4 Projection
    {
        get
        {
            var (near, far) = (NearClip, FarClip);
            if (Orthographic)
            {
                var halfHeight = OrthographicSize;
                return new Matrix4x4(
                    1 / (halfHeight * Aspect), 0, 0, 0,
                    0, 1 / halfHeight, 0, 0,
                    0, 0, 2 / (far - near), 0,
                    0, 0, -(far + near) / (far - near), 1);
            }

            var scale = 1 / MathF.Tan(HalfFieldOfView);
            return new Matrix4x4(
                scale / Aspect, 0, 0, 0,
                0, scale, 0, 0,
                0, 0, (far + near) / (far - near), 1,
                0, 0, -2 * far * near / (far - near), 0);
        }
    }

    /// <summary>x and y go from 0 to 1 across the view. z is the distance along the camera's axis, negative behind the camera.</summary>
    public Vector3 WorldToViewportPoint(Vector3 point)
    {
        var inView = System.Numerics.Vector3.Transform(point, View);
        var clip = System.Numerics.Vector4.Transform(new System.Numerics.Vector4(inView, 1), Projection);

        // Exactly beside the camera, w is 0. A tiny number in its place puts the point far outside the view.
        var w = clip.W == 0 ? 1e-6f : clip.W;
        return new Vector3(clip.X / w / 2 + 0.5f, clip.Y / w / 2 + 0.5f, inView.Z);
    }

    /// <summary>A ray through a point of the view, whose x and y go from 0 to 1 across the view. Its z isn't used.</summary>
    public Ray ViewportPointToRay(Vector3 point)
    {
        // From -1 to 1 across the view.
        var (x, y) = (point.x * 2 - 1, point.y * 2 - 1);
        var rotation = Transform.Rotation;
        if (Orthographic)
        {
            var offset = new Vector3(x * OrthographicSize * Aspect, y * OrthographicSize, NearClip);
            return new Ray(Transform.Position + rotation * offset, Transform.Forward);
        }

        // At distance 1, the view reaches this far above its middle.
        var halfHeight = MathF.Tan(HalfFieldOfView);
        var direction = rotation * new Vector3(x * halfHeight * Aspect, y * halfHeight, 1);
        return new Ray(Transform.Position + direction * NearClip, direction);
    }

    /// <summary>A ray through a pixel of the window or the target texture, counted from the lower left corner.</summary>
    public Ray ScreenPointToRay(Vector3 point)
    {
        var (width, height) = TargetTexture is { } target ? (target.Width, target.Height) : (Screen.Width, Screen.Height);
        return ViewportPointToRay(new Vector3(
            (point.x / width - Viewport.x) / Viewport.width,
            (point.y / height - Viewport.y) / Viewport.height));
    }

    protected override void OnEnable() => VisibleWorld.Cameras.Add(this);

    protected override void OnDisable() => VisibleWorld.Cameras.Remove(this);

    /// <summary>Draws once, immediately, even if the camera is disabled.</summary>
    public void Render() => RenderNow?.Invoke(this);

    /// <summary>Set by the renderer; without a window nothing is drawn.</summary>
    internal static Action<Camera>? RenderNow { get; set; }
}
