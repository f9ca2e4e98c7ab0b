using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>Places cameras so that an object fills the view, renders to textures and finds what lies at a point of the view.</summary>
public static class CameraExtensions
{
    private const float Radians = MathF.PI / 180;

    /// <summary>Draws the camera into its target texture and copies that into a new one, which belongs to the caller.</summary>
    public static Texture2D RenderToTexture(this Camera camera, TextureFormat textureFormat = TextureFormat.RGBA32, bool mipChain = false)
    {
        var target = camera.TargetTexture ?? throw new ArgumentException("The camera has no target texture.", nameof(camera));
        camera.Render();
        return target.Read(textureFormat, mipChain);
    }

    /// <summary>Moves the camera, without rotating it, so that the sphere fills its view.</summary>
    public static void FillCameraView(this Camera camera, Vector3 targetPosition, float targetRadius)
    {
        var distance = camera.Orthographic ? camera.NearClip + targetRadius : camera.GetFillCameraViewDistance(targetRadius);
        camera.Transform.Position = targetPosition - camera.Transform.Forward * distance;
        if (camera.Orthographic) camera.OrthographicSize = targetRadius / MathF.Min(camera.Aspect, 1);
    }

    /// <summary>Moves the camera so that all meshes of the object are in view, including those of inactive parts.</summary>
    public static void FillCameraView(this Camera camera, SceneObject gameObject)
    {
        var corners = gameObject.GetWorldVertexPositions();
        var middle = corners.Average();
        camera.FillCameraView(middle, corners.Max(corner => corner.Distance(middle)));
    }

    /// <summary>The distance at which a sphere just fits into the narrower side of a perspective camera's view.</summary>
    public static float GetFillCameraViewDistance(this Camera camera, float targetRadius)
    {
        var vertical = camera.FieldOfView * Radians;
        var horizontal = 2 * MathF.Atan(MathF.Tan(vertical / 2) * camera.Aspect);
        return targetRadius / MathF.Sin(MathF.Min(vertical, horizontal) / 2);
    }

    /// <summary>The point at height 0 behind a point of the view (0 to 1), or null if the camera looks past the ground there.</summary>
    public static Vector3? ViewportPointToGround(this Camera camera, Vector2 viewport) =>
        new Plane(Vector3.Up, 0).Intersect(camera.ViewportPointToRay(viewport));

    /// <summary>The rectangle that the box covers in the view, in coordinates from 0 to 1.</summary>
    public static Rect WorldToScreenBounds(this Camera camera, Bounds bounds) =>
        bounds.GetVertices().Select(corner => camera.WorldToViewportPoint(corner).FromXY()).ToRect();

    /// <summary>Zooms an orthographic camera until the box fits, and centres the view on the box.</summary>
    public static void ZoomOrtho(this Camera camera, Bounds bounds)
    {
        // A square view of size 1 is 2 units wide and high. If the box covers half of such a view, it fills a view of size 0.5.
        camera.OrthographicSize = 1;
        var covered = camera.WorldToScreenBounds(bounds);
        camera.OrthographicSize = covered.Size.Max();

        var fromMiddle = covered.Center * 2 - Vector2.One;
        camera.Transform.LocalPosition += camera.Transform.Up * fromMiddle.y + camera.Transform.Right * fromMiddle.x;
    }

    /// <summary>Finds the first collider under a pixel and returns the component of type T on its object, or null.</summary>
    public static T? RaycastScreen<T>(
        this Camera camera, Vector3 screenPosition, float maxDistance = float.MaxValue, uint layerMask = Layers.Raycast,
        bool queryTriggerInteraction = false) where T : class
    {
        var ray = camera.ScreenPointToRay(screenPosition);
        var found = Casts.Ray(ray.origin, ray.direction, out var hit, maxDistance, layerMask, queryTriggerInteraction);
        return found ? hit.Collider.GetComponent<T>() : null;
    }
}
