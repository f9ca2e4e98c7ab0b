namespace Rollendra.Game.Objects;

/// <summary>What a ball looks and sounds like, and how it breaks.</summary>
public abstract class Skin : Component
{
    /// <summary>The ball that wears the skin.</summary>
    public GameEntity? Player { get; private set; }

    /// <summary>Called once, right after the skin was made.</summary>
    public virtual void Attach(GameEntity entity)
    {
        Player = entity;
        OnAttached();
    }

    public void Detach() => OnDetached();

    protected abstract void OnAttached();

    /// <summary>Another skin takes its place.</summary>
    protected abstract void OnDetached();
}
