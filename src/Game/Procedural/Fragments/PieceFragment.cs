using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>
/// Adds the parameters of a piece to the attributes of its block. While a level is loading, the piece is built only once, after all values
/// are set. Later each change rebuilds it.
/// </summary>
public abstract class PieceFragment<T> : BlockFragment where T : ProceduralBase
{
    /// <summary>Returns a reference to a field, through which its value is read and written.</summary>
    protected delegate ref V Field<V>();

    private readonly List<IBlockAttribute> attributes = [];
    private bool loaded;

    protected T block { get; private set; } = null!;

    public override IEnumerable<IBlockAttribute> Attributes => [.. attributes];

    /// <summary>True if the mesh depends on the block's scale, because the pattern keeps its size when the block is stretched.</summary>
    protected virtual bool DependsOnScale => false;

    protected override void Awake()
    {
        block = GetComponent<T>()!;
        AddAttributes();
        if (DependsOnScale && GetComponent<TransformFragment>() is { } fragment) fragment.Scale.OnValueChanged += _ => Rebuild();
    }

    /// <summary>Adds all parameters, in the order in which authors see them. Stored levels contain their names.</summary>
    protected abstract void AddAttributes();

    protected void AddAttribute<V>(string name, Field<V> field) => AddAttribute(name, () => field(), value => field() = value);

    /// <summary>Adds an attribute to the block. Each change of its value rebuilds the piece.</summary>
    protected void AddAttribute<V>(string name, Func<V> get, Action<V> set)
    {
        var attribute = new BlockAttribute<V>(get, value =>
        {
            set(value);
            Rebuild();
        }, name);

        // Registers the attribute, so that its value is stored in levels.
        sync(attribute);
        attributes.Add(attribute);
    }

    protected void Rebuild()
    {
        if (loaded && block.IsAlive) block.Build();
    }

    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        var loadedKeys = base.Load(attributes);
        loaded = true;
        Rebuild();
        return loadedKeys;
    }
}
