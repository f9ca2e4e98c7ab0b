namespace Rollendra.Game.Blocks;

/// <summary>Base of fragments that add their attributes one by one. The inspector lists them in this order.</summary>
public abstract class ListedFragment : BlockFragment
{
    private readonly List<IBlockAttribute> attributes = [];

    public override IEnumerable<IBlockAttribute> Attributes => [.. attributes];

    /// <param name="name">Must not change, since it is in every stored level.</param>
    protected void AddAttribute<T>(string name, Func<T> get, Action<T> set) => AddAttribute(new BlockAttribute<T>(get, set, name));

    protected void AddAttribute<T>(BlockAttribute<T> attribute)
    {
        sync(attribute);
        attributes.Add(attribute);
    }

    /// <summary>Adds an input that receives numbers from another block's trigger. Only one trigger can be connected at a time.</summary>
    protected void AddValueInput(string name, Action<float> follow) => AddAttribute(valueTrigger(follow, name));

    protected void RemoveAttributes()
    {
        foreach (var attribute in attributes) Unsync(attribute);
        attributes.Clear();
    }
}
