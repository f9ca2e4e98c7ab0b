namespace Rollendra.Game.Objects;

/// <summary>A volume that tells whenever a ball comes in or goes out.</summary>
public sealed class TriggerBlock : PreciseTrigger<GameEntity>
{
    public event Action OnEnterEvent = static () => { };
    public event Action OnExitEvent = static () => { };

    protected override void OnEnter(GameEntity occupant) => OnEnterEvent();

    protected override void OnExit(GameEntity occupant) => OnExitEvent();
}
