namespace Rollendra.Game.Blocks;

/// <summary>Gives a placed copy of a group its own values for the attributes that the group offers.</summary>
public sealed class ConnectorFragment : BlockFragment
{
    public const string FragmentName = "connector";

    private List<ExposedAttribute> attribs = [];

    /// <summary>The values that the group's definition gives to the inner attributes.</summary>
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
            foreach (var exposed in OfferedMaterials)
                exposed.Attribute.OnObjectValueChanged += _ => GetComponent<CompositeRenderFragment>()?.ResetUnstorable();
        }
    }

    public IEnumerable<ExposedAttribute> OfferedMaterials => attribs.Where(exposed => exposed.Transform is RendererBase);

    /// <summary>Whether an author has changed materials of this copy. Until then, their stored texts are saved unchanged.</summary>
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

    private void Apply(Connectors list)
    {
        stored = list;
        ApplyValues(list);
    }

    /// <summary>The attribute that this copy offers under the id of a binding.</summary>
    public IBlockAttribute? Find(string id) => attribs.Find(exposed => exposed.Id == id)?.Attribute;

    /// <summary>Adds the offered attributes that the list lacks, with their present values.</summary>
    public void InitConnectors(Connectors list)
    {
        foreach (var exposed in attribs)
            if (list.Find(exposed.Id) == null && TextToStore(exposed) is { } text)
                list.ConnectorList.Add(new Connector { AttributeId = exposed.Id, Value = text });
    }

    /// <summary>Updates the values of all offered attributes. All other values are kept, since the group may offer them again.</summary>
    public void SaveValues(Connectors list)
    {
        foreach (var exposed in attribs)
            if (list.Find(exposed.Id) is { } connector) connector.Value = TextToStore(exposed);
    }

    /// <summary>
    /// Sets the inner attributes. Materials come last, because a model has no slots for them until it is loaded. If one attribute fails,
    /// the others are still set before the error is thrown.
    /// </summary>
    public void ApplyValues(Connectors list)
    {
        Exception? failure = null;
        foreach (var exposed in attribs.OrderBy(exposed => exposed.Transform is RendererBase))
        {
            if (list.Find(exposed.Id)?.Value is not { } text) continue;
            try
            {
                var value = Load(exposed.Transform, text, exposed.Attribute.Value);
                if (exposed.Transform is RendererBase) GetComponent<CompositeRenderFragment>()!.ShowStored(exposed, (MaterialMap[])value!);
                else exposed.Attribute.Value = value;
            }
            catch (Exception error)
            {
                failure ??= error;
            }
        }

        GetComponent<CompositeRenderFragment>()?.ShowSubstitutes();
        if (failure != null) throw new FormatException(failure.Message, failure);
    }

    /// <summary>
    /// The text to store for an offered attribute; null leaves the value to the group's definition. That is needed for references to blocks
    /// inside the group, which have no GUID outside it, and for inner attributes with different values, which one text would make equal. If
    /// this copy has cleared a reference, the text is empty, since null would bring back the definition's reference.
    /// </summary>
    private string? TextToStore(ExposedAttribute exposed)
    {
        if (exposed.Transform is RendererBase)
        {
            var unchangedText = HasChangedMaterials ? null : stored.Find(exposed.Id)?.Value;
            return unchangedText ?? GetComponent<CompositeRenderFragment>()!.Serialize(exposed);
        }

        var values = ValuesOf(exposed);
        var innerTexts = values.Select(value => value is null ? null : Save(exposed.Transform, value)).Distinct();
        if (innerTexts.Count() > 1) return null;
        if (Save(exposed.Attribute) is { } text) return text;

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
        /// <summary>The id of the binding.</summary>
        public string AttributeId = "";

        /// <summary>null leaves the value to the group's definition.</summary>
        public string? Value;
    }
}
