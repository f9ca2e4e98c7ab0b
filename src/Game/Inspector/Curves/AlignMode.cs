namespace Rollendra.Game.Inspector;

/// <summary>What the opposite handle of a curve's point does while one handle is dragged.</summary>
public enum AlignMode
{
    None,

    /// <summary>The opposite handle points in the opposite direction, but keeps its length.</summary>
    Align,

    /// <summary>The opposite handle points in the opposite direction and gets the same length.</summary>
    Mirror,
}
