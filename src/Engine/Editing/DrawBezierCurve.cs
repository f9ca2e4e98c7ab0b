using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Editing;

/// <summary>The line of a curve that is being edited, or of its handles. Nothing hides it.</summary>
public sealed class DrawBezierCurve : OverlayMark
{
    private ColorGradient shown = new(Maths.Color.White, Maths.Color.White);

    public Vector3[] Path { get; set; } = [];

    /// <summary>The points lie in the world; else they count from the object.</summary>
    public bool World { get; set; }

    /// <summary>In pixels of a window 1080 high.</summary>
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

    /// <summary>Shows other colours for a while; <see cref="Color"/> keeps the usual ones.</summary>
    public void UpdateColor(ColorGradient gradient) => shown = gradient;

    internal override void Draw(OverlayPen pen) => pen.Curve(World ? Path : Array.ConvertAll(Path, Transform.TransformPoint), shown, Width);
}
