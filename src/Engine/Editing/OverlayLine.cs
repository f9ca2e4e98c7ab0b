using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Editing;

/// <summary>A line through points that nothing hides, such as a curve that is being edited.</summary>
public sealed class OverlayLine : OverlayMark
{
    public Vector3[] Points = [];

    /// <summary>The points count from the object; else they lie in the world.</summary>
    public bool InLocalSpace;

    /// <summary>In pixels of a window 1080 high.</summary>
    public float Width = 4;

    internal override void Draw(OverlayPen pen) =>
        pen.Curve(InLocalSpace ? Array.ConvertAll(Points, Transform.TransformPoint) : Points, Color, Width);
}
