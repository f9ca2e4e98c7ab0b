using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>
/// Offers the parameters of a piece as attributes of its block. Loading builds the piece once, however many values there are; after
/// that each change builds it anew.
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
        OfferAll();
        if (DependsOnScale && GetComponent<TransformFragment>() is { } fragment) fragment.Scale.OnValueChanged += _ => Rebuild();
    }

    /// <summary>Offers each parameter, in the order in which authors see them. Their names are part of stored levels.</summary>
    protected abstract void OfferAll();

    protected void Offer<V>(string name, Field<V> field) => Offer(name, () => field(), value => field() = value);

    /// <summary>Adds an attribute to the block. Each time its value changes, the piece is built anew.</summary>
    protected void Offer<V>(string name, Func<V> get, Action<V> set)
    {
        var attribute = new BlockAttribute<V>(get, value =>
        {
            set(value);
            Rebuild();
        }, name);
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
