using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Editing;

/// <summary>
/// Rings that rotate the object, each by one of its three Euler angles: round the parent's up axis, round the object's horizontal
/// side axis, and round its forward axis. So a ramp can be turned to another side without tipping it.
/// </summary>
internal sealed class RotationGizmo() : Gizmo(step: 45)
{
    private const int Pieces = 64;
    private const float Radius = 0.8f;

    /// <summary>
    /// If the sine of the angle between a ring's plane and the line of sight is below this, the ring is seen almost edge-on. The pointer
    /// then turns it by moving along a straight line instead of round the ring.
    /// </summary>
    private const float FlattestRing = 0.25f;

    /// <summary>If the cosine between a ring's axis and the line of sight is above this, the ring can be grabbed all round.</summary>
    private const float FacingRing = 0.97f;

    /// <summary>If the sine of an object's pitch is above this, two of the three rings would coincide (gimbal lock).</summary>
    private const float Steepest = 0.98f;

    private Vector3 normal;
    private Vector3 spoke;
    private Vector2 pressed;

    /// <summary>For a ring that is seen edge-on: how many degrees it turns for each pixel that the pointer moves.</summary>
    private Vector2? pull;
    private float angle;
    private float snappedAngle;

    internal override List<Handle> Handles(in ScreenView view)
    {
        var handles = new List<Handle>();
        for (var axis = 0; axis < 3 && view.IsAhead(Target!.Position); axis++)
        {
            var seen = view;
            var outline = Array.ConvertAll(NearPart(view, axis), point => seen.Project(point));
            handles.Add(new Handle(AxisNames[axis], axis, outline[outline.Length * 3 / 8]) { Outline = outline });
        }

        return handles;
    }

    internal override LocalPose? PoseAt(in ScreenView view, Vector2 pointer)
    {
        if (pull is { } perPixel) angle = Vector2.Dot(pointer - pressed, perPixel);
        else if (view.OnPlane(pointer, Target!.Position, normal) is { } point) angle += AngleFrom(Turned(angle), point - Target.Position);

        var axis = Held!.Axis;
        var before = axis == 2 && IsSteep(Start.Rotation) ? 0 : MathF.Round(Start.Angles[axis], 2);
        snappedAngle = Snap(before + angle, before) - before;
        if (snappedAngle == 0) return Start;

        var angles = Start.Angles;
        angles[axis] += snappedAngle;
        return Start with { Rotation = Quaternion.AngleAxis(snappedAngle, LocalAxis(Start, axis)) * Start.Rotation, Angles = angles };
    }

    internal override void Draw(OverlayPen pen, Handle? hovered)
    {
        var handles = Handles(pen.View);
        if (handles.Count == 0) return;

        var center = Target!.Position;
        var radius = ReachAt(pen.View, center) * Radius;
        if (Held is { } held)
        {
            DrawTurn(pen, center, radius);
            pen.Curve(Arc(center, spoke * radius, normal, 0, 360), ColorOf(held, null), LitWidth);
            pen.Disc(pen.View.Project(center + Turned(snappedAngle) * radius), 9, Color.White);
            return;
        }

        foreach (var ring in handles)
        {
            var whole = Arc(center, Nearest(pen.View, WorldAxis(ring.Axis)) * radius, WorldAxis(ring.Axis), 0, 360);
            pen.Curve(whole, ColorOf(ring, hovered).WithAlpha(0.4f), 2, rim: false);
        }

        foreach (var ring in handles.OrderBy(ring => IsLit(ring, hovered)))
            pen.Curve(NearPart(pen.View, ring.Axis), ColorOf(ring, hovered), IsLit(ring, hovered) ? LitWidth : ShaftWidth);
        pen.Disc(pen.View.Project(center), 4, Yellow);
    }

    private protected override void Take(Handle handle, in ScreenView view, Vector2 pointer)
    {
        var center = Target!.Position;
        var seen = view;
        normal = WorldAxis(handle.Axis);
        pressed = pointer;
        angle = 0;
        snappedAngle = 0;
        pull = null;
        if (MathF.Abs(Vector3.Dot(normal, view.SightOf(center))) >= FlattestRing && view.OnPlane(pointer, center, normal) is { } point)
        {
            spoke = (point - center).Normalized;
            return;
        }

        spoke = (NearPart(view, handle.Axis).MinBy(on => Vector2.Distance(seen.Project(on), pointer)) - center).Normalized;
        var ahead = Vector3.Cross(normal, Nearest(view, normal)) * ReachAt(view, center);
        pull = (view.Project(center + ahead) - view.Project(center)).Normalized
            * float.RadiansToDegrees(1 / (Reach * Radius * ScreenView.Unit));
    }

    private static bool IsSteep(Quaternion rotation) => MathF.Abs((rotation * Vector3.Forward).y) > Steepest;

    private static Vector3 LocalAxis(LocalPose pose, int axis) => axis switch
    {
        1 => Vector3.Up,
        2 when !IsSteep(pose.Rotation) => pose.Rotation * Vector3.Forward,
        _ => Quaternion.Euler(0, pose.Angles.y, 0) * UnitAxis(axis),
    };

    /// <summary>A ring's axis in the world, as it is seen: in a mirrored parent, objects appear to turn the opposite way.</summary>
    private Vector3 WorldAxis(int axis) => Stance.LookOf(Target!.Parent).Turn * LocalAxis(LocalPose.Of(Target), axis);

    private Vector3 Turned(float degrees) => Quaternion.AngleAxis(degrees, normal) * spoke;

    private float AngleFrom(Vector3 from, Vector3 to) =>
        float.RadiansToDegrees(MathF.Atan2(Vector3.Dot(Vector3.Cross(from, to), normal), Vector3.Dot(from, to)));

    /// <summary>From the middle of a ring towards its point that is nearest to the viewer.</summary>
    private Vector3 Nearest(in ScreenView view, Vector3 axis)
    {
        var back = -view.SightOf(Target!.Position);
        var flat = back - axis * Vector3.Dot(back, axis);
        return flat.Length > 1e-3f ? flat.Normalized : Quaternion.LookRotation(axis) * Vector3.Up;
    }

    /// <summary>The part of a ring that can be grabbed.</summary>
    private Vector3[] NearPart(in ScreenView view, int axis)
    {
        var center = Target!.Position;
        var around = WorldAxis(axis);
        var half = MathF.Abs(Vector3.Dot(around, view.SightOf(center))) > FacingRing ? 180 : 100;
        return Arc(center, Nearest(view, around) * (ReachAt(view, center) * Radius), around, -half, half);
    }

    private static Vector3[] Arc(Vector3 center, Vector3 spoke, Vector3 axis, float from, float to)
    {
        var points = new Vector3[Pieces + 1];
        for (var i = 0; i <= Pieces; i++) points[i] = center + Quaternion.AngleAxis(from + (to - from) * i / Pieces, axis) * spoke;
        return points;
    }

    /// <summary>Draws a slice of the ring's disc that shows how far the object has been turned.</summary>
    private void DrawTurn(OverlayPen pen, Vector3 center, float radius)
    {
        Vector3[] slice = [center, .. Arc(center, spoke * radius, normal, 0, snappedAngle % 360)];
        pen.Polygon(Array.ConvertAll(slice, point => pen.View.Project(point)), Yellow.WithAlpha(0.3f), Yellow);
    }
}
