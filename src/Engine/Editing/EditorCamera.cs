using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;

namespace Rollendra.Engine.Editing;

/// <summary>The editor's camera. It orbits a point in front of it, pans and zooms, with or without perspective.</summary>
public sealed class EditorCamera : Component
{
    private const float FieldOfView = 40;
    private const float MinDistance = 0.5f;
    private const float MaxDistance = 3000;
    private const float MinFarClip = 1000;
    private const float DegreesPerUnit = 0.25f;
    private const float ZoomPerNotch = 0.86f;

    /// <summary>Smaller objects are focused as if they had this radius, so that some of their surroundings can be seen.</summary>
    private const float MinFocusRadius = 3;
    private const float FocusMargin = 1.6f;

    /// <summary>An object that is more than this many times as high as wide counts as a pillar.</summary>
    private const float PillarShape = 3;

    /// <summary>The distance to the pivot. It sets the orthographic size too, to avoid a jump when perspective is switched.</summary>
    private float distance = 25;

    public readonly record struct Viewpoint(Vector3 Position, Quaternion Rotation, float Distance);

    public Camera Camera { get; private set; } = null!;

    /// <summary>The panel that the camera's view fills. If the panel is null or hidden, the view fills the whole window.</summary>
    public RectTransform? Area { get; set; }

    public bool Orthographic
    {
        get => Camera.Orthographic;
        set
        {
            Camera.Orthographic = value;
            FitLens();
        }
    }

    public float OrthographicSize => Camera.OrthographicSize;

    public Vector3 Pivot => Transform.Position + Transform.Forward * distance;

    public Viewpoint CurrentViewpoint
    {
        get => new(Transform.Position, Transform.Rotation, distance);
        set
        {
            Transform.Position = value.Position;
            Transform.Rotation = value.Rotation;
            distance = value.Distance;
            FitLens();
        }
    }

    internal ScreenView View => new(Camera, Pivot);

    public Ray Ray(Vector2 screenPoint) => Camera.ScreenPointToRay(screenPoint);

    /// <summary>In pixels from the window's lower left corner.</summary>
    public Vector2 ScreenPoint(Vector3 point) => View.Project(point);

    /// <summary>Rotates the camera round the pivot.</summary>
    public void TurnTo(Quaternion rotation)
    {
        var pivot = Pivot;
        Transform.Rotation = rotation;
        Transform.Position = pivot - Transform.Forward * distance;
    }

    /// <summary>Moves the camera so that the object fits into the view. The viewing direction stays the same.</summary>
    public void Focus(SceneObject item)
    {
        FitArea();
        var box = FocusBox(item);
        var radius = MathF.Max(box.extents.Length, MinFocusRadius);

        // Half of the vertical field of view or, if the view is higher than wide, of the horizontal one.
        var halfAngle = MathF.Atan(HalfAngleTangent * MathF.Min(Camera.Aspect, 1));
        distance = MathF.Min(radius * FocusMargin / MathF.Sin(halfAngle), MaxDistance);
        Transform.Position = box.center - Transform.Forward * distance;
        FitLens();
    }

    internal static EditorCamera Create(Transform parent)
    {
        var editorCamera = new SceneObject("Editor Camera", parent) { Tag = Camera.MainTag }.AddComponent<EditorCamera>();
        editorCamera.Camera = editorCamera.SceneObject.AddComponent<Camera>();
        editorCamera.Camera.FieldOfView = FieldOfView;
        editorCamera.Transform.Position = Vector3.Back * editorCamera.distance;
        editorCamera.FitLens();
        return editorCamera;
    }

    internal void Orbit(Vector2 pixels)
    {
        var degrees = pixels * (DegreesPerUnit / ScreenView.Unit);
        var angles = Transform.EulerAngles;
        var pitch = angles.x > 180 ? angles.x - 360 : angles.x;
        TurnTo(Quaternion.Euler(Math.Clamp(pitch - degrees.y, -90, 90), angles.y + degrees.x, 0));
    }

