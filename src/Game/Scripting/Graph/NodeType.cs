namespace Rollendra.Game.Scripting;

/// <summary>What a node is in its script. Stored by name.</summary>
public enum NodeType
{
    None,
    Action,

    /// <summary>Begins a run.</summary>
    Trigger,

    /// <summary>A constant that the block offers as one of its attributes.</summary>
    Attribute,

    /// <summary>A constant that only the script knows.</summary>
    Value,
}
