namespace Rollendra.Engine.Ui;

public enum TextAlign { Left, Center, Right }

public enum VerticalAlign { Top, Middle, Bottom }

/// <summary>What happens to a line that is too long for its place.</summary>
public enum TextOverflow
{
    /// <summary>It sticks out.</summary>
    Show,

    /// <summary>It ends in an ellipsis.</summary>
    CutEnd,

    /// <summary>It begins with an ellipsis, so that the end stays readable.</summary>
    CutStart,
}
