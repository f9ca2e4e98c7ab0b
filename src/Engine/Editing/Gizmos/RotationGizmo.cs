using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Editing;

/// <summary>
/// Rings that rotate the object, each by one of its three Euler angles: round the parent's up axis, round the object's horizontal
/// side axis, and round its forward axis. So a ramp can be turned to another side without tipping it.
/// </summary>
internal sealed class RotationGizmo() : Gizmo(step: 45)
{
    /// <summary>How many straight lines an arc is drawn with.</summary>
    private const int Pieces = 64;

    /// <summary>As a fraction of a handle's length.</summary>
    private const float Radius = 0.8f;

    /// <summary>
    /// If the sine of the angle between a ring's plane and the line of sight is below this, the ring is seen almost edge-on. The pointer
    /// then turns it by moving along a straight line instead of round the ring.
    /// </summary>
    private const float MinRingTilt = 0.25f;

    /// <summary>If the cosine between a ring's axis and the line of sight is above this, the ring can be grabbed all round.</summary>
    private const float FacingRing = 0.97f;

    /// <summary>If the sine of an object's pitch is above this, two of the three rings would coincide (gimbal lock).</summary>
    private const float MaxPitchSine = 0.98f;

    /// <summary>The axis of the held ring in the world.</summary>
    private Vector3 normal;

    /// <summary>From the ring's middle towards the point where it was grabbed.</summary>
    private Vector3 spoke;
    private Vector2 pressed;

    /// <summary>
    /// Only set if the held ring is seen edge-on: by how many degrees it turns for each pixel that the pointer moves along x and y.
    /// </summary>
    private Vector2? degreesPerPixel;
    private float angle;
    private float snappedAngle;

    /// <summary>One ring for each axis. Only its near half can be grabbed.</summary>
    internal override List<Handle> Handles(in ScreenView view)
    {
        if (!view.IsAhead(Target!.Position)) return [];

        var handles = new List<Handle>();
        for (var axis = 0; axis < 3; axis++)
        {
            // A lambda can't use an "in" parameter.
            var viewCopy = view;
            var outline = Array.ConvertAll(NearPart(view, axis), point => viewCopy.Project(point));

            // Not in the middle of the arc, where the arcs of two rings may cross.
            var grip = outline[outline.Length * 3 / 8];
            handles.Add(new Handle(AxisNames[axis], axis, grip) { Outline = outline });
        }

        return handles;
    }

    internal override LocalPose? DragTo(in ScreenView view, Vector2 pointer)
    {
        if (degreesPerPixel is { } turn)
        {
            angle = Vector2.Dot(pointer - pressed, turn);
        }
        else if (view.OnPlane(pointer, Target!.Position, normal) is { } point)
        {
            // Add the movement since the last call, so that the angle can exceed 180 degrees.
            angle += AngleFrom(SpokeAt(angle), point - Target.Position);
        }

        // Snap the resulting Euler angle. If the object has none for the ring's axis (see LocalAxis), snap the angle of the drag instead.
        var axis = Held!.Axis;
        var hasNoEulerAngle = axis == 2 && IsSteep(Start.Rotation);
        var startAngle = hasNoEulerAngle ? 0 : MathF.Round(Start.Angles[axis], 2);
        snappedAngle = Snap(startAngle + angle, startAngle) - startAngle;
        if (snappedAngle == 0) return Start;

        var angles = Start.Angles;
        angles[axis] += snappedAngle;
        var rotation = Quaternion.AngleAxis(snappedAngle, LocalAxis(Start, axis)) * Start.Rotation;
        return Start with { Rotation = rotation, Angles = angles };
    }

    /// <summary>Draws the three rings or, during a drag, only the held one with the angle that it has turned.</summary>
    internal override void Draw(OverlayPen pen, Handle? hovered)
    {
        var handles = Handles(pen.View);
        if (handles.Count == 0) return;

        var center = Target!.Position;
        var radius = WorldHandleLength(pen.View, center) * Radius;
        if (Held is { } held)
        {
            DrawSlice(pen, center, radius);
            pen.Curve(PointsOfArc(center, spoke * radius, normal, 0, 360), ColorOf(held, null), HighlightWidth);
            pen.Disc(pen.View.Project(center + SpokeAt(snappedAngle) * radius), radius: 9, Color.White);
            return;
        }

        foreach (var ring in handles)
        {
            var axis = WorldAxis(ring.Axis);
            var wholeRing = PointsOfArc(center, NearestSpoke(pen.View, axis) * radius, axis, 0, 360);
            pen.Curve(wholeRing, ColorOf(ring, hovered).WithAlpha(0.4f), width: 2, border: false);
        }

        // The ring under the pointer comes last, so that it covers the others.
        foreach (var ring in handles.OrderBy(ring => IsHighlighted(ring, hovered)))
            pen.Curve(NearPart(pen.View, ring.Axis), ColorOf(ring, hovered), IsHighlighted(ring, hovered) ? HighlightWidth : ShaftWidth);
        pen.Disc(pen.View.Project(center), radius: 4, Yellow);
    }

