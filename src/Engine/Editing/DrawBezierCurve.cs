using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Editing;

/// <summary>The line of a curve that is being edited, or of its handles. It is drawn on top of everything in the world.</summary>
public sealed class DrawBezierCurve : OverlayMark
{
    private ColorGradient shown = new(Maths.Color.White, Maths.Color.White);

    public Vector3[] Path { get; set; } = [];

    /// <summary>Whether the points are in world space. Otherwise they are in the object's local space.</summary>
    public bool World { get; set; }

    /// <summary>In pixels, for a window that is 1080 pixels high.</summary>
    public float Width { get; set; } = 4;

    /// <summary>From the first point to the last.</summary>
    public ColorGradient Color
    {
        get;
        set
        {
            field = value;
            UpdateColor(value);
        }
    } = new(Maths.Color.White, Maths.Color.White);

    /// <summary>Changes the drawn colours until <see cref="Color"/> is set again. The value of <see cref="Color"/> stays.</summary>
    public void UpdateColor(ColorGradient gradient) => shown = gradient;

    internal override void Draw(OverlayPen pen)
    {
        var points = World ? Path : Array.ConvertAll(Path, Transform.TransformPoint);
        pen.Curve(points, shown, Width);
    }
}
