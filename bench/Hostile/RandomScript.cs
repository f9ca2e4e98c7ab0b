/*
 * Builds a random script as a graph of nodes and returns it as JSON. Write starts paths at
 * triggers, AddPath chains actions behind them, and Add links each input to a node that Source
 * finds or makes, which can lead back to Add for further nodes. Editor and finished collect the
 * nodes of one script, so each script needs an instance of its own.
 */
using System.Globalization;
using Rollendra.Engine.App;
using Rollendra.Engine.Audio;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Scripting;
using Rollendra.Game.Scripting.Nodes;
using Random = System.Random;

namespace Rollendra.Bench;

/// <summary>Throws a script together from the whole table of nodes, linked so that it runs, with values both sane and absurd.</summary>
internal sealed class RandomScript(Random random)
{
    public const string Sound = "sounds/tick.ogg";

    /// <summary>How many nodes in a row may get their inputs from further nodes; beyond that, inputs get constant values.</summary>
    private const int Deepest = 3;

    private static readonly Type[] triggers = [.. TypeSerializer.NodeClasses.Where(typeof(ITrigger).IsAssignableFrom)];

    /// <summary>
    /// An open generic type can't be instantiated, so generic nodes are left out of the table and
    /// some are added with fixed type arguments.
    /// </summary>
    private static readonly Type[] actions =
    [
        .. TypeSerializer.NodeClasses.Where(type => !type.IsGenericType).Except(triggers),
        typeof(AddComponent<AudioSource>),
        typeof(GetComponent<Engine.Graphics.Renderer>),
        typeof(GetComponent<Engine.Physics.Collider>),
        typeof(Property<float>),
        typeof(Property<SceneObject>),
    ];

    private readonly ScriptGraphEditor editor = new();

    /// <summary>Nodes whose outputs can be used without creating a cycle.</summary>
    private readonly List<Node> finished = [];

    /// <param name="number">Selects the first action, so that successive numbers try all actions in turn.</param>
    public string Write(int number)
    {
        // The first path starts at one of two fixed triggers and tries the numbered action. Each
        // trigger of the table then adds a further path with a chance of one half.
        AddPath(Add(random.Next(2) == 0 ? typeof(FrameTrigger) : typeof(StartTrigger), 0), actions[number % actions.Length]);
        foreach (var trigger in triggers.Where(_ => random.Next(2) == 0)) AddPath(Add(trigger, 0), Pick(actions));
        return JsonUtils.ToJson(new Script { Nodes = Serializer.SerializeGraph(editor.Graph), Version = Application.Version })!;
    }

    private void AddPath(Node last, Type first)
    {
        // Appends one to six actions: the given one first, then random ones.
        for (var (left, type) = (random.Next(1, 7), first); left > 0; left--, type = Pick(actions))
        {
            var next = Add(type, 0);
            last.NextRunNode = next;
            // Each side branch gets a single action, which isn't continued.
            foreach (var side in next.Runs) next.AdditionalRunNodes.Add(new RunConnection(Add(Pick(actions), 0), side));
            last = next;
        }
    }

    private Node Add(Type type, int depth)
    {
        var node = Make(type, triggers.Contains(type) ? NodeType.Trigger : NodeType.Action);
        foreach (var input in node.Inputs)
        {
            // An input whose type has no source stays unconnected.
            if (Source(input.Type, depth) is not { } source) continue;
            var output = source.Outputs.FirstOrDefault(output => input.Type.IsAssignableFrom(output.Type)) ?? source.Outputs[0];
            editor.ConnectProperties(source, output, node, input);
        }

        // Added only after its inputs are linked, so neither the node nor anything that feeds it
        // can take it as a source. This keeps the graph free of cycles.
        finished.Add(node);
        return node;
    }

    private Node? Source(Type type, int depth)
    {
        var known = finished.FindAll(node => Gives(node, type));
        if (known.Count > 0 && random.Next(3) == 0) return Pick(known);

        // Each action is instantiated just to see its outputs.
        var makers = actions.Where(action => Gives(new Node { Instance = (INode)Activator.CreateInstance(action)! }, type)).ToList();
        var isObject = typeof(EngineObject).IsAssignableFrom(type);
        // Objects come from a new node three times in four, since they can't be typed as text;
        // other values do so once in four.
        if (makers.Count > 0 && depth < Deepest && random.Next(4) < (isObject ? 3 : 1)) return Add(Pick(makers), depth + 1);
        if (isObject) return Add(typeof(CurrentObject), depth + 1);
        if (Text(type) is not { } text) return null;

        // The constant isn't added to finished, so it feeds this one input only.
        var value = Make(typeof(GetAttribute<>).MakeGenericType(type), random.Next(4) == 0 ? NodeType.Attribute : NodeType.Value);
        Serializer.DeserializeValue(value, text);
        return value;
    }

    private static bool Gives(Node node, Type type) => node.Outputs.Any(output => type.IsAssignableFrom(output.Type));

    private Node Make(Type type, NodeType kind)
    {
        // The count serves as a unique name as long as nodes are only added: n0, n1 and so on.
        var name = $"n{editor.Graph.Count}";
        editor.Graph.Add(new Node { Name = name, Guid = name, Type = kind, Instance = (INode)Activator.CreateInstance(type)! });
        return editor.Graph[^1];
    }

    /// <summary>A value as an author would store it, or null if the type can't be typed.</summary>
    private string? Text(Type type)
    {
        if (type.IsEnum) return Pick(Enum.GetNames(type));
        if (type == typeof(bool)) return Pick(["True", "False"]);
        if (type == typeof(int)) return Pick(["0", "1", "5", "-1", "3000", "2147483647"]);
        if (type == typeof(string)) return Pick([Sound, Sound, "_Color", Pick(Extremes.Texts)]);
        // Gives the number of components, so a Vector3 becomes something like "0.5,1e38,-0.2".
        // Zero means that the type has no text form.
        var numbers = type == typeof(float) ? 1 : type == typeof(Vector2) ? 2 : type == typeof(Vector3) ? 3 : 0;
        return numbers == 0 ? null : string.Join(',', Enumerable.Range(0, numbers).Select(_ => Number()));
    }

    /// <summary>
    /// One in three is extreme, the others lie between -1 and 3. The invariant culture keeps the
    /// decimal point apart from the commas between components.
    /// </summary>
    private string Number() =>
        random.Next(3) == 0 ? Pick(Extremes.Numbers) : (random.NextSingle() * 4 - 1).ToString(CultureInfo.InvariantCulture);

    private T Pick<T>(IReadOnlyList<T> all) => all[random.Next(all.Count)];
}
