using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Editing;

/// <summary>A part of a gizmo that can be grabbed, in screen coordinates.</summary>
/// <param name="Axis">
/// The axis along or round which the handle works; for a plane, the axis that stays unchanged; for the middle, <see cref="AllAxes"/>.
/// </param>
/// <param name="Grip">The point at which the handle is best grabbed.</param>
internal sealed record Handle(string Name, int Axis, Vector2 Grip)
{
    public const int AllAxes = 3;

    /// <summary>The line of a shaft or ring, which can be grabbed anywhere, or the corners of a plane. Empty for knobs.</summary>
    public Vector2[] Outline { get; init; } = [];

    public bool IsPlane { get; init; }

    /// <summary>Whether the handle is only a dot or square at its grip. It takes precedence over all lines that run through it.</summary>
    public bool IsKnob => Outline.Length == 0;

    /// <summary>Whether this is the knob in the middle of the gizmo, which works on all axes at once.</summary>
    public bool IsCenter => Axis == AllAxes;

    /// <summary>1 or -1: which end of its axis it stands for.</summary>
    public int Side { get; init; } = 1;

    /// <summary>How far the pointer is from the handle, in pixels; 0 within a plane.</summary>
    public float DistanceTo(Vector2 pointer)
    {
        if (IsPlane && Surrounds(pointer)) return 0;

        // Only a plane needs a line from its last point to the first. A shaft is a single line, and a ring is an arc or already closed.
        var lines = IsPlane ? Outline.Length : Outline.Length - 1;
        var nearest = Vector2.Distance(pointer, Grip);
        for (var i = 0; i < lines; i++)
            nearest = MathF.Min(nearest, ScreenView.DistanceToLine(pointer, Outline[i], Outline[(i + 1) % Outline.Length]));
        return nearest;
    }

    private bool Surrounds(Vector2 pointer)
    {
        // A point is within a convex outline if it lies on the same side of each of its lines.
        var sides = 0;
        for (var i = 0; i < Outline.Length; i++)
            sides += MathF.Sign(Vector3.Cross(Outline[i] - pointer, Outline[(i + 1) % Outline.Length] - pointer).z);
        return Math.Abs(sides) == Outline.Length;
    }
}
