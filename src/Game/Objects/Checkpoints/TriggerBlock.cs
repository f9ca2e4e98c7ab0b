namespace Rollendra.Game.Objects;

/// <summary>A volume that tells whenever a ball comes in or goes out.</summary>
public sealed class TriggerBlock : PreciseTrigger<GameEntity>
{
    public event Action? OnEnterEvent;
    public event Action? OnExitEvent;

    protected override void OnEnter(GameEntity occupant) => OnEnterEvent?.Invoke();

    protected override void OnExit(GameEntity occupant) => OnExitEvent?.Invoke();
}
