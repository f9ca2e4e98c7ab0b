namespace Rollendra.Engine.Ui;

public enum TextAlign { Left, Center, Right }

public enum VerticalAlign { Top, Middle, Bottom }

/// <summary>What happens to a line that is longer than the label.</summary>
public enum TextOverflow
{
    /// <summary>The line sticks out.</summary>
    Show,

    /// <summary>The line ends in an ellipsis.</summary>
    CutEnd,

    /// <summary>The line begins with an ellipsis, so that its end stays readable.</summary>
    CutStart,
}
