/*
 * Checks the file side of scripts: types written as keys, the documents of node classes, and the
 * way from JSON to a graph of nodes and back. JsonUtils turns text into records,
 * Serializer.DeserializeGraph turns records into linked nodes, and SerializeGraph goes the other
 * way. The tests compare the two ends or look at the links in between. The numbers of types and
 * node classes are fixed here, so adding a type means changing them too.
 */
using Newtonsoft.Json.Linq;
using Rollendra.Game.Core;
using Rollendra.Game.Scripting;
using Rollendra.Game.Scripting.Nodes;
using Xunit;

namespace Rollendra.Game.Tests.Scripting;

public class ScriptFileTests
{
    [Fact]
    public void Every_type_key_can_be_read_back()
    {
        // Raise this for a new type.
        Assert.Equal(109, TypeSerializer.SupportedTypes.Count);
        // Two types with the same key would fail here, because the key can lead back to only one
        // of them.
        Assert.All(TypeSerializer.Types, type => Assert.Equal(type, TypeSerializer.Deserialize(TypeSerializer.Serialize(type))));
        // Spaces are ignored when a key is read, but the key written below has none.
        Assert.Equal(typeof(GetAttribute<float>), TypeSerializer.Deserialize("t: attribute [ float ]"));
        Assert.Equal("t:dictionary[string,list[int]]", TypeSerializer.Serialize(typeof(Dictionary<string, List<int>>)));
    }

    [Fact]
    public void The_document_of_every_node_class_names_all_its_sockets()
    {
        // Raise this for a new node class.
        Assert.Equal(84, TypeSerializer.NodeClasses.Count());
        foreach (var type in TypeSerializer.NodeClasses)
        {
            // The line for "toClone" begins with "<b>To Clone</b>".
            var socketLines = NodeDocuments.Read(type).Split('\n').Where(line => line.StartsWith("<b>"));
            // "<b>To Clone</b>" gives "toclone", which matches the field "toClone" in lower case.
            // A line with "<b>" but no "</b>" makes the range throw.
            var describedSockets = socketLines
                .Select(line => line["<b>".Length..line.IndexOf("</b>")].Replace(" ", "").ToLowerInvariant());

            var fields = NodeFields.Of(type);
            Assert.All([.. fields.Inputs, .. fields.Outputs, .. fields.Runs],
                socket => Assert.Contains(socket.Name.ToLowerInvariant(), describedSockets));
        }
    }

    [Fact]
    public void Saving_a_loaded_script_gives_the_same_file()
    {
        // The nodes cover a next step, a side path, a data link with a convertor, and a name that
        // is null.
        const string file = """
            { "Nodes": [
              { "Name": "Go", "Id": "t:start", "Guid": "a", "Position": { "x": 1.5, "y": -2.0 }, "Type": "Trigger", "NextNodeGuid": "b" },
              { "Name": null, "Id": "t:for", "Guid": "b", "Position": { "x": 0.0, "y": 0.0 }, "Type": "Action",
                "RunNodeGuids": [{ "Node": "d", "Field": "iteration" }], "Connections": [{ "Node": "d", "From": "i", "To": "object" }] },
              { "Name": "Count", "Id": "t:attribute[float]", "Guid": "c", "Position": { "x": 0.0, "y": 0.0 }, "Value": "3.9",
                "Type": "Attribute", "Connections": [{ "Node": "b", "From": "value", "To": "count", "Convertor": "t:float_int" }] },
              { "Name": "Print", "Id": "t:print", "Guid": "d", "Position": { "x": 0.0, "y": 0.0 }, "Type": "Action" }
            ], "Version": "1.5.0" }
            """;
        var script = JsonUtils.FromJson<Script>(file)!;

        var graph = Serializer.DeserializeGraph(script.Nodes);
        script.Nodes = Serializer.SerializeGraph(graph);

        // Parsing evens out the white space only. The order of the members still counts, and so
        // does a member that is missing or added.
        Assert.Equal(JToken.Parse(file).ToString(), JToken.Parse(JsonUtils.ToJson(script)!).ToString());
        // The graph keeps the order of the records, so index 0 is the trigger "Go".
        var (loop, count, print) = (graph[1], graph[2], graph[3]);
        Assert.Same(print, ((For)loop.Instance).iteration);
        Assert.Same(loop, print.PreviousRunNode);
        Assert.Same(count.Outgoing[0], loop.Incomming[0]);
    }

