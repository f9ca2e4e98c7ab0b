namespace Rollendra.Game.Blocks;

/// <summary>Holds the values that one placed group has for its exposed attributes, in place of those from the group's definition.</summary>
public sealed class ConnectorFragment : BlockFragment
{
    public const string FragmentName = "connector";

    private List<ExposedAttribute> attribs = [];

    /// <summary>The values of the inner attributes in the group's definition.</summary>
    private Dictionary<ExposedAttribute, List<object?>> definedValues = [];
    private Connectors stored = new();
    private ExposeFragment? target;

    public override string Name => FragmentName;
    public override IEnumerable<IBlockAttribute> Attributes => attribs.Select(exposed => exposed.Attribute);

    public ExposeFragment? Target
    {
        get => target;
        set
        {
            target = value;
            attribs = value?.GenerateAttributes() ?? [];
            definedValues = attribs.ToDictionary(exposed => exposed, ValuesOf);
            foreach (var exposed in ExposedMaterials)
                exposed.Attribute.OnObjectValueChanged += _ => GetComponent<CompositeRenderFragment>()?.RevertUnsavable();
        }
    }

    public IEnumerable<ExposedAttribute> ExposedMaterials => attribs.Where(exposed => exposed.HoldsMaterials);

    /// <summary>Whether an author has changed materials of this placed group. Until then, their stored texts are saved unchanged.</summary>
    public bool HasChangedMaterials { get; set; }

    public static bool IsOwnKey(string key) => key.StartsWith(FragmentName + "_", StringComparison.Ordinal);

    protected override void Awake() => sync(new BlockAttribute<Connectors>(Collect, Apply, "connector"));

    internal override ITransformAttribute GetSerializer(IBlockAttribute attribute) =>
        attribs.Find(exposed => exposed.Attribute == attribute)?.Transform ?? base.GetSerializer(attribute);

    internal override IBlockAttribute[] InnerOf(IBlockAttribute attribute) =>
        attribs.Find(exposed => exposed.Attribute == attribute)!.Inner;

    private Connectors Collect()
    {
        InitConnectors(stored);
        SaveValues(stored);
        return stored;
    }

    private void Apply(Connectors connectors)
    {
        stored = connectors;
        ApplyValues(connectors);
    }

    /// <summary>Returns the exposed attribute with the given id; null if the group doesn't expose it.</summary>
    public IBlockAttribute? Find(string id) => attribs.Find(exposed => exposed.Id == id)?.Attribute;

    /// <summary>Adds an entry with the current value for each exposed attribute that has none yet.</summary>
    public void InitConnectors(Connectors connectors)
    {
        foreach (var exposed in attribs)
            if (connectors.Find(exposed.Id) == null && TextToStore(exposed) is { } text)
                connectors.ConnectorList.Add(new Connector { AttributeId = exposed.Id, Value = text });
    }

    /// <summary>Updates the entries of all exposed attributes. Others are kept, since the group may expose them again later.</summary>
    public void SaveValues(Connectors connectors)
    {
        foreach (var exposed in attribs)
            if (connectors.Find(exposed.Id) is { } connector) connector.Value = TextToStore(exposed);
    }

    /// <summary>Sets the exposed attributes to the stored values. If one fails, the others are set before the error is thrown.</summary>
    public void ApplyValues(Connectors connectors)
    {
        Exception? firstError = null;

        // Materials come last, because a model has no slots for them until it is loaded.
        foreach (var exposed in attribs.OrderBy(exposed => exposed.HoldsMaterials))
        {
            if (connectors.Find(exposed.Id)?.Value is not { } text) continue;
            try
            {
                var value = Load(exposed.Transform, text, exposed.Attribute.Value);
                if (exposed.HoldsMaterials) GetComponent<CompositeRenderFragment>()!.ApplyExposed(exposed, (MaterialMap[])value!);
                else exposed.Attribute.Value = value;
            }
            catch (Exception error)
            {
                firstError ??= error;
            }
        }

        GetComponent<CompositeRenderFragment>()?.ShowFallbacks();
        if (firstError != null) throw new FormatException(firstError.Message, firstError);
    }

    /// <summary>Returns the text to store for an exposed attribute; null to use the value from the group's definition.</summary>
    private string? TextToStore(ExposedAttribute exposed)
    {
        if (exposed.HoldsMaterials)
        {
            var unchangedText = HasChangedMaterials ? null : stored.Find(exposed.Id)?.Value;
            return unchangedText ?? GetComponent<CompositeRenderFragment>()!.Serialize(exposed);
        }

        // If the inner attributes have different values, storing one of them would make all the same.
        var values = ValuesOf(exposed);
        var innerTexts = values.Select(value => value is null ? null : Save(exposed.Transform, value)).Distinct();
        if (innerTexts.Count() > 1) return null;
        if (Save(exposed.Attribute) is { } text) return text;

        // The reference was cleared, or it points to a block inside the group, which has no GUID in the level. Store "" only if it was
        // cleared: null restores the reference from the group's definition.
        var isCleared = !ReferenceEquals(values[0], definedValues[exposed][0]);
        return isCleared ? "" : null;
    }

    private static List<object?> ValuesOf(ExposedAttribute exposed) => [.. exposed.Inner.Select(inner => inner.Value)];

    public sealed class Connectors
    {
        public List<Connector> ConnectorList = [];

        public Connector? Find(string id) => ConnectorList.Find(connector => connector.AttributeId == id);
    }

    public sealed class Connector
    {
        /// <summary>Refers to <see cref="ExposedAttribute.Id"/>.</summary>
        public string AttributeId = "";

        /// <summary>The stored value; null to use the value from the group's definition.</summary>
        public string? Value;
    }
}
