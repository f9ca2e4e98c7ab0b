namespace Rollendra.Game.Inspector;

/// <summary>What a point's other handle does while one is dragged.</summary>
public enum AlignMode
{
    None,

    /// <summary>Points the opposite way and keeps its length.</summary>
    Align,
    Mirror,
}
