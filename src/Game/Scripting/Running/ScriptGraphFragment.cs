using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Scripting.Nodes;

namespace Rollendra.Game.Scripting;

/// <summary>Gives a block one of the level's scripts, and offers the script's attribute nodes as attributes of that block.</summary>
public sealed class ScriptGraphFragment : BlockFragment
{
    /// <summary>The name of the attribute that holds the script.</summary>
    public const string GraphName = "graph";

    private readonly List<IBlockAttribute> graphParameters = [];
    [Stored] private RuntimeGraphBlock runtimeGraphBlock = null!;
    private string? scriptName;

    public BlockAttribute<Script> GraphAttribute { get; private set; } = null!;

    public override string Name => "scriptgraph";
    public override string ShowName => scriptName ?? Name;
    public override IEnumerable<IBlockAttribute> Attributes => [.. graphParameters, GraphAttribute];
    public override IEnumerable<BlockAction> Actions => [new("EDIT GRAPH", EditGraph)];

    public static ScriptGraphFragment Add(SceneObject block) => block.AddComponent<ScriptGraphFragment>();

    /// <summary>Returns a function that gives a block a fragment with this script.</summary>
    public static Func<SceneObject, Component> FromGraph(string scriptName) => block =>
    {
        var context = block.GetComponent<BlockContext>()!;
        var resources = context.ResourceManager!;
        var fragment = Add(block);
        try
        {
            fragment.Setup(resources.MaterialProvider, resources.ScriptProvider, context.BlockGuidManager, context.Logger);
            fragment.GraphAttribute.Value = new Script { Name = scriptName };
            return fragment;
        }
        catch
        {
            DestroyNow(fragment);
            throw;
        }
    };

    /// <summary>
    /// Whether a block can store a value of the node's type. It can't store sounds, or values that are declared as object. Such a node
    /// stays empty, but the script still runs.
    /// </summary>
    public static bool CanOffer(Node attribute) => TransformUtils.IsSupported(((IConstant)attribute.Instance).ValueType);

    /// <summary>Gives the block a script. After a failure, it keeps the one that it had.</summary>
    public void SetupGraph(string scriptName)
    {
        var script = scriptProvider?.Scripts.GetValueOrDefault(scriptName)
            ?? throw new KeyNotFoundException($"Script [{scriptName}] does not exist.");
        var size = Serializer.SizeOf(script.Nodes);
        if (!LevelBudget.Current.TryReserveOrKeep(this, BudgetKind.ScriptNodes, size, scriptName)) return;

        var graph = Serializer.DeserializeGraph(script.Nodes);
        this.scriptName = scriptName;
        runtimeGraphBlock.ScriptName = scriptName;
        runtimeGraphBlock.Graph = graph;
        UpdateAttributes(graph);
    }

    /// <summary>Attributes whose name and type stay the same keep the values that the block has for them.</summary>
    public void UpdateAttributes(IEnumerable<Node> valueNodes)
    {
        var valuesBefore = graphParameters.ToLookup(attribute => attribute.Name, attribute => attribute.Value);
        graphParameters.Clear();
        foreach (var node in valueNodes.Where(node => node.Type == NodeType.Attribute && CanOffer(node)))
        {
            var property = node.Instance.GetType().GetProperty(nameof(GetAttribute<>.AttributeValue))!;

            // If the value goes to a single input, the inspector shows the attribute as that input wants it.
            var modifier = node.Outgoing is [var onlyLink] ? onlyLink.ToField.Modifier : AttributeModifier.None;
            var attribute = CreateAttributeFromProperty(node.Name ?? "", property, node.Instance, modifier, []);
            graphParameters.Add(attribute);
            var keptValue = valuesBefore[attribute.Name].FirstOrDefault(property.PropertyType.IsInstanceOfType);
            attribute.Value = keptValue ?? attribute.Value;
        }
    }

    /// <summary>A script's attribute needs another key if it has the same name as the attribute that holds the script.</summary>
    public override string AttributeKey(int index, IBlockAttribute attribute)
    {
        var key = base.AttributeKey(index, attribute);
        return attribute != GraphAttribute && key == base.AttributeKey(index, GraphAttribute) ? key + "_value" : key;
    }

    /// <summary>Saves only the present attributes. Those of an earlier script are still registered, but couldn't be loaded again.</summary>
    public override HashSet<string> Save(Dictionary<string, string> attributes) => Save(Attributes, attributes);

    /// <summary>While the script can't be loaded, all the block's values for it are kept, since its attributes are unknown.</summary>
    internal override bool IsObsolete(string key, string text)
    {
        if (base.IsObsolete(key, text)) return true;
        if (scriptName is null) return false;

        var isKeyOfThisFragment = key.StartsWith($"{Name}_{FindIndex()}_", StringComparison.Ordinal);
        return isKeyOfThisFragment && !CanRead(key, text);
    }

    protected override void Awake()
    {
        runtimeGraphBlock ??= SceneObject.AddComponent<RuntimeGraphBlock>();
        runtimeGraphBlock.Enabled = Enabled;
        GraphAttribute = new(() => new Script { Name = scriptName }, script => SetupGraph(script.Name!), GraphName);
        sync(GraphAttribute);
    }

    protected override void OnEnable() => runtimeGraphBlock.Enabled = true;

    protected override void OnDisable() => runtimeGraphBlock.Enabled = false;

    protected override void OnDestroy() => DestroyNow(runtimeGraphBlock);

    /// <summary>Whether the script has an attribute with this key, and the text is a value for it.</summary>
    private bool CanRead(string key, string text)
    {
        if (!ListAttributes().TryGetValue(key, out var attribute)) return false;
        try
        {
            Load(attribute, text, attribute.Value);
            return true;
        }
        catch (Exception)
        {
            // The attribute's type has changed since the value was stored.
            return false;
        }
    }

    private void EditGraph() => EditScripts.Open(GetComponent<BlockContext>()!.ResourceManager!, scriptName);
}
