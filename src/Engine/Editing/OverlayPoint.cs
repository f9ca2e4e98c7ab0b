using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Editing;

/// <summary>A dot at its object's place. A click on it wins over whatever stands before it.</summary>
public sealed class OverlayPoint : OverlayMark
{
    private const float Margin = 5;

    /// <summary>In pixels of a window 1080 high.</summary>
    public float Radius = 10;
    public Color Color = Color.White;

    /// <summary>In pixels from its middle; none when the pointer is beside it.</summary>
    internal float? DistanceTo(in ScreenView view, Vector2 pointer)
    {
        var distance = Vector2.Distance(view.Project(Transform.Position), pointer);
        return view.IsAhead(Transform.Position) && distance <= (Radius + Margin) * ScreenView.Unit ? distance : null;
    }

    internal override void Draw(OverlayPen pen)
    {
        if (pen.View.IsAhead(Transform.Position)) pen.Disc(pen.View.Project(Transform.Position), Radius, Color);
    }
}
