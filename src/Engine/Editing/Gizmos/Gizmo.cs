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
    private protected const float HandleLength = 220;
    private protected const float ShaftWidth = 6;
    private protected const float HighlightWidth = 8;

    /// <summary>The smallest scale that a drag can set. At 0, an object couldn't be measured, picked or stretched again.</summary>
    private protected const float MinScale = 0.01f;

    /// <summary>How far from a handle the pointer may be to grab it, in handle units.</summary>
    private const float GrabDistance = 15;
    private const float KnobGrabDistance = 19;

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

    /// <summary>
    /// Drags the held handle to the pointer, and returns the new pose, which the caller has to apply to the object. Null if the handle
    /// can't reach the pointer.
    /// </summary>
    internal abstract LocalPose? DragTo(in ScreenView view, Vector2 pointer);

    internal abstract void Draw(OverlayPen pen, Handle? hovered);

    internal Handle? HandleAt(in ScreenView view, Vector2 pointer) => Handles(view)
        .Where(handle => handle.DistanceTo(pointer) <= (handle.IsKnob ? KnobGrabDistance : GrabDistance) * ScreenView.Unit)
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

    /// <summary>Length of a handle at a point, in world units. On the screen, handles have the same length at any distance.</summary>
    private protected static float WorldHandleLength(in ScreenView view, Vector3 point) =>
        HandleLength * ScreenView.Unit * view.UnitsPerPixel(point);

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

    private protected bool IsHighlighted(Handle handle, Handle? hovered) => handle.Name == (Held ?? hovered)?.Name;

    /// <summary>While one handle is held, the others are faded.</summary>
    private protected Color ColorOf(Handle handle, Handle? hovered)
    {
        if (IsHighlighted(handle, hovered)) return handle.IsCenter ? Color.White : Yellow;
        return (handle.IsCenter ? Yellow : axisColors[handle.Axis]).WithAlpha(IsDragging ? FadedOpacity : 1);
    }

    /// <summary>Draws the line along which the held handle moves.</summary>
    private protected static void DrawGuide(OverlayPen pen, Vector3 point, Vector3 direction, int axis)
    {
        // 40 handle lengths to each side are enough to cross the whole view.
        var half = direction * (WorldHandleLength(pen.View, point) * 40);
        if (pen.View.Project(point - half, point + half, out var from, out var to))
            pen.Line(from, to, axisColors[axis], width: 2, border: false);
    }

    /// <summary>Draws the letter of an axis beyond the end of its shaft.</summary>
    private protected void DrawName(OverlayPen pen, Handle shaft, float gap)
    {
        var isHeld = IsHighlighted(shaft, null);
        if (IsDragging && !isHeld) return;

        var (start, end) = (shaft.Outline[0], shaft.Outline[1]);
        pen.Letter(end + (end - start).Normalized * (gap * ScreenView.Unit), shaft.Name);
    }
}
