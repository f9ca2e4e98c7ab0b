using Newtonsoft.Json;
using Rollendra.Game.Data;

namespace Rollendra.Game.Scripting;

/// <summary>A visual script as its file holds it.</summary>
public sealed class Script : IVersion
{
    /// <summary>The name of the file without its extension.</summary>
    [JsonIgnore] public string? Name { get; set; }
    public List<NodeData> Nodes { get; set; } = [];
    public Version? Version { get; set; }

    public override string? ToString() => Name;
}

/// <summary>A node with the links that start at it.</summary>
public sealed class NodeData
{
    public string? Name;

    /// <summary>"t:" and the key of the node's class.</summary>
    public string? Id;

    /// <summary>The node's id within its file.</summary>
    public string? Guid;
    public Vector2 Position;

    /// <summary>A constant's value, in the format in which blocks store their attributes.</summary>
    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)] public string? Value;
    public NodeType Type;

    /// <summary>The node that runs after this one.</summary>
    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)] public string? NextNodeGuid;
    public List<RunDataLink> RunNodeGuids = [];
    public List<NodeDataLink> Connections = [];

    public bool ShouldSerializeRunNodeGuids() => RunNodeGuids.Count > 0;
    public bool ShouldSerializeConnections() => Connections.Count > 0;
}

/// <summary>A link that carries a value from an output of its node to an input of another node.</summary>
public sealed class NodeDataLink
{
    public string? Node;
    public string? From;
    public string? To;
    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)] public string? Convertor;
}

/// <summary>A link from a run socket of its node to the first node of a side path.</summary>
public sealed class RunDataLink
{
    public string? Node;
    public string? Field;
}
