namespace Rollendra.Game.Objects;

/// <summary>A trigger volume that applies the slime effect to balls that enter it.</summary>
public sealed class SlimeEffectOnTouch : EntityTrigger
{
    public bool Sticky { get; set; } = true;

    public event Action? OnTouched;

    protected override void OnEnter(GameEntity entity)
    {
        if (!Sticky || !entity.Alive) return;
        entity.ApplyEffect("slime");
        OnTouched?.Invoke();
    }
}
