using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Editing;

/// <summary>A dot at its object's position. It can be clicked even if something stands in front of it.</summary>
public sealed class OverlayPoint : OverlayMark
{
    /// <summary>How far beside the dot a click still counts.</summary>
    private const float Margin = 5;

    /// <summary>In pixels, for a window that is 1080 pixels high.</summary>
    public float Radius = 10;
    public Color Color = Color.White;

    /// <summary>Returns the pointer's distance from the middle of the dot, in pixels. Null if the pointer isn't on the dot.</summary>
    internal float? HitTest(in ScreenView view, Vector2 pointer)
    {
        var distance = Vector2.Distance(view.Project(Transform.Position), pointer);
        var isOnDot = view.IsAhead(Transform.Position) && distance <= (Radius + Margin) * ScreenView.Unit;
        return isOnDot ? distance : null;
    }

    internal override void Draw(OverlayPen pen)
    {
        if (pen.View.IsAhead(Transform.Position)) pen.Disc(pen.View.Project(Transform.Position), Radius, Color);
    }
}
