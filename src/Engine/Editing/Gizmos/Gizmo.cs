using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Editing;

/// <summary>
/// Handles of one kind on the selected object. A drag is always calculated from its start, never from the object's present pose, because
/// other code may round the values that the gizmo writes.
/// </summary>
public abstract class Gizmo
{
    /// <summary>The length of a handle that lies parallel to the screen, in handle units (see <see cref="ScreenView.Unit"/>).</summary>
    private protected const float Reach = 220;
    private protected const float ShaftWidth = 6;
    private protected const float LitWidth = 8;

    /// <summary>No drag makes a scale smaller than this: at 0 an object can't be measured, picked or stretched again.</summary>
    private protected const float SmallestScale = 0.01f;

    /// <summary>How far from a handle the pointer may be to grab it, in handle units.</summary>
    private const float GrabReach = 15;
    private const float KnobReach = 19;

    /// <summary>How opaque the other handles are while one is held.</summary>
    private const float FadedOpacity = 0.3f;

    private static readonly Color[] axisColors = [Color.Rgb(0xFF4545), Color.Rgb(0x4CCB3A), Color.Rgb(0x3D7BFF)];
    private readonly bool[] hidden = new bool[3];

    private protected Gizmo(float step) => Step = step;

    /// <summary>Drags snap to multiples of this: units, degrees or scale, depending on the gizmo. At 0 or less they don't snap.</summary>
    public float Step { get; set; }

    public bool ForceSnap { get; set; } = true;

    public bool IsDragging => Held is not null;

    /// <summary>The rotation of the gizmo's axes in the world.</summary>
    public virtual Quaternion Rotation => Target is { IsAlive: true } target ? target.Rotation : Quaternion.Identity;

    internal static Color Yellow { get; } = Color.Rgb(0xFFE700);

    internal Transform? Target { get; set; }

    private protected static string[] AxisNames { get; } = ["X", "Y", "Z"];

    private protected Handle? Held { get; private set; }

    private protected LocalPose Start { get; private set; }

    private protected bool Snaps => ForceSnap && Step > 0;

    /// <summary>Shows or hides the handles of an axis. A drag in progress continues.</summary>
    /// <param name="axis">0 for x, 1 for y, 2 for z.</param>
    public void SetAxisVisible(int axis, bool visible) => hidden[axis] = !visible;

    public bool IsAxisVisible(int axis) => !hidden[axis];

    internal abstract List<Handle> Handles(in ScreenView view);

    /// <summary>The pose that the object gets when the handle is dragged to the pointer; null beyond a plane's horizon.</summary>
    internal abstract LocalPose? PoseAt(in ScreenView view, Vector2 pointer);

    internal abstract void Draw(OverlayPen pen, Handle? hovered);

    internal Handle? HandleAt(in ScreenView view, Vector2 pointer) => Handles(view)
        .Where(handle => handle.DistanceTo(pointer) <= (handle.IsKnob ? KnobReach : GrabReach) * ScreenView.Unit)
        .OrderByDescending(handle => handle.IsKnob)
        .ThenBy(handle => handle.DistanceTo(pointer))
        .FirstOrDefault();

    internal void Begin(Handle handle, in ScreenView view, Vector2 pointer)
    {
        Start = LocalPose.Of(Target!);
        Grab(handle, view, pointer);
        Held = handle;
    }

    internal void End() => Held = null;

    /// <summary>Remembers where the handle was grabbed.</summary>
    private protected abstract void Grab(Handle handle, in ScreenView view, Vector2 pointer);

    private protected static Vector3 UnitAxis(int axis) => new() { [axis] = 1 };

    /// <summary>The length in the world that a handle has at a point.</summary>
    private protected static float ReachAt(in ScreenView view, Vector3 point) => Reach * ScreenView.Unit * view.UnitsPerPixel(point);

    /// <summary>The nearest multiple of the step, or the value at which the drag began if that is nearer.</summary>
    private protected float Snap(float value, float start)
    {
        if (!Snaps) return value;

        // As a decimal, a step of 0.1f is exactly 0.1. Otherwise its multiples would be slightly off.
        var exactStep = (double)(decimal)Step;
        var snapped = (float)(Math.Round(value / Step) * exactStep);
        return MathF.Abs(value - start) < MathF.Abs(value - snapped) ? start : snapped;
    }

    /// <summary>Like <see cref="Snap"/>, but for a size, which must stay above 0.</summary>
    private protected float SnapSize(float value, float start, float smallest)
    {
        var smallestSnapped = Snaps ? MathF.Max(Step, smallest) : smallest;
        return MathF.Max(Snap(value, start), MathF.Min(smallestSnapped, start));
    }

    private protected bool IsLit(Handle handle, Handle? hovered) => handle.Name == (Held ?? hovered)?.Name;

    /// <summary>While one handle is held, the others are faded.</summary>
    private protected Color ColorOf(Handle handle, Handle? hovered)
    {
        var isMiddle = handle.Axis == Handle.AllAxes;
        if (IsLit(handle, hovered)) return isMiddle ? Color.White : Yellow;
        return (isMiddle ? Yellow : axisColors[handle.Axis]).WithAlpha(IsDragging ? FadedOpacity : 1);
    }

    /// <summary>The line along which a held handle runs.</summary>
    private protected static void DrawGuide(OverlayPen pen, Vector3 point, Vector3 direction, int axis)
    {
        // Forty times as long as a handle, so that it crosses the whole view.
        var half = direction * (ReachAt(pen.View, point) * 40);
        if (pen.View.Project(point - half, point + half, out var from, out var to))
            pen.Line(from, to, axisColors[axis], width: 2, rim: false);
    }

    /// <summary>The axis's letter, beyond the end of its shaft.</summary>
    private protected void DrawName(OverlayPen pen, Handle shaft, float gap)
    {
        var isHeld = IsLit(shaft, null);
        if (IsDragging && !isHeld) return;

        var (start, end) = (shaft.Outline[0], shaft.Outline[1]);
        pen.Letter(end + (end - start).Normalized * (gap * ScreenView.Unit), shaft.Name);
    }
}
