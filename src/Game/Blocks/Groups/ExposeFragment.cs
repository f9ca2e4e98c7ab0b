namespace Rollendra.Game.Blocks;

/// <summary>Part of a group's definition: lists the attributes of inner blocks that authors can set for each placed group.</summary>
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

    /// <summary>Returns the group's own fragment of this type or, if it has none, the first one of a nested group.</summary>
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
    /// Returns the GUID by which the group's bindings refer to an inner block. Returns null for a block of a nested group if one of the
    /// outer group's own blocks has the same GUID, because the bindings then mean that one.
    /// </summary>
    public static string? BindingGuidOf(SceneObject block, SceneObject group)
    {
        var blockGuids = block.GetComponent<BlockContext>()?.BlockGuidManager;
        if (blockGuids?.GetGuid(block) is not { } guid) return null;
        var groupGuids = group.GetComponent<BlockContext>()?.BlockGuidManager;
        if (blockGuids == groupGuids) return guid;

        // The block belongs to a nested group. Each instance of that has its own GUID map, in which the block has the same GUID.
        var isTaken = groupGuids?.GetGameObject(guid) is { IsAlive: true } other && other.Transform.IsChildOf(group.Transform);
        return isTaken ? null : guid;
    }

    /// <summary>Whether the group exposes an attribute of the given inner block.</summary>
    /// <param name="key">The attribute's key; null for any attribute of the block.</param>
    public bool Exposes(SceneObject block, string? key = null)
    {
        if (BindingGuidOf(block, SceneObject) is not { } guid) return false;
        var bindingsOfBlock = bindings.CompositeBindings.SelectMany(composite => composite.Bindings).Where(binding => binding.Guid == guid);
        return bindingsOfBlock.Any(binding => key is null || binding.AttributeId == key);
    }

    /// <summary>Whether exposed attributes of the block also set the same block in other instances of its nested group.</summary>
    public bool SharesExposedWithOtherInstances(SceneObject block)
    {
        if (!Exposes(block)) return false;
        var guid = BindingGuidOf(block, SceneObject);
        return GetComponentsInChildren<BlockContext>()
            .Exists(other => other.SceneObject != block && BindingGuidOf(other.SceneObject, SceneObject) == guid);
    }

    /// <summary>Called after blocks got new GUIDs, for example because they were copied: changes the bindings to these.</summary>
    public void ReplaceGuids(IReadOnlyDictionary<string, string> newGuids)
    {
        foreach (var binding in bindings.CompositeBindings.SelectMany(composite => composite.Bindings))
            binding.Guid = newGuids.GetValueOrDefault(binding.Guid ?? "", binding.Guid!);
    }

    /// <summary>Makes exposed attributes that set all blocks with a shared GUID also set the one that got a new GUID.</summary>
    public void CopyBindings(string sharedGuid, string newGuid)
    {
        foreach (var composite in bindings.CompositeBindings)
            foreach (var binding in composite.Bindings.FindAll(binding => binding.Guid == sharedGuid))
                composite.Bindings.Add(new AdapterBindings.Binding { Guid = newGuid, AttributeId = binding.AttributeId });
    }

    /// <summary>Removes the bindings of deleted blocks.</summary>
    public void RemoveBindings(IReadOnlySet<string> guids)
    {
        foreach (var composite in bindings.CompositeBindings) composite.Bindings.RemoveAll(binding => guids.Contains(binding.Guid ?? ""));
    }

    /// <summary>Creates the exposed attributes. They are sorted by the position of their first inner attribute in the hierarchy.</summary>
    public List<ExposedAttribute> GenerateAttributes()
    {
        var innerByComposite =
            new OrderedDictionary<AdapterBindings.CompositeBinding, List<(IBlockAttribute Attribute, BlockFragment Owner)>>();
        foreach (var fragment in GetComponentsInChildren<BlockFragment>())
        {
            if (BindingGuidOf(fragment.SceneObject, SceneObject) is not { } guid) continue;
            foreach (var (key, attribute) in fragment.ListAttributes())
            {
                if (FindComposite(guid, key) is not { } composite) continue;
                if (!innerByComposite.ContainsKey(composite)) innerByComposite[composite] = [];
                innerByComposite[composite].Add((attribute, fragment));
            }
        }

        // OfType() skips the null results.
        return [.. innerByComposite.Select(entry => Combine(entry.Key, entry.Value)).OfType<ExposedAttribute>()];
    }

    private AdapterBindings.CompositeBinding? FindComposite(string guid, string attributeKey) => bindings.CompositeBindings.Find(
        composite => composite.Bindings.Exists(binding => binding.Guid == guid && binding.AttributeId == attributeKey));

    /// <summary>
    /// Combines inner attributes into one exposed attribute. Returns null if their types differ, which happens if an inner block was
    /// changed after the attributes were combined.
    /// </summary>
    private ExposedAttribute? Combine(
        AdapterBindings.CompositeBinding composite, List<(IBlockAttribute Attribute, BlockFragment Owner)> inner)
    {
        var (first, owner) = inner[0];
        if (inner.Exists(other => other.Attribute.GetType() != first.GetType()))
        {
            logger?.LogError($"[{composite.Name}] of [{SceneObject.Name}] stands for attributes of different types.");
            return null;
        }

        var wrapper = ((IWrappable)first).Wrap(composite.Name, [.. inner.Select(entry => entry.Attribute)]);

        // Attributes of a nested group are replaced by the block attributes that they set.
        var blockAttributes = inner.SelectMany(entry => entry.Owner.InnerOf(entry.Attribute));
        return new ExposedAttribute(composite.Id ?? "", wrapper, owner.GetSerializer(first), [.. blockAttributes]);
    }

    /// <summary>Creates an attribute that reads from the first of several attributes and writes to all of them.</summary>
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
