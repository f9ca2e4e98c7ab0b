using System.Numerics;
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Vector3 = Rollendra.Engine.Maths.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws the world into a part of the window or into a texture. It looks along its object's +z axis.</summary>
public sealed class Camera : Component
{
    /// <summary>The tag of the object with the scene's main camera; see <see cref="Main"/>.</summary>
    public const string MainTag = "MainCamera";

    public bool Orthographic;

    /// <summary>The vertical opening angle in degrees.</summary>
    public float FieldOfView = 60;

    /// <summary>Half the height of an orthographic camera's view, in units.</summary>
    public float OrthographicSize = 5;
    public float NearClip = 0.3f;
    public float FarClip = 1000;

    /// <summary>The part of the window or texture that the camera fills, from (0, 0) at the lower left to (1, 1).</summary>
    public Rect Viewport = new(0, 0, 1, 1);

    /// <summary>Cameras of a lower depth draw first.</summary>
    public float Depth;
    public uint CullingMask = BuiltInLayers.All;
    public Color BackgroundColor = Color.Rgb(0x5198D2);
    public RenderTexture? TargetTexture;

    /// <summary>Whether the level's printed sheet, if it has one, replaces the background colour.</summary>
    public bool ShowsBackgroundSheet = true;

    /// <summary>Whether to draw the sun's shadow map. For thumbnails, the map would cost far more than the picture itself.</summary>
    public bool SunShadows = true;

    public bool NeverCull;

    /// <summary>Draws at the lowest quality and without smooth edges. For small pictures that are redrawn in every frame.</summary>
    public bool LowestQuality;

    /// <summary>Draws animated surfaces as they are at time 0, so that stored pictures always look the same.</summary>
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

    /// <summary>Transforms from world space to camera space, in which +z points forward.</summary>
    public Matrix4x4 View
    {
        get
        {
            var pose = Matrix4x4.CreateFromQuaternion(Transform.Rotation) * Matrix4x4.CreateTranslation(Transform.Position);
            return Matrix4x4.Invert(pose, out var view) ? view : Matrix4x4.Identity;
        }
    }

    /// <summary>Transforms from camera space to clip space. Depth goes from -1 to 1, as in OpenGL.</summary>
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

    /// <summary>Returns x and y from 0 to 1 across the view, and in z the distance along the camera's axis (negative behind it).</summary>
    public Vector3 WorldToViewportPoint(Vector3 point)
    {
        var inView = System.Numerics.Vector3.Transform(point, View);
        var clip = System.Numerics.Vector4.Transform(new System.Numerics.Vector4(inView, 1), Projection);

        // w is 0 for points exactly beside the camera. A tiny number instead avoids the division by 0, and puts them far outside the view.
        var w = clip.W == 0 ? 1e-6f : clip.W;
        return new Vector3(clip.X / w / 2 + 0.5f, clip.Y / w / 2 + 0.5f, inView.Z);
    }

    /// <summary>Returns the ray through a point of the view. x and y go from 0 to 1 across the view; z is ignored.</summary>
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

    /// <summary>Returns the ray through a pixel of the window or target texture. Pixels are counted from the lower left corner.</summary>
    public Ray ScreenPointToRay(Vector3 point)
    {
        var (width, height) = TargetTexture is { } target ? (target.Width, target.Height) : (Screen.Width, Screen.Height);
        return ViewportPointToRay(new Vector3(
            (point.x / width - Viewport.x) / Viewport.width,
            (point.y / height - Viewport.y) / Viewport.height));
    }

    protected override void OnEnable() => VisibleWorld.Cameras.Add(this);

    protected override void OnDisable() => VisibleWorld.Cameras.Remove(this);

    /// <summary>Draws a picture immediately, even if the camera is disabled.</summary>
    public void Render() => RenderNow?.Invoke(this);

    /// <summary>Set by <see cref="WorldPainter"/>. Null without a window, so that nothing is drawn.</summary>
    internal static Action<Camera>? RenderNow { get; set; }
}
