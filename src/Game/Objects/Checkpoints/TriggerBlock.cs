namespace Rollendra.Game.Objects;

/// <summary>A trigger volume that raises an event whenever a ball enters or leaves.</summary>
public sealed class TriggerBlock : PreciseTrigger<GameEntity>
{
    public event Action? OnEnterEvent;
    public event Action? OnExitEvent;

    protected override void OnEnter(GameEntity occupant) => OnEnterEvent?.Invoke();

    protected override void OnExit(GameEntity occupant) => OnExitEvent?.Invoke();
}
