namespace Rollendra.Game.Blocks;

/// <summary>A fragment that offers values of its block's components one by one, in the order in which authors see them.</summary>
public abstract class ListedFragment : BlockFragment
{
    private readonly List<IBlockAttribute> attributes = [];

    public override IEnumerable<IBlockAttribute> Attributes => [.. attributes];

    /// <param name="name">Part of every stored level.</param>
    protected void Offer<T>(string name, Func<T> get, Action<T> set) => Offer(new BlockAttribute<T>(get, set, name));

    protected void Offer<T>(BlockAttribute<T> attribute)
    {
        sync(attribute);
        attributes.Add(attribute);
    }

    /// <summary>An input that follows the number of one trigger of another block at a time.</summary>
    protected void OfferValueInput(string name, Action<float> follow) => Offer(valueTrigger(follow, name));

    /// <summary>Takes back all that was offered.</summary>
    protected void Withdraw()
    {
        foreach (var attribute in attributes) Unsync(attribute);
        attributes.Clear();
    }
}
