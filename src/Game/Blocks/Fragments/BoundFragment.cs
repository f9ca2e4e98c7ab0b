namespace Rollendra.Game.Blocks;

/// <summary>Offers the values of one component, as soon as the fragment is awake and the component is known.</summary>
public abstract class BoundFragment<T> : ListedFragment where T : Component
{
    [Stored] private T? bound;
    private bool awake;

    protected T? Bound
    {
        get => bound;
        set
        {
            bound = value;
            if (awake) OfferAnew();
        }
    }

    /// <summary>Adds a component to a block, and the fragment that offers its values.</summary>
    protected static Component Add<TComponent, TFragment>(SceneObject block)
        where TComponent : T, new() where TFragment : BoundFragment<T>, new()
    {
        var component = block.AddComponent<TComponent>();
        block.AddComponent<TFragment>().Bound = component;
        return component;
    }

    protected abstract void Offer(T component);

    protected override void Awake()
    {
        awake = true;
        OfferAnew();
    }

    private void OfferAnew()
    {
        Withdraw();
        if (bound is not null) Offer(bound);
    }
}
