namespace Rollendra.Game.Scripting;

/// <summary>The kind of a node. Script files store its name.</summary>
public enum NodeType
{
    None,
    Action,

    /// <summary>Starts a run path when an event occurs.</summary>
    Trigger,

    /// <summary>A constant that is shown as an attribute of the block. Each block with the script can have its own value.</summary>
    Attribute,

    /// <summary>A constant that has the same value for all blocks with the script.</summary>
    Value,
}