    /// <summary>The depth of the surface under the pointer. Pans and zooms use it to keep that surface under the pointer.</summary>
    internal float DepthAt(Vector2 pointer)
    {
        if (!Orthographic && Picker.Surface(View, pointer) is { } point) return View.Depth(point);
        return distance;
    }

    internal void Pan(Vector2 pixels, float depth) => Transform.Position -= Transform.Rotation * (pixels * View.UnitsPerPixel(depth));

    internal void Zoom(float notches, Vector2 pointer)
    {
        var surfaceDepth = DepthAt(pointer);
        var pointAhead = Transform.Position + Transform.Forward * surfaceDepth;
        if (View.OnPlane(pointer, pointAhead, Transform.Forward) is not { } target) return;

        // If the surface is already closer than the minimum, zooming in must not push the camera back.
        var minDistance = MathF.Min(MinDistance, surfaceDepth);
        distance = Math.Clamp(surfaceDepth * MathF.Pow(ZoomPerNotch, notches), minDistance, MaxDistance);

        // Moves the camera along the line to the target, so that the target stays under the pointer.
        Transform.Position = target + (Transform.Position - target) * (distance / surfaceDepth);
        FitLens();
    }

    protected override void AfterUpdate() => FitArea();

    private static float HalfAngleTangent => MathF.Tan(float.DegreesToRadians(FieldOfView / 2));

    /// <summary>The box in world space that has to be in view when an object is focused. Of tall pillars, only the top counts.</summary>
    private static Bounds FocusBox(SceneObject item)
    {
        var localBox = ObjectBox.Measure(item) ?? default;
        var box = new Bounds(item.Transform.TransformPoint(localBox.center), Vector3.Zero);
        for (var i = 0; i < 8; i++) box.Encapsulate(item.Transform.TransformPoint(ObjectBox.Corner(localBox, i)));

        var parts = item.GetComponentsInChildren<Renderer>().Where(renderer => ObjectBox.ShapeOf(renderer) is not null);
        var bottom = parts.Select(part => FocusBottom(part.Bounds)).DefaultIfEmpty(FocusBottom(box)).Min();
        return Bounds.FromMinMax(box.Min with { y = Math.Clamp(bottom, box.Min.y, box.Max.y) }, box.Max);
    }

    /// <summary>
    /// Returns the lower end of the part of a box that has to be in view. That is the whole box or, if it's a tall pillar, its top: authors
    /// place blocks there.
    /// </summary>
    private static float FocusBottom(Bounds box)
    {
        var width = MathF.Max(MathF.Max(box.Size.x, box.Size.z), MinFocusRadius);
        return box.Size.y > width * PillarShape ? box.Max.y : box.Min.y;
    }

    /// <summary>Updates all camera settings that depend on the distance.</summary>
    private void FitLens()
    {
        Camera.OrthographicSize = distance * HalfAngleTangent;
        Camera.FarClip = MathF.Max(MinFarClip, distance * 4);

        // An orthographic camera also shows what is behind it. Otherwise, objects would vanish when zooming moves the camera past them.
        Camera.NearClip = Orthographic ? -Camera.FarClip / 2 : Math.Clamp(distance / 100, 0.05f, 5);
    }

    /// <summary>Fits the camera's viewport to its panel, in whole pixels.</summary>
    private void FitArea()
    {
        if (Area is not { IsAlive: true, SceneObject.ActiveInHierarchy: true } area)
        {
            Camera.Viewport = new Rect(0, 0, 1, 1);
            return;
        }

        // The corners go clockwise from the lower left one.
        Span<Vector3> corners = stackalloc Vector3[4];
        area.GetWorldCorners(corners);
        var window = new Vector2(Screen.Width, Screen.Height);
        var lowerLeft = new Vector2(MathF.Round(corners[0].x), MathF.Round(corners[0].y));
        var upperRight = new Vector2(MathF.Round(corners[2].x), MathF.Round(corners[2].y));
        var hasArea = upperRight.x > lowerLeft.x && upperRight.y > lowerLeft.y;
        if (hasArea) Camera.Viewport = Rect.FromMinMax(lowerLeft / window, upperRight / window);
    }
}