    /// <summary>Stores where the ring was grabbed, and whether the pointer turns it by moving round its middle or along a line.</summary>
    private protected override void Grab(Handle handle, in ScreenView view, Vector2 pointer)
    {
        var center = Target!.Position;
        normal = WorldAxis(handle.Axis);
        pressed = pointer;
        angle = 0;
        snappedAngle = 0;
        degreesPerPixel = null;
        var isEdgeOn = MathF.Abs(Vector3.Dot(normal, view.SightOf(center))) < MinRingTilt;
        if (!isEdgeOn && view.OnPlane(pointer, center, normal) is { } point)
        {
            spoke = (point - center).Normalized;
            return;
        }

        // A lambda can't use an "in" parameter.
        var viewCopy = view;
        var grabbed = NearPart(view, handle.Axis).MinBy(ringPoint => Vector2.Distance(viewCopy.Project(ringPoint), pointer));
        spoke = (grabbed - center).Normalized;

        // The near side of the ring follows the pointer: a movement by the ring's radius turns it by one radian.
        var movement = Vector3.Cross(normal, NearestSpoke(view, normal)) * WorldHandleLength(view, center);
        var screenDirection = (view.Project(center + movement) - view.Project(center)).Normalized;
        var radiusInPixels = HandleLength * Radius * ScreenView.Unit;
        degreesPerPixel = screenDirection * float.RadiansToDegrees(1 / radiusInPixels);
    }

    private static bool IsSteep(Quaternion rotation) => MathF.Abs((rotation * Vector3.Forward).y) > MaxPitchSine;

    /// <summary>
    /// A ring's axis in the parent's space. If the object points steeply up or down, its forward axis would coincide with the up axis, so
    /// the ring uses the horizontal forward direction instead.
    /// </summary>
    private static Vector3 LocalAxis(LocalPose pose, int axis) => axis switch
    {
        1 => Vector3.Up,
        2 when !IsSteep(pose.Rotation) => pose.Rotation * Vector3.Forward,
        _ => Quaternion.Euler(0, pose.Angles.y, 0) * UnitAxis(axis),
    };

    /// <summary>A ring's axis in world space. Reversed if the parent is mirrored, because the object then turns the other way.</summary>
    private Vector3 WorldAxis(int axis) => WorldAppearance.OrientationOf(Target!.Parent).Rotation * LocalAxis(LocalPose.Of(Target), axis);

    /// <summary>Where the grabbed point of the ring is after the ring has turned.</summary>
    private Vector3 SpokeAt(float degrees) => Quaternion.AngleAxis(degrees, normal) * spoke;

    /// <summary>The angle round the ring's axis from one direction to another, from -180 to 180 degrees.</summary>
    private float AngleFrom(Vector3 from, Vector3 to) =>
        float.RadiansToDegrees(MathF.Atan2(Vector3.Dot(Vector3.Cross(from, to), normal), Vector3.Dot(from, to)));

    /// <summary>From the middle of a ring towards its point that is nearest to the viewer.</summary>
    private Vector3 NearestSpoke(in ScreenView view, Vector3 axis)
    {
        var towardsViewer = -view.SightOf(Target!.Position);
        var inRingPlane = towardsViewer - axis * Vector3.Dot(towardsViewer, axis);

        // If the viewer looks along the axis, all points are equally near, and any will do.
        return inRingPlane.Length > 1e-3f ? inRingPlane.Normalized : Quaternion.LookRotation(axis) * Vector3.Up;
    }

    /// <summary>The part of a ring that can be grabbed.</summary>
    private Vector3[] NearPart(in ScreenView view, int axis)
    {
        var center = Target!.Position;
        var worldAxis = WorldAxis(axis);
        var isFacing = MathF.Abs(Vector3.Dot(worldAxis, view.SightOf(center))) > FacingRing;

        // 100 degrees to each side are slightly more than the near half of the ring.
        var degreesToEachSide = isFacing ? 180 : 100;
        var middle = NearestSpoke(view, worldAxis) * (WorldHandleLength(view, center) * Radius);
        return PointsOfArc(center, middle, worldAxis, -degreesToEachSide, degreesToEachSide);
    }

    private static Vector3[] PointsOfArc(Vector3 center, Vector3 spoke, Vector3 axis, float from, float to)
    {
        var points = new Vector3[Pieces + 1];
        for (var i = 0; i <= Pieces; i++) points[i] = center + Quaternion.AngleAxis(from + (to - from) * i / Pieces, axis) * spoke;
        return points;
    }

    /// <summary>Draws a slice of the ring's disc that shows how far the object has been turned.</summary>
    private void DrawSlice(OverlayPen pen, Vector3 center, float radius)
    {
        Vector3[] slice = [center, .. PointsOfArc(center, spoke * radius, normal, 0, snappedAngle % 360)];
        pen.Polygon(Array.ConvertAll(slice, point => pen.View.Project(point)), Yellow.WithAlpha(0.3f), Yellow);
    }
}
