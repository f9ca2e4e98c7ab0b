using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>Fits objects into a camera's view, renders to textures, and converts between viewport and world.</summary>
public static class CameraExtensions
{
    private const float Radians = MathF.PI / 180;

    /// <summary>Renders the camera to its target texture and returns a copy of it. The caller owns the copy.</summary>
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

    /// <summary>Distance from which a sphere fills the narrower side of a perspective camera's view.</summary>
    public static float GetFillCameraViewDistance(this Camera camera, float targetRadius)
    {
        var vertical = camera.FieldOfView * Radians;
        var horizontal = 2 * MathF.Atan(MathF.Tan(vertical / 2) * camera.Aspect);
        return targetRadius / MathF.Sin(MathF.Min(vertical, horizontal) / 2);
    }

    /// <summary>Projects a viewport point (0 to 1) onto the plane y = 0. Returns null if the ray doesn't hit the plane.</summary>
    public static Vector3? ViewportPointToGround(this Camera camera, Vector2 viewport) =>
        new Plane(Vector3.Up, 0).Intersect(camera.ViewportPointToRay(viewport));

    /// <summary>Bounding rectangle of the box in viewport coordinates (0 to 1), not in pixels.</summary>
    public static Rect WorldToScreenBounds(this Camera camera, Bounds bounds) =>
        bounds.GetVertices().Select(corner => camera.WorldToViewportPoint(corner).FromXY()).ToRect();

    /// <summary>Zooms an orthographic camera with a square view until the box fits, and centres the view on the box.</summary>
    public static void ZoomOrtho(this Camera camera, Bounds bounds)
    {
        // Measure the box at size 1. If it covers half of that view, it fills a view of size 0.5.
        camera.OrthographicSize = 1;
        var covered = camera.WorldToScreenBounds(bounds);
        camera.OrthographicSize = covered.Size.Max();

        // At size 1, the view is 2 world units wide and high. Converts the distance from its centre (0.5, 0.5) to world units.
        var offset = covered.Center * 2 - Vector2.One;
        camera.Transform.LocalPosition += camera.Transform.Up * offset.y + camera.Transform.Right * offset.x;
    }

    /// <summary>Casts a ray through a pixel. Returns the component of type T on the first object that is hit, or null.</summary>
    public static T? RaycastScreen<T>(
        this Camera camera, Vector3 screenPosition, float maxDistance = float.MaxValue, uint layerMask = Layers.Raycast,
        bool queryTriggerInteraction = false) where T : class
    {
        var ray = camera.ScreenPointToRay(screenPosition);
        var found = Casts.Ray(ray.origin, ray.direction, out var hit, maxDistance, layerMask, queryTriggerInteraction);
        return found ? hit.Collider.GetComponent<T>() : null;
    }
}
