namespace Rollendra.Game.Objects;

/// <summary>Which values of a ball an effect multiplies.</summary>
public enum BuffType { Speed }

/// <summary>A temporary state of a ball, such as dizziness. The ball's <see cref="GameEntity"/> ends it when its time is over.</summary>
public abstract class Effect : Component
{
    public string id = "";

    /// <summary>How long the effect lasts after it was last applied, in seconds of game time.</summary>
    public float duration;
    public BuffType buff;
    public float buffMultiplier = 1;

    /// <summary>How often the effect was applied.</summary>
    public int iteration;

    public string Id => id;
    public float Duration => duration;
    public BuffType Buff => buff;
    public float BuffMultiplier => buffMultiplier;

    /// <summary>Called once, when the effect begins.</summary>
    public virtual void OnAttached(GameEntity entity)
    {
    }

    /// <summary>Called each time the effect is applied, including the first.</summary>
    public virtual void OnTriggered(GameEntity entity)
    {
    }

    public virtual void OnDetached(GameEntity entity)
    {
    }
}
