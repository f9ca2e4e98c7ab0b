namespace Rollendra.Game.Blocks;

/// <summary>Part of a group's definition: lists the inner attributes that every placed copy of the group can set for itself.</summary>
public sealed class ExposeFragment : BlockFragment
{
    private AdapterBindings bindings = new();

    public override string Name => "expose";
    public override IEnumerable<IBlockAttribute> Attributes => [BindingAttribute];
    public BlockAttribute<AdapterBindings> BindingAttribute { get; private set; } = null!;

    protected override void Awake()
    {
        BindingAttribute = new(() => bindings, value => bindings = value, "bindings");
        sync(BindingAttribute);
    }

    public static ExposeFragment Add(SceneObject block) => block.AddComponent<ExposeFragment>();

    /// <summary>The group's own fragment of this type or, if it has none, the first one in a group inside it.</summary>
    public static ExposeFragment? Of(SceneObject group)
    {
        var all = group.GetComponentsInChildren<ExposeFragment>();
        return all.FirstOrDefault(IsOwn) ?? all.FirstOrDefault();

        bool IsOwn(ExposeFragment expose)
        {
            if (expose.SceneObject == group) return true;
            for (var ancestor = expose.Transform.Parent!; ancestor != group.Transform; ancestor = ancestor.Parent!)
                if (ancestor.GetComponent<Block>() is { Group: true }) return false;
            return true;
        }
    }

    /// <summary>
    /// The GUID by which the group's bindings refer to a block inside it; null if they can't. A block has the same GUID in all copies of an
    /// inner group. If one of the group's own blocks has that GUID too, the bindings mean only that block.
    /// </summary>
    public static string? BindingGuidOf(SceneObject block, SceneObject group)
    {
        var guidsAroundBlock = block.GetComponent<BlockContext>()?.BlockGuidManager;
        if (guidsAroundBlock?.GetGuid(block) is not { } guid) return null;
        var guidsOfGroup = group.GetComponent<BlockContext>()?.BlockGuidManager;
        if (guidsAroundBlock == guidsOfGroup) return guid;

        var isTaken = guidsOfGroup?.GetGameObject(guid) is { IsAlive: true } other && other.Transform.IsChildOf(group.Transform);
        return isTaken ? null : guid;
    }

    /// <summary>Whether the group offers an attribute of a block inside it.</summary>
    /// <param name="key">The key of one attribute; null for any.</param>
    public bool Offers(SceneObject block, string? key = null)
    {
        if (BindingGuidOf(block, SceneObject) is not { } guid) return false;
        var bindingsOfBlock = bindings.CompositeBindings.SelectMany(composite => composite.Bindings).Where(binding => binding.Guid == guid);
        return bindingsOfBlock.Any(binding => key is null || binding.AttributeId == key);
    }

    /// <summary>Whether a block's offered attributes are shared with its twins: the same block in other copies of an inner group.</summary>
    public bool SharesOfferedWithTwins(SceneObject block)
    {
        if (!Offers(block)) return false;
        var guid = BindingGuidOf(block, SceneObject);
        return GetComponentsInChildren<BlockContext>()
            .Exists(other => other.SceneObject != block && BindingGuidOf(other.SceneObject, SceneObject) == guid);
    }

    /// <summary>For copied blocks: changes the bindings, which still name the originals, to the GUIDs of the copies.</summary>
    public void ReplaceGuids(IReadOnlyDictionary<string, string> newGuids)
    {
        foreach (var binding in bindings.CompositeBindings.SelectMany(composite => composite.Bindings))
            binding.Guid = newGuids.GetValueOrDefault(binding.Guid ?? "", binding.Guid!);
    }

    /// <summary>Binds a block that got a new GUID like its twins in other copies of its group, so that they still share values.</summary>
    public void BindLikeTwin(string twinsGuid, string newGuid)
    {
        foreach (var composite in bindings.CompositeBindings)
            foreach (var binding in composite.Bindings.FindAll(binding => binding.Guid == twinsGuid))
                composite.Bindings.Add(new AdapterBindings.Binding { Guid = newGuid, AttributeId = binding.AttributeId });
    }

    /// <summary>Removes the bindings of deleted blocks.</summary>
    public void RemoveBindings(IReadOnlySet<string> guids)
    {
        foreach (var composite in bindings.CompositeBindings) composite.Bindings.RemoveAll(binding => guids.Contains(binding.Guid ?? ""));
    }

    /// <summary>The group's own attributes, in the order in which their first inner attributes are found.</summary>
    public List<ExposedAttribute> GenerateAttributes()
    {
        var innerAttributes =
            new OrderedDictionary<AdapterBindings.CompositeBinding, List<(IBlockAttribute Attribute, BlockFragment Owner)>>();
        foreach (var fragment in GetComponentsInChildren<BlockFragment>())
        {
            if (BindingGuidOf(fragment.SceneObject, SceneObject) is not { } guid) continue;
            foreach (var (key, attribute) in fragment.ListAttributes())
            {
                if (FindComposite(guid, key) is not { } composite) continue;
                if (!innerAttributes.TryGetValue(composite, out var attributes)) innerAttributes[composite] = attributes = [];
                attributes.Add((attribute, fragment));
            }
        }

        return [.. innerAttributes.Select(entry => Wrap(entry.Key, entry.Value)).OfType<ExposedAttribute>()];
    }

    private AdapterBindings.CompositeBinding? FindComposite(string guid, string attributeKey) => bindings.CompositeBindings.Find(
        composite => composite.Bindings.Exists(binding => binding.Guid == guid && binding.AttributeId == attributeKey));

    /// <summary>Returns null if the inner attributes have different types: one may have changed its type after it was bound.</summary>
    private ExposedAttribute? Wrap(AdapterBindings.CompositeBinding composite, List<(IBlockAttribute Attribute, BlockFragment Owner)> inner)
    {
        var (first, owner) = inner[0];
        if (inner.Exists(other => other.Attribute.GetType() != first.GetType()))
        {
            logger?.LogError($"[{composite.Name}] of [{SceneObject.Name}] stands for attributes of different types.");
            return null;
        }

        var wrapper = ((IWrappable)first).Wrap(composite.Name, [.. inner.Select(entry => entry.Attribute)]);
        var blockAttributes = inner.SelectMany(entry => entry.Owner.InnerOf(entry.Attribute));
        return new ExposedAttribute(composite.Id ?? "", wrapper, owner.GetSerializer(first), [.. blockAttributes]);
    }

    /// <summary>One attribute that stands for several: it shows the first and writes to all.</summary>
    public static BlockAttribute<T> WrapComposite<T>(string name, IBlockAttribute[] attributes)
    {
        var inner = Array.ConvertAll(attributes, attribute => (BlockAttribute<T>)attribute);
        var wrapper = new BlockAttribute<T>(() => inner[0].Value, Write, name, inner[0].Modifier, inner[0].Params);
        foreach (var attribute in inner) attribute.OnValueChanged += _ => wrapper.TriggerOnValueChanged();
        return wrapper;

        void Write(T value)
        {
            foreach (var attribute in inner) attribute.Value = value;
        }
    }
}
