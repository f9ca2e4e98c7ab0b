using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Editing;

/// <summary>
/// Converts between world space and pixels, which count from the window's lower left corner. Only valid until the camera changes.
/// </summary>
internal readonly struct ScreenView
{
    private const float ReferenceHeight = 1080;
    private const float MinUnit = 0.66f;

    private readonly Camera camera;
    private readonly Vector3 eye;
    private readonly Quaternion toView;
    private readonly Vector2 middle;

    /// <summary>Pixels per world unit: at depth 1, or at any depth without perspective.</summary>
    private readonly float zoom;

    public ScreenView(Camera camera, Vector3 pivot)
    {
        Pivot = pivot;
        this.camera = camera;
        eye = camera.Transform.Position;
        toView = camera.Transform.Rotation.Inverse;
        middle = camera.Viewport.Center * new Vector2(Screen.Width, Screen.Height);
        var halfHeight = camera.Orthographic ? camera.OrthographicSize : MathF.Tan(float.DegreesToRadians(camera.FieldOfView / 2));
        zoom = camera.Viewport.height * Screen.Height / 2 / halfHeight;
    }

    /// <summary>Pixels per handle unit. The sizes of handles are given in this unit, so that they grow with the window.</summary>
    public static float Unit => MathF.Max(Screen.Height / ReferenceHeight, MinUnit);

    /// <summary>What the camera looks at.</summary>
    public Vector3 Pivot { get; }

    /// <summary>The height of the view in world units, measured at the pivot.</summary>
    public float Span => camera.PixelHeight * UnitsPerPixel(Pivot);

    public Vector3 Forward => camera.Transform.Forward;

    public float Depth(Vector3 point) => (toView * (point - eye)).z;

    public bool IsAhead(Vector3 point) => Depth(point) > camera.NearClip;

    /// <summary>The direction in which the point is seen.</summary>
    public Vector3 SightOf(Vector3 point) => camera.Orthographic ? Forward : (point - eye).Normalized;

    public float UnitsPerPixel(Vector3 point) => UnitsPerPixel(Depth(point));

    public float UnitsPerPixel(float depth) => (camera.Orthographic ? 1 : MathF.Max(depth, camera.NearClip)) / zoom;

    public Vector2 Project(Vector3 point)
    {
        var viewPoint = toView * (point - eye);
        return middle + (Vector2)viewPoint / UnitsPerPixel(viewPoint.z);
    }

    /// <summary>Projects the part of a line that lies in front of the camera; returns false if there is none.</summary>
    public bool Project(Vector3 from, Vector3 to, out Vector2 start, out Vector2 end)
    {
        // Both depths are measured from the plane at which the camera begins to see. An end behind this plane is replaced by the point
        // where the line crosses it.
        var fromDepth = Depth(from) - camera.NearClip;
        var toDepth = Depth(to) - camera.NearClip;
        var crossing = Vector3.Lerp(from, to, fromDepth / (fromDepth - toDepth));
        start = Project(fromDepth < 0 ? crossing : from);
        end = Project(toDepth < 0 ? crossing : to);
        return fromDepth > 0 || toDepth > 0;
    }

    public Ray RayThrough(Vector2 pixel) => camera.ScreenPointToRay(pixel);

    /// <summary>Returns the point of a plane that is seen at the pixel. Null if it would be behind the camera or too far away.</summary>
    public Vector3? OnPlane(Vector2 pixel, Vector3 point, Vector3 normal)
    {
        var ray = RayThrough(pixel);
        if (!new Plane(normal, point).Raycast(ray, out var distance)) return null;
        return distance < camera.FarClip - camera.NearClip ? ray.GetPoint(distance) : null;
    }

    /// <summary>
    /// The distance along a line to the point that appears nearest to the pixel. Null beyond the line's vanishing point, or if the line is
    /// seen end-on.
    /// </summary>
    public float? AlongLine(Vector2 pixel, Vector3 origin, Vector3 direction)
    {
        var viewOrigin = toView * (origin - eye);
        var viewDirection = toView * direction;

        // With perspective, a line that leads away from the camera also runs towards the middle of the screen.
        var screenDirection = (Vector2)viewDirection;
        if (!camera.Orthographic) screenDirection -= (Vector2)viewOrigin * (viewDirection.z / viewOrigin.z);

        // If the line begins at the camera, the length is NaN. Comparing NaN gives false, so the negation treats this case as end-on too.
        var isEndOn = !(screenDirection.Length > 1e-3f);
        if (isEndOn) return null;

        var pixels = Vector2.Dot(pixel - Project(origin), screenDirection.Normalized);
        if (camera.Orthographic) return pixels / zoom / screenDirection.Length;

        // Solves this equation for the distance along the line:
        // pixels = zoom * distance * screenDirection.Length / (viewOrigin.z + distance * viewDirection.z)
        var divisor = zoom * screenDirection.Length - pixels * viewDirection.z;
        var distance = pixels * viewOrigin.z / divisor;
        return divisor > 0 && MathF.Abs(distance) < camera.FarClip ? distance : null;
    }

    public static float DistanceToLine(Vector2 pixel, Vector2 from, Vector2 to)
    {
        var line = to - from;
        var fraction = line.LengthSquared > 0 ? Vector2.Dot(pixel - from, line) / line.LengthSquared : 0;
        return Vector2.Distance(pixel, Vector2.Lerp(from, to, fraction));
    }
}
