using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Scripting.Nodes;

namespace Rollendra.Game.Scripting;

/// <summary>Gives a block one of the level's scripts, and offers the script's attribute nodes as attributes of that block.</summary>
public sealed class ScriptGraphFragment : BlockFragment
{
    /// <summary>Of the attribute that names the script.</summary>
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

    /// <summary>Makes fragments that have this script already.</summary>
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

    /// <summary>A block can't hold a sound, or a value of no certain type. Such a node stays empty; its script still runs.</summary>
    public static bool CanOffer(Node attribute) => TransformUtils.IsSupported(((IConstant)attribute.Instance).ValueType);

    /// <summary>After a failure the block keeps the script that it had.</summary>
    public void SetupGraph(string scriptName)
    {
        var script = scriptProvider?.Scripts.GetValueOrDefault(scriptName)
            ?? throw new KeyNotFoundException($"Script [{scriptName}] does not exist.");
        var size = Serializer.SizeOf(script.Nodes);
        if (!LevelBudget.Current.TryExchange(this, BudgetKind.ScriptNodes, size, scriptName)) return;

        var graph = Serializer.DeserializeGraph(script.Nodes);
        this.scriptName = scriptName;
        runtimeGraphBlock.ScriptName = scriptName;
        runtimeGraphBlock.Graph = graph;
        UpdateAttributes(graph);
    }

    /// <summary>The block's values stay for attributes that keep their name and type.</summary>
    public void UpdateAttributes(IEnumerable<Node> valueNodes)
    {
        var before = graphParameters.ToLookup(attribute => attribute.Name, attribute => attribute.Value);
        graphParameters.Clear();
        foreach (var node in valueNodes.Where(node => node.Type == NodeType.Attribute && CanOffer(node)))
        {
            var property = node.Instance.GetType().GetProperty(nameof(GetAttribute<>.AttributeValue))!;
            var modifier = node.Outgoing is [var only] ? only.ToField.Modifier : AttributeModifier.None;
            var attribute = CreateAttributeFromProperty(node.Name ?? "", property, node.Instance, modifier, []);
            graphParameters.Add(attribute);
            attribute.Value = before[attribute.Name].FirstOrDefault(property.PropertyType.IsInstanceOfType) ?? attribute.Value;
        }
    }

    /// <summary>A value of the script may be named like the attribute that names the script.</summary>
    public override string AttributeKey(int index, IBlockAttribute attribute)
    {
        var key = base.AttributeKey(index, attribute);
        return attribute != GraphAttribute && key == base.AttributeKey(index, GraphAttribute) ? key + "_value" : key;
    }

    /// <summary>The attributes of an earlier script are still registered, but the next load wouldn't know their keys.</summary>
    public override HashSet<string> Save(Dictionary<string, string> attributes) => Save(Attributes, attributes);

    /// <summary>While the script can't be loaded, nobody knows which of the block's values it has.</summary>
    internal override bool Outdates(string key, string text) => base.Outdates(key, text)
        || (scriptName is not null && key.StartsWith($"{Name}_{FindIndex()}_", StringComparison.Ordinal) && !CanRead(key, text));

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
            // The value has another type by now.
            return false;
        }
    }

    private void EditGraph() => EditScripts.Open(GetComponent<BlockContext>()!.ResourceManager!, scriptName);
}
