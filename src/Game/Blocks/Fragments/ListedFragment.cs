namespace Rollendra.Game.Blocks;

/// <summary>A fragment that offers values of its block's components one by one, in the order in which authors see them.</summary>
public abstract class ListedFragment : BlockFragment
{
    private readonly List<IBlockAttribute> attributes = [];

    public override IEnumerable<IBlockAttribute> Attributes => [.. attributes];

    /// <param name="name">Must not change, since it is in every stored level.</param>
    protected void Offer<T>(string name, Func<T> get, Action<T> set) => Offer(new BlockAttribute<T>(get, set, name));

    protected void Offer<T>(BlockAttribute<T> attribute)
    {
        sync(attribute);
        attributes.Add(attribute);
    }

    /// <summary>An input that gets the numbers of another block's trigger. Only one trigger can be connected at a time.</summary>
    protected void OfferValueInput(string name, Action<float> follow) => Offer(valueTrigger(follow, name));

    /// <summary>Removes all attributes that were offered.</summary>
    protected void Withdraw()
    {
        foreach (var attribute in attributes) Unsync(attribute);
        attributes.Clear();
    }
}
