namespace Rollendra.Game.Blocks;

/// <summary>Base of fragments for editing one component. Adds the attributes once the fragment is awake and the component set.</summary>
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
            if (awake) RecreateAttributes();
        }
    }

    /// <summary>Adds a component to a block, and the fragment with its attributes.</summary>
    protected static Component Add<TComponent, TFragment>(SceneObject block)
        where TComponent : T, new() where TFragment : BoundFragment<T>, new()
    {
        var component = block.AddComponent<TComponent>();
        block.AddComponent<TFragment>().Bound = component;
        return component;
    }

    /// <summary>Called when the component is available or has changed, to add its attributes.</summary>
    protected abstract void AddAttributes(T component);

    protected override void Awake()
    {
        awake = true;
        RecreateAttributes();
    }

    private void RecreateAttributes()
    {
        RemoveAttributes();
        if (bound is not null) AddAttributes(bound);
    }
}
