using Rollendra.Engine.Editing;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Inspector;

/// <summary>
/// A point of a curve as an object in the level, with a child for each handle. Only what was moved is read back, so that looking at a
/// curve changes no digit of it.
/// </summary>
public sealed class BezierPointGizmo : Component, IBuilderOnly
{
    private OverlayLine handleLine = null!;
    private Pose seen;

    public event Action<BezierPoint>? OnValueChanged;

    /// <summary>The colours of the handle towards the previous point, and of that towards the next.</summary>
    public static Color BeforeColor { get; } = Color.Rgb(0xFF8A3D);
    public static Color AfterColor { get; } = Color.Rgb(0x3DD6FF);

    public BezierPoint Point { get; private set; }

    public Transform HandlerA { get; private set; } = null!;

    public Transform HandlerB { get; private set; } = null!;

    public bool ShowHandles { get; private set; }

    private Pose Now => new(Transform.LocalRotation, Transform.LocalScale, HandlerA.LocalPosition, HandlerB.LocalPosition);

    public static BezierPointGizmo Create(Transform editor, BezierPoint point, bool showHandles)
    {
        var gizmo = Dot("Point", editor, radius: 12).AddComponent<BezierPointGizmo>();
        gizmo.Point = point;
        gizmo.ShowHandles = showHandles;
        gizmo.Setup();
        return gizmo;
    }

    /// <summary>The objects change their roles and stay where they are, so that their drags can still be undone.</summary>
    public void SwapHandles()
    {
        ReadBack();
        (HandlerA, HandlerB) = (HandlerB, HandlerA);
        Point = Point.Backwards();
        Settle();
    }

    /// <summary>After the gizmos and the panel have done their part in this frame.</summary>
    protected override void AfterUpdate() => ReadBack();

    private static SceneObject Dot(string name, Transform parent, float radius)
    {
        var dot = new SceneObject(name, parent);
        dot.AddComponent<OverlayPoint>().Radius = radius;
        dot.AddComponent<GameObjectEditorHandler>().Selecatable = true;
        return dot;
    }

    private void Setup()
    {
        HandlerA = Dot("Handle", Transform, radius: 8).Transform;
        HandlerB = Dot("Handle", Transform, radius: 8).Transform;
        HandlerA.SceneObject.Active = ShowHandles;
        HandlerB.SceneObject.Active = ShowHandles;
        handleLine = SceneObject.AddComponent<OverlayLine>();
        handleLine.InLocalSpace = true;
        handleLine.Width = 3;
        handleLine.Color = Style.Focus;
        handleLine.Enabled = ShowHandles;

        var along = Quaternion.LookRotation(Point.Handle1 - Point.Handle2);
        Transform.LocalPosition = Point.Position;
        Transform.LocalRotation = along * Quaternion.AngleAxis(Point.NormalRotation, Vector3.Forward);
        PlaceHandles();
        Settle();
    }

    private void PlaceHandles()
    {
        HandlerA.LocalPosition = (Transform.LocalRotation.Inverse * Point.Handle1).Divide(Transform.LocalScale);
        HandlerB.LocalPosition = (Transform.LocalRotation.Inverse * Point.Handle2).Divide(Transform.LocalScale);
    }

    private void Settle()
    {
        seen = Now;
        handleLine.Points = [seen.HandleA, Vector3.Zero, seen.HandleB];
        Mark(HandlerA, BeforeColor);
        Mark(HandlerB, AfterColor);
    }

    /// <summary>A handle without length would cover its point; the point's panel selects it.</summary>
    private static void Mark(Transform handle, Color color)
    {
        var dot = handle.GetComponent<OverlayPoint>()!;
        dot.Color = color;
        dot.Enabled = handle.LocalPosition != Vector3.Zero;
    }

    private void ReadBack()
    {
        var now = Now;
        if (now == seen && Transform.LocalPosition == Point.Position) return;

        var before = Point;
        if (Transform.LocalPosition != Point.Position) Point = Point with { Position = Transform.LocalPosition };
        var turned = !now.Rotation.Equals(seen.Rotation);
        if (turned && Vector3.Distance(now.Rotation * Vector3.Forward, seen.Rotation * Vector3.Forward) < 1e-3f) Roll(now.Rotation);
        else if (ShowHandles) ReadHandles(now, both: turned || now.Scale != seen.Scale);
        Settle();
        if (Point != before) OnValueChanged?.Invoke(Point);
    }

    private void ReadHandles(Pose now, bool both)
    {
        if (both || now.HandleA != seen.HandleA) Point = Point with { Handle1 = Offset(now.HandleA) };
        if (both || now.HandleB != seen.HandleB) Point = Point with { Handle2 = Offset(now.HandleB) };

        Vector3 Offset(Vector3 handle) => Tidy(now.Rotation * handle.Multiply(now.Scale));
    }

    /// <summary>Banks the track and leaves its way alone, also where the handles no longer lie on the axis.</summary>
    private void Roll(Quaternion rotation)
    {
        var side = seen.Rotation.Inverse * rotation * Vector3.Right;
        var degrees = float.RadiansToDegrees(MathF.Atan2(side.y, side.x));
        var isReversed = Vector3.Dot(rotation * Vector3.Forward, Point.Handle1 - Point.Handle2) < 0;
        var roll = MathF.Round(Point.NormalRotation + (isReversed ? -degrees : degrees), 2);
        Point = Point with { NormalRotation = MathF.Abs(Point.NormalRotation) < 360 ? roll % 360 : roll };
        PlaceHandles();
    }

    /// <summary>Without the crumbs that turning leaves, which an author would meet as numbers in the curve dialog.</summary>
    internal static Vector3 Tidy(Vector3 vector) => new(MathF.Round(vector.x, 4), MathF.Round(vector.y, 4), MathF.Round(vector.z, 4));

    private readonly record struct Pose(Quaternion Rotation, Vector3 Scale, Vector3 HandleA, Vector3 HandleB);
}
