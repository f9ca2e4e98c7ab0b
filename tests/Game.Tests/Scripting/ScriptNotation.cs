using Rollendra.Engine.App;
using Rollendra.Game.Core;
using Rollendra.Game.Scripting;

namespace Rollendra.Game.Tests.Scripting;

/// <summary>
/// Makes scripts from a short notation. Its words stand for nodes and their links:
/// <code>
/// s:start       a node with the name "s" and the type key "start"
/// k:float=2     a constant; with "@" before its type, an attribute that each block can set
/// s>a>b         s runs first, then a, then b
/// if.true>a     a begins the side path "true" of the node "if"
/// k.value>a.b   the output "value" of k goes to the input "b" of a
/// </code>
/// </summary>
internal static class ScriptNotation
{
    public static List<Node> Parse(string text)
    {
        var words = text.Split([' ', '\n'], StringSplitOptions.RemoveEmptyEntries);
        var nodes = new OrderedDictionary<string, Node>();
        foreach (var parts in words.Where(word => word.Contains(':')).Select(word => word.Split(':', 2)))
            nodes[parts[0]] = MakeNode(name: parts[0], typeAndValue: parts[1]);

        var editor = new ScriptGraphEditor { Graph = [.. nodes.Values] };
        foreach (var chain in words.Where(word => word.Contains('>')).Select(word => word.Split('>')))
            foreach (var (from, to) in chain.Zip(chain.Skip(1))) Link(from.Split('.'), to.Split('.'));

        // Loading also sets the links back to the previous nodes.
        return Serializer.DeserializeGraph(Serializer.SerializeGraph(editor.Graph));

        void Link(string[] from, string[] to)
        {
            var (fromNode, toNode) = (nodes[from[0]], nodes[to[0]]);
            var isDataLink = to.Length > 1;
            var isSidePath = from.Length > 1;
            if (isDataLink) editor.ConnectProperties(fromNode, from[1], toNode, to[1]);
            else if (isSidePath) fromNode.AdditionalRunNodes.Add(new(toNode, fromNode.Runs.First(run => run.Name == from[1])));
            else fromNode.NextRunNode = toNode;
        }
    }

    /// <summary>The content of a script file.</summary>
    public static string ToFileContent(string text) =>
        JsonUtils.ToJson(new Script { Nodes = Serializer.SerializeGraph(Parse(text)), Version = Application.Version })!;

    private static Node MakeNode(string name, string typeAndValue)
    {
        var isAttribute = typeAndValue.StartsWith('@');
        var parts = typeAndValue.TrimStart('@').Split('=', 2);
        var value = parts.ElementAtOrDefault(1);
        var type = TypeSerializer.Deserialize(value is null ? $"t:{parts[0]}" : $"t:attribute[{parts[0]}]");
        var node = new Node { Name = name, Guid = name, Instance = (INode)Activator.CreateInstance(type)! };
        node.Type = node.Instance switch
        {
            ITrigger => NodeType.Trigger,
            IConstant => isAttribute ? NodeType.Attribute : NodeType.Value,
            _ => NodeType.Action,
        };
        Serializer.DeserializeValue(node, value);
        return node;
    }
}
