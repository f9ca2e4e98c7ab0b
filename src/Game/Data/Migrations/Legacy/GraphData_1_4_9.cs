using Newtonsoft.Json;
using Rollendra.Game.Scripting;

namespace Rollendra.Game.Data;

/// <summary>A visual script before 1.4.10.</summary>
public sealed class GraphData_1_4_9
{
    [JsonIgnore] public string? Name;
    public List<NodeData_1_4_9?> Nodes = [];

    /// <summary>Read as any type, so that a version that makes no sense doesn't make the whole script unreadable.</summary>
    public object? Version;
}

/// <summary>An old node: an action had no type, and the link to the next node had another name.</summary>
public sealed class NodeData_1_4_9
{
    public string? Name;
    public string? Id;
    public string? Guid;
    public Vector2 Position;
    public string? Value;
    public NodeType Type;
    public string? RunNodeGuid;

    /// <summary>Not part of the old form: only found in a script of the present form whose version is missing.</summary>
    public string? NextNodeGuid;
    public List<RunDataLink> RunNodeGuids = [];
    public List<NodeDataLink> Connections = [];

    public NodeData create() => new()
    {
        Name = Name,
        Id = Id,
        Guid = Guid,
        Position = Position,
        Value = Value,
        Type = Type == NodeType.None ? NodeType.Action : Type,
        NextNodeGuid = RunNodeGuid ?? NextNodeGuid,
        RunNodeGuids = RunNodeGuids,
        Connections = Connections,
    };
}
