using Rollendra.Engine.Editing;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;

namespace Rollendra.Game.Inspector;

/// <summary>
/// Shows a point of a curve as an object in the level, with a child for each handle. Only reads values back from these objects if the
/// author has moved them. Otherwise, rounding errors would change the curve as soon as it's shown.
/// </summary>
public sealed class BezierPointGizmo : Component, IBuilderOnly
{
    /// <summary>Two directions of length 1 that are closer together than this count as the same.</summary>
    private const float DirectionTolerance = 1e-3f;

    private DrawBezierCurve drawBezierCurve = null!;
    private BezierPoint point;
    private Pose lastPose;

    public event Action<BezierPoint>? OnValueChanged;

    /// <summary>The colours of the handles towards the previous point and towards the next one.</summary>
    public static Color BeforeColor { get; } = Color.Rgb(0xFF8A3D);
    public static Color AfterColor { get; } = Color.Rgb(0x3DD6FF);

    /// <summary>Setting it moves the point and its handles in the level, but doesn't raise <see cref="OnValueChanged"/>.</summary>
    public BezierPoint Point
    {
        get => point;
        set
        {
            point = value;
            Setup();
        }
    }

    public Transform HandlerA { get; private set; } = null!;

    public Transform HandlerB { get; private set; } = null!;

    public bool ShowHandles
    {
        get => drawBezierCurve.Enabled;
        set
        {
            drawBezierCurve.Enabled = value;
            HandlerA.SceneObject.Active = value;
            HandlerB.SceneObject.Active = value;
        }
    }

    private Pose CurrentPose => new(Transform.LocalRotation, Transform.LocalScale, HandlerA.LocalPosition, HandlerB.LocalPosition);

    public static BezierPointGizmo Create(Transform editor, BezierPoint point, bool showHandles)
    {
        var gizmo = Dot("Point", editor, radius: 12).AddComponent<BezierPointGizmo>();
        gizmo.HandlerA = Dot("Handle", gizmo.Transform, radius: 8).Transform;
        gizmo.HandlerB = Dot("Handle", gizmo.Transform, radius: 8).Transform;
        gizmo.drawBezierCurve = gizmo.SceneObject.AddComponent<DrawBezierCurve>();
        gizmo.drawBezierCurve.Width = 3;
        gizmo.drawBezierCurve.Color = new ColorGradient(BeforeColor, AfterColor);
        gizmo.Point = point;
        gizmo.ShowHandles = showHandles;
        return gizmo;
    }

    /// <summary>Swaps the two handles, but doesn't move their scene objects, so that previous drags can still be undone.</summary>
    public void SwapHandles()
    {
        ReadMovedObjects();
        (HandlerA, HandlerB) = (HandlerB, HandlerA);
        point = point.Backwards();
        RememberPose();
    }

    /// <summary>Runs after the gizmos and the inspector have moved the objects in this frame.</summary>
    protected override void AfterUpdate() => ReadMovedObjects();

    private static SceneObject Dot(string name, Transform parent, float radius)
    {
        var dot = new SceneObject(name, parent);
        dot.AddComponent<OverlayPoint>().Radius = radius;
        dot.AddComponent<GameObjectEditorHandler>().Selecatable = true;
        return dot;
    }

    private void Setup()
    {
        var alongHandles = Quaternion.LookRotation(point.Handle1 - point.Handle2);
        Transform.LocalPosition = point.Position;
        Transform.LocalRotation = alongHandles * Quaternion.AngleAxis(point.NormalRotation, Vector3.Forward);
        PlaceHandles();
        RememberPose();
    }

    private void PlaceHandles()
    {
        HandlerA.LocalPosition = (Transform.LocalRotation.Inverse * point.Handle1).Divide(Transform.LocalScale);
        HandlerB.LocalPosition = (Transform.LocalRotation.Inverse * point.Handle2).Divide(Transform.LocalScale);
    }

    /// <summary>Stores the current pose, with which <see cref="ReadMovedObjects"/> compares later ones, and redraws the handles.</summary>
    private void RememberPose()
    {
        lastPose = CurrentPose;
        drawBezierCurve.Path = [lastPose.HandleA, Vector3.Zero, lastPose.HandleB];
        StyleHandle(HandlerA, BeforeColor);
        StyleHandle(HandlerB, AfterColor);
    }

    /// <summary>Hides a handle of length 0, because it would cover its point. The inspector can still select it.</summary>
    private static void StyleHandle(Transform handle, Color color)
    {
        var dot = handle.GetComponent<OverlayPoint>()!;
        dot.Color = color;
        dot.Enabled = handle.LocalPosition != Vector3.Zero;
    }

    /// <summary>Updates the point of the curve if the author has moved, rotated or scaled this object, or moved a handle.</summary>
    private void ReadMovedObjects()
    {
        var pose = CurrentPose;
        if (pose == lastPose && Transform.LocalPosition == point.Position) return;

        var before = point;
        if (Transform.LocalPosition != point.Position) point = point with { Position = Transform.LocalPosition };
        var isRotated = !pose.Rotation.Equals(lastPose.Rotation);
        var isOnlyRolled = isRotated
            && Vector3.Distance(pose.Rotation * Vector3.Forward, lastPose.Rotation * Vector3.Forward) < DirectionTolerance;

        // Rotating the point about the curve's direction only changes its roll. Other rotations and scaling move both handles, if shown.
        var haveBothMoved = isRotated || pose.Scale != lastPose.Scale;
        if (isOnlyRolled) Roll(pose.Rotation);
        else if (ShowHandles) ReadHandles(pose, haveBothMoved);
        RememberPose();
        if (point != before) OnValueChanged?.Invoke(point);
    }

    private void ReadHandles(Pose pose, bool haveBothMoved)
    {
        if (haveBothMoved || pose.HandleA != lastPose.HandleA) point = point with { Handle1 = calcPos(pose.HandleA) };
        if (haveBothMoved || pose.HandleB != lastPose.HandleB) point = point with { Handle2 = calcPos(pose.HandleB) };

        Vector3 calcPos(Vector3 handle) => RoundOff(pose.Rotation * handle.Multiply(pose.Scale));
    }

    /// <summary>Changes only the point's roll. If the rotation has also moved the handles, they are put back.</summary>
    private void Roll(Quaternion rotation)
    {
        // The object's right axis after the rotation, in its local space before the rotation.
        var newRight = lastPose.Rotation.Inverse * rotation * Vector3.Right;
        var degrees = float.RadiansToDegrees(MathF.Atan2(newRight.y, newRight.x));

        // SwapHandles() reverses the direction of the curve, but doesn't turn the object. The same rotation then has the opposite sign.
        var isReversed = Vector3.Dot(rotation * Vector3.Forward, point.Handle1 - point.Handle2) < 0;
        var roll = MathF.Round(point.NormalRotation + (isReversed ? -degrees : degrees), 2);

        // Keeps the roll below a full turn, unless the author has typed a larger value.
        point = point with { NormalRotation = MathF.Abs(point.NormalRotation) < 360 ? roll % 360 : roll };
        PlaceHandles();
    }

    /// <summary>Removes the rounding errors that rotations leave, because the author would see them in the curve dialog.</summary>
    internal static Vector3 RoundOff(Vector3 vector) => new(MathF.Round(vector.x, 4), MathF.Round(vector.y, 4), MathF.Round(vector.z, 4));

    private readonly record struct Pose(Quaternion Rotation, Vector3 Scale, Vector3 HandleA, Vector3 HandleB);
}
