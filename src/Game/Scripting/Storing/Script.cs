using Newtonsoft.Json;
using Rollendra.Game.Data;

namespace Rollendra.Game.Scripting;

/// <summary>A visual script, as it is stored in its JSON file.</summary>
public sealed class Script : IVersion
{
    /// <summary>The name of the file without its extension.</summary>
    [JsonIgnore] public string? Name { get; set; }
    public List<NodeData> Nodes { get; set; } = [];
    public Version? Version { get; set; }

    public override string? ToString() => Name;
}

/// <summary>Record of a node in a script file, with the links that start at the node.</summary>
public sealed class NodeData
{
    public string? Name;

    /// <summary>Type of the node: the prefix "t:" and a key from <see cref="TypeSerializer"/>.</summary>
    public string? Id;

    /// <summary>Identifies the node within its file.</summary>
    public string? Guid;
    public Vector2 Position;

    /// <summary>Value of a constant, in the same format as the attributes of blocks.</summary>
    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)] public string? Value;
    public NodeType Type;

    /// <summary>The node that runs after this one.</summary>
    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)] public string? NextNodeGuid;

    /// <summary>Links to the branches of the node, such as the body of a loop.</summary>
    public List<RunDataLink> RunNodeGuids = [];

    /// <summary>Data links from the outputs of the node.</summary>
    public List<NodeDataLink> Connections = [];

    public bool ShouldSerializeRunNodeGuids() => RunNodeGuids.Count > 0;
    public bool ShouldSerializeConnections() => Connections.Count > 0;
}

/// <summary>A data link: passes the value of the output From to the input To of another node.</summary>
public sealed class NodeDataLink
{
    public string? Node;
    public string? From;
    public string? To;
    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)] public string? Convertor;
}

/// <summary>A link to the first node of a branch, such as the body of a loop. <c>Field</c> is the socket where the branch starts.</summary>
public sealed class RunDataLink
{
    public string? Node;
    public string? Field;
}
