using Newtonsoft.Json;
using Rollendra.Game.Scripting;

namespace Rollendra.Game.Data;

/// <summary>A visual script before 1.4.10.</summary>
public sealed class GraphData_1_4_9
{
    [JsonIgnore] public string? Name;
    public List<NodeData_1_4_9?> Nodes = [];

    /// <summary>The type is object, so that an invalid version doesn't make the whole script unreadable.</summary>
    public object? Version;
}

/// <summary>A script node before 1.4.10. Actions were saved without a type, and NextNodeGuid was called RunNodeGuid.</summary>
public sealed class NodeData_1_4_9
{
    public string? Name;
    public string? Id;
    public string? Guid;
    public Vector2 Position;
    public string? Value;
    public NodeType Type;
    public string? RunNodeGuid;

    /// <summary>Doesn't exist in the old format. Only present if a script in the new format lacks its version.</summary>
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
