using System.Reflection;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Base class of fragments, which make up the editable behaviour of a block. A fragment creates its attributes when it wakes, and registers
/// those that levels store. Attribute names must not change, since stored levels contain them.
/// </summary>
public abstract class BlockFragment : Component, IBlockFragment
{
    /// <summary>
    /// The fragments that authors can add to any block, by name. Stored attribute keys begin with this name ("move_0_distance"), so loading
    /// a level knows which fragments a block needs.
    /// </summary>
    public static CaseInsensitiveDictionary<Func<SceneObject, Component>> DynamicComopnents { get; } = new()
    {
        ["move"] = MoveFragment.Add,
        ["rotate"] = RotateFragment.Add,
        ["rigidbody"] = AutoBindFragment.FromDynamic<RidigbodyBlock>("Rigidbody"),
        ["rotatemanual"] = RotateManualFragment.Add,
        ["movemanual"] = MoveManualFragment.Add,
        ["proximity"] = Proximity.Add,
        ["switchgrid"] = SwitchGrid.Add,
        ["fadematerial"] = FadeMaterialFragment.Add,
        ["disablecolliders"] = DisableCollidersFragment.Add,
        ["enableontrigger"] = EnableOnTriggerFragment.Add,
        ["wobbly"] = WobblyFragment.Add,
        ["physicmaterial"] = AutoBindFragment.FromDynamic<PhysicMaterialBlock>("PhysicMaterial"),
        ["shadow"] = AutoBindFragment.FromDynamic<ShadowBlock>("Shadow"),
        ["soundclip"] = AutoBindFragment.FromDynamic<SoundClip>("SoundClip"),
        ["wavedeformer"] = AutoBindFragment.FromDynamic<WaveDeformerBlock>("WaveDeformer"),
        ["expose"] = ExposeFragment.Add,
        ["scriptgraph"] = Scripting.ScriptGraphFragment.Add,
    };

    private static readonly Dictionary<(string Fragment, int Index, string Attribute), string> knownKeys = [];

    private readonly OrderedDictionary<IBlockAttribute, ITransformAttribute> serializers = [];

    [Stored] private bool dontDisable;
    private BlockGuidManager? givenGuids;

    protected MaterialProvider? materialManager;
    protected ScriptProvider? scriptProvider;
    protected ILogger? logger;

    /// <summary>Raised when all objects of the level exist, but no attribute is loaded yet.</summary>
    public event Action? OnBuildEvent;

    /// <summary>Raised when the whole level is loaded.</summary>
    public event Action? OnLoadedEvent;

    /// <summary>Whether this object's lamp stays on in the level editor.</summary>
    public bool DontDisable { get => dontDisable; set => dontDisable = value; }

    /// <summary>The stored attributes from the last call of Load(), in case the fragment has to load them again.</summary>
    public Dictionary<string, string> LoadedAttributes { get; private set; } = [];

    /// <summary>Maps GUIDs to the blocks of this level or group. Not cached, since the editor can move a block to another map.</summary>
    protected BlockGuidManager? guidManager => GetComponent<BlockContext>()?.BlockGuidManager ?? givenGuids;

    public bool Show => true;
    public abstract new string Name { get; }
    public virtual string ShowName => Name;
    public abstract IEnumerable<IBlockAttribute> Attributes { get; }
    public virtual IEnumerable<ITrigger> Triggers => [];
    public virtual IEnumerable<BlockAction> Actions => [];

    public virtual void OnBuild(bool isBuilder) => OnBuildEvent?.Invoke();

    public virtual void OnLoaded() => OnLoadedEvent?.Invoke();

    public void Setup(MaterialProvider? materialManager, ScriptProvider? scriptProvider, BlockGuidManager? guidManager, ILogger? logger)
    {
        this.materialManager = materialManager;
        this.scriptProvider = scriptProvider;
        givenGuids = guidManager;
        this.logger = logger;
    }

    /// <summary>The key under which the attribute is stored. Its form must not change, since it is in every stored level.</summary>
    public virtual string AttributeKey(int index, IBlockAttribute attribute)
    {
        // Cached, since thousands of blocks share a few hundred keys.
        var parts = (Name, index, attribute.Name);
        if (knownKeys.TryGetValue(parts, out var cached)) return cached;
        var key = $"{Name}_{index}_{attribute.Name}".Replace(" ", "").ToLowerInvariant();
        knownKeys[parts] = key;
        return key;
    }

    /// <summary>The attribute's current key. It changes if fragments of the same name are added or removed before this one.</summary>
    public string KeyOf(IBlockAttribute attribute) => AttributeKey(IndexAmongNamesakes(), attribute);

    /// <summary>The shown attributes by their keys.</summary>
    public Dictionary<string, IBlockAttribute> ListAttributes()
    {
        var fragmentIndex = IndexAmongNamesakes();
        var listed = new Dictionary<string, IBlockAttribute>();
        foreach (var attribute in Attributes) listed[AttributeKey(fragmentIndex, attribute)] = attribute;
        return listed;
    }

    /// <summary>The text that levels store for the attribute; null if there is nothing to store.</summary>
    public string? Save(IBlockAttribute attribute) =>
        attribute.ReadOnly || attribute.Value is not { } value ? null : Save(GetSerializer(attribute), value);

