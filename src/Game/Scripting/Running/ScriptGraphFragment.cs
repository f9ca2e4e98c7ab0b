using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Scripting.Nodes;

namespace Rollendra.Game.Scripting;

/// <summary>Adds a script to a block. The attribute nodes of the script become attributes of the block.</summary>
public sealed class ScriptGraphFragment : BlockFragment
{
    /// <summary>The name of the attribute that holds the script.</summary>
    public const string GraphName = "graph";

    /// <summary>The attributes of the block that belong to attribute nodes of the script.</summary>
    private readonly List<IBlockAttribute> graphParameters = [];
    [Stored] private RuntimeGraphBlock runtimeGraphBlock = null!;
    private string? scriptName;

    public BlockAttribute<Script> GraphAttribute { get; private set; } = null!;

    public override string Name => "scriptgraph";
    public override string ShowName => scriptName ?? Name;
    public override IEnumerable<IBlockAttribute> Attributes => [.. graphParameters, GraphAttribute];
    public override IEnumerable<BlockAction> Actions => [new("EDIT GRAPH", EditGraph)];

    public static ScriptGraphFragment Add(SceneObject block) => block.AddComponent<ScriptGraphFragment>();

    /// <summary>Returns a function that adds this script to a block.</summary>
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
    /// Whether a block can store values for an attribute node. This isn't possible for sounds and for the type object. Such nodes don't
    /// become attributes and stay empty, but the script still runs.
    /// </summary>
    public static bool CanStoreValue(Node attribute) => TransformUtils.IsSupported(((IConstant)attribute.Instance).ValueType);

    /// <summary>Sets the script of the block. If that fails, the block keeps its current script.</summary>
    public void SetupGraph(string scriptName)
    {
        var script = scriptProvider?.Scripts.GetValueOrDefault(scriptName)
            ?? throw new KeyNotFoundException($"Script [{scriptName}] does not exist.");
        var size = Serializer.SizeOf(script.Nodes);
        if (!LevelBudget.Current.TryChangeReservation(this, BudgetKind.ScriptNodes, size, scriptName)) return;

        var graph = Serializer.DeserializeGraph(script.Nodes);
        this.scriptName = scriptName;
        runtimeGraphBlock.ScriptName = scriptName;
        runtimeGraphBlock.Graph = graph;
        UpdateAttributes(graph);
    }

    /// <summary>Creates the attributes for the attribute nodes. Old attributes with the same name and type pass on their value.</summary>
    public void UpdateAttributes(IEnumerable<Node> nodes)
    {
        var oldValues = graphParameters.ToLookup(attribute => attribute.Name, attribute => attribute.Value);
        graphParameters.Clear();
        foreach (var node in nodes.Where(node => node.Type == NodeType.Attribute && CanStoreValue(node)))
        {
            // The value of an attribute node is a property of its instance, which is a GetAttribute<T>.
            var property = node.Instance.GetType().GetProperty(nameof(GetAttribute<>.AttributeValue))!;

            // If the node is linked to a single input, that input determines how the inspector shows the attribute.
            var modifier = node.Outgoing is [var onlyLink] ? onlyLink.ToField.Modifier : AttributeModifier.None;
            var attribute = CreateAttributeFromProperty(node.Name ?? "", property, node.Instance, modifier, parameters: []);
            graphParameters.Add(attribute);
            var oldValue = oldValues[attribute.Name].FirstOrDefault(property.PropertyType.IsInstanceOfType);
            attribute.Value = oldValue ?? attribute.Value;
        }
    }

    /// <summary>Adds a suffix to the key if an attribute of the script has the same name as <see cref="GraphAttribute"/>.</summary>
    public override string AttributeKey(int index, IBlockAttribute attribute)
    {
        var key = base.AttributeKey(index, attribute);
        return attribute != GraphAttribute && key == base.AttributeKey(index, GraphAttribute) ? key + "_value" : key;
    }

    /// <summary>
    /// Only saves the attributes of the current script. Those of previous scripts are still registered, but a saved value for them would
    /// never be loaded.
    /// </summary>
    public override HashSet<string> Save(Dictionary<string, string> attributes) => Save(Attributes, attributes);

    /// <summary>If the script couldn't be loaded, its attributes are unknown, so none of the stored values is obsolete.</summary>
    internal override bool IsObsolete(string key, string text)
    {
        if (base.IsObsolete(key, text)) return true;
        if (scriptName is null) return false;

        var isKeyOfThisFragment = key.StartsWith($"{Name}_{IndexAmongNamesakes()}_", StringComparison.Ordinal);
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

    /// <summary>Whether the script has an attribute with this key, and the text can be deserialized for it.</summary>
    private bool CanRead(string key, string text)
    {
        if (!ListAttributes().TryGetValue(key, out var attribute)) return false;
        try
        {
            // This only deserializes the text. It doesn't change the attribute.
            _ = Load(attribute, text, original: attribute.Value);
            return true;
        }
        catch (Exception)
        {
            // The type of the attribute has changed since the value was stored.
            return false;
        }
    }

    private void EditGraph() => EditScripts.Open(GetComponent<BlockContext>()!.ResourceManager!, scriptName);
}