    [Fact]
    public void A_repeated_guid_is_replaced_in_the_node_and_its_links()
    {
        var graph = ScriptNotation.Parse("s:start p:print s>p");
        // The notation uses names as guids, so now both nodes have the guid "s". The link still
        // holds the node itself, which is why it can be written with the new guid.
        graph[1].Guid = "s";

        var records = Serializer.SerializeGraph(graph);

        Assert.Matches("^[0-9a-f]{8}$", records[1].Guid);
        Assert.Equal(records[1].Guid, records[0].NextNodeGuid);
    }

    /// <summary>
    /// The namespace, library and version in an old name don't matter. "Ease" means the node class
    /// as an id, but the type in Engine.Maths as a type argument.
    /// </summary>
    [Theory]
    [InlineData("Old.Scripts.Add", typeof(Add))]
    [InlineData("Old.GetAttribute`1[[System.Single, lib, Version=4.0.0.0]]", typeof(GetAttribute<float>))]
    [InlineData("Old.Ease", typeof(Ease))]
    [InlineData("Old.GetAttribute`1[[Old.Ease, lib, Version=1.0.0.0]]", typeof(GetAttribute<Engine.Maths.Ease>))]
    public void Class_names_in_older_files_are_understood(string id, Type type) =>
        Assert.IsType(type, Serializer.DeserializeGraph([new NodeData { Id = id, Guid = "a" }])[0].Instance);

    /// <summary>
    /// Keys and field names are case-sensitive: "t:Add" and "Result" are refused, although "t:add"
    /// and "result" exist.
    /// </summary>
    [Theory]
    [InlineData("'Id':'t:Add'", "Type [Add] not supported.")]
    [InlineData("'Id':'System.Diagnostics.Process'", "not supported")]
    [InlineData("'Id':'t:gameobject'", "isn't a node")]
    [InlineData("'Id':'t:attribute[float'", "isn't a node")]
    [InlineData("'Id':'t:attribute[add]'", "not supported")]
    [InlineData("'Id':'t:add','Type':'Trigger'", "isn't a trigger")]
    [InlineData("'Id':'t:add','Type':'Attribute'", "isn't a constant")]
    [InlineData("'Id':'t:add','NextNodeGuid':'b'", "No node has the guid [b].")]
    [InlineData("'Id':'t:add'},{'Guid':'a','Id':'t:add'", "Two nodes")]
    [InlineData("'Id':'t:add','Connections':[{'Node':'a','From':'Result','To':'a'}]", "Cannot find field with the name [Result] in")]
    [InlineData("'Id':'t:ontriggerenter','Connections':[{'Node':'a','From':'collider','To':'context'}]", "Cannot find field")]
    [InlineData("'Id':'t:add','Connections':[{'Node':'a','From':'result','To':'a','Convertor':'t:add'}]", "isn't a convertor")]
    public void Invalid_nodes_are_refused(string members, string message)
    {
        // The members complete a record with the guid "a". The row with "},{" closes that record
        // early and opens a second one with the same guid.
        var nodes = JsonUtils.FromJson<List<NodeData>>($"[{{'Guid':'a',{members}}}]")!;
        Assert.Contains(message, Assert.ThrowsAny<Exception>(() => Serializer.DeserializeGraph(nodes)).Message);
    }

    /// <summary>
    /// Without a limit on the depth, reading this recursively could overflow the stack, which would
    /// end the whole test run instead of failing one test.
    /// </summary>
    [Fact]
    public void Deeply_nested_types_are_refused() => Assert.Throws<ArgumentException>(() =>
        TypeSerializer.Deserialize("t:" + string.Concat(Enumerable.Repeat("list[", 100_000)) + "int" + new string(']', 100_000)));
}