    public string? Save(ITransformAttribute serializer, object value) =>
        serializer.Serialize(value, new TransformContext(materialManager, guidManager));

    public virtual HashSet<string> Save(Dictionary<string, string> attributes) => Save(serializers.Keys, attributes);

    /// <summary>Writes the given attributes of this fragment to the block's stored attributes, and returns their keys.</summary>
    public HashSet<string> Save(IEnumerable<IBlockAttribute> ownAttributes, Dictionary<string, string> storedAttributes)
    {
        var fragmentIndex = IndexAmongNamesakes();
        var saved = new HashSet<string>();
        foreach (var attribute in ownAttributes)
        {
            if (Save(attribute) is not { } text) continue;
            var key = AttributeKey(fragmentIndex, attribute);
            storedAttributes[key] = text;
            saved.Add(key);
        }

        return saved;
    }

    /// <summary>Sets the registered attributes from the stored texts of the block, and returns the keys that it found.</summary>
    public virtual HashSet<string> Load(Dictionary<string, string> attributes)
    {
        LoadedAttributes = attributes;
        var fragmentIndex = IndexAmongNamesakes();
        var found = new HashSet<string>();

        // Loading a value may register further attributes. They are added at the end of the list, so this loop loads them too.
        for (var i = 0; i < serializers.Count; i++)
        {
            var (attribute, serializer) = serializers.GetAt(i);
            var key = AttributeKey(fragmentIndex, attribute);
            if (!attributes.TryGetValue(key, out var text)) continue;
            found.Add(key);
            try
            {
                attribute.Value = Load(serializer, text, attribute.Value);
            }
            catch (Exception error)
            {
                logger?.LogError(error,
                    $"Failed to deserialize [{serializer.GetType().Name}] in [{key} / {GetType().Name} / {SceneObject.Name}]");
            }
        }

        return found;
    }

    public object? Load(IBlockAttribute attribute, string value, object? original) => Load(GetSerializer(attribute), value, original);

    public object? Load(ITransformAttribute serializer, string value, object? original) =>
        serializer.Deserialize(value, new TransformContext(materialManager, guidManager, original));

    /// <summary>Returns the converter between the attribute's value and its stored text.</summary>
    internal virtual ITransformAttribute GetSerializer(IBlockAttribute attribute) => serializers[attribute];

    /// <summary>Returns the attributes that the given one sets: usually just itself, but a group can combine several.</summary>
    internal virtual IBlockAttribute[] InnerOf(IBlockAttribute attribute) => [attribute];

    /// <summary>Whether the key is one of this fragment's, and its stored text can be discarded.</summary>
    internal virtual bool IsObsolete(string key, string text)
    {
        var fragmentIndex = IndexAmongNamesakes();
        var context = new TransformContext(materialManager, guidManager);
        return serializers.Any(entry => AttributeKey(fragmentIndex, entry.Key) == key && !entry.Value.IsWorthKeeping(text, context));
    }

    /// <summary>Registers an attribute that levels store.</summary>
    protected void sync<T>(BlockAttribute<T> attribute) => sync(attribute, typeof(T));

    protected void sync(IBlockAttribute attribute, Type type) => syncAttr(attribute, TransformUtils.GetTransform(type));

    /// <summary>Registers an attribute that isn't stored in the usual text form of its type.</summary>
    protected void syncAttr(IBlockAttribute attribute, ITransformAttribute transform) => serializers[attribute] = transform;

    protected void Unsync(IBlockAttribute attribute) => serializers.Remove(attribute);

    /// <summary>Creates and registers an attribute for a property, which must be readable and writable.</summary>
    protected IBlockAttribute CreateAttributeFromProperty(
        string name, PropertyInfo property, object instance, AttributeModifier modifier, Dictionary<string, string> parameters)
    {
        var attribute = PropertyBinder.For(property).Bind(instance, name, modifier, parameters);
        sync(attribute, property.PropertyType);
        return attribute;
    }

    /// <summary>Creates an input to which a trigger of another block can be connected. The caller has to register it with sync().</summary>
    protected BlockAttribute<Trigger> trigger(Action<object?> action, string name) => CreateInput<Trigger>(action, name);

    /// <summary>Creates an input for triggers that send a number. The caller has to register it with sync().</summary>
    protected BlockAttribute<ValueTrigger<float>> valueTrigger(Action<float> action, string name) =>
        CreateInput<ValueTrigger<float>>(value => action((float)value!), name);

    /// <summary>Creates an attribute whose value is the connected trigger. The action runs whenever that trigger fires.</summary>
    private BlockAttribute<T> CreateInput<T>(Action<object?> action, string name) where T : class, ITrigger
    {
        T? connected = null;
        return new BlockAttribute<T>(() => connected!, Connect, name);

        void Connect(T? trigger)
        {
            if (connected is not null) connected.OnObjectValueChanged -= Run;
            connected = trigger;
            if (connected is not null) connected.OnObjectValueChanged += Run;
        }

        void Run(object? value)
        {
            if (IsAlive) action(value);
        }
    }

    /// <summary>This fragment's index among the block's fragments of the same name.</summary>
    protected int IndexAmongNamesakes()
    {
        var index = 0;
        foreach (var component in SceneObject.Components)
        {
            if (ReferenceEquals(component, this)) break;
            if (component is BlockFragment other && other.Name == Name) index++;
        }

        return index;
    }
}
