namespace Rollendra.Game.Inspector;

/// <summary>What the opposite handle of a curve's point does while one handle is dragged.</summary>
public enum AlignMode
{
    None,

    /// <summary>Points the opposite way and keeps its length.</summary>
    Align,
    Mirror,
}
