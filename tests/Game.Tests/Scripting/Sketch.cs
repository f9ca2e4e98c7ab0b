/*
 * Builds script graphs from a short text, so that tests needn't spell out nodes or JSON. Graph
 * reads the words twice, first for nodes and then for links, so a link may stand before the nodes
 * it names. File wraps the result as the content of a script file.
 */
using Rollendra.Engine.App;
using Rollendra.Game.Core;
using Rollendra.Game.Scripting;

namespace Rollendra.Game.Tests.Scripting;

/// <summary>
/// Scripts in few words. "k:float=2" is a value, "Speed:@float=2" an attribute, "s:start" any other node by its key. "s>a>b" are run
/// links, "if.true>a" is a side path and "k.value>a.b" a data link, which gets its convertor by itself.
/// </summary>
internal static class Sketch
{
    public static List<Node> Graph(string text)
    {
        var nodes = new OrderedDictionary<string, Node>();
        var words = text.Split([' ', '\n'], StringSplitOptions.RemoveEmptyEntries);
        foreach (var word in words.Where(word => word.Contains(':')))
            if (word.Split(':', 2) is [var name, var kind]) nodes[name] = Make(name, kind);

        var editor = new ScriptGraphEditor { Graph = [.. nodes.Values] };
        foreach (var ends in words.Where(word => word.Contains('>')).Select(word => word.Split('>')))
        {
            // Pairs each end with the next: "s>a>b" gives s to a, then a to b.
            foreach (var (source, target) in ends.Zip(ends.Skip(1)))
            {
                var (from, to) = (source.Split('.'), target.Split('.'));
                var node = nodes[from[0]];
                // Checked first, because the source of a data link has a dot as well.
                if (to.Length > 1) editor.ConnectProperties(node, from[1], nodes[to[0]], to[1]);
                else if (from.Length > 1) node.AdditionalRunNodes.Add(new(nodes[to[0]], node.Runs.First(run => run.Name == from[1])));
                else node.NextRunNode = nodes[to[0]];
            }
        }

        // Goes through the serialized form, so the graph is as one loaded from a file.
        return Serializer.DeserializeGraph(Serializer.SerializeGraph(editor.Graph));
    }

    public static string File(string text) =>
        JsonUtils.ToJson(new Script { Nodes = Serializer.SerializeGraph(Graph(text)), Version = Application.Version })!;

    private static Node Make(string name, string kind)
    {
        // "=" decides on the attribute type, "@" only on the node type. "string=on" becomes
        // "t:attribute[string]" with the value "on".
        var parts = kind.TrimStart('@').Split('=', 2);
        var type = TypeSerializer.Deserialize(parts.Length > 1 ? $"t:attribute[{parts[0]}]" : $"t:{parts[0]}");
        var node = new Node { Name = name, Guid = name, Instance = (INode)Activator.CreateInstance(type)! };
        node.Type = node.Instance switch
        {
            ITrigger => NodeType.Trigger,
            IConstant => kind[0] == '@' ? NodeType.Attribute : NodeType.Value,
            _ => NodeType.Action,
        };
        Serializer.DeserializeValue(node, parts.ElementAtOrDefault(1));
        return node;
    }
}
