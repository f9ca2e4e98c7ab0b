using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Runs what is played in a level: a race, an arena or a replay.</summary>
public abstract class GameplayManager : Component
{
    private bool prepared;
    private Action onPrepare = Nothing;

    /// <summary>Set before <see cref="Setup"/>.</summary>
    public GameplaySettings Settings { get; set; } = null!;

    /// <summary>The balls exist and are placed. Who listens too late is told at once.</summary>
    public event Action OnPrepare
    {
        add
        {
            onPrepare += value;
            if (prepared) value();
        }
        remove => onPrepare = (onPrepare - value)!;
    }

    public event Action OnStart = Nothing;
    public event Action<bool>? OnEnd;

    public abstract List<GameEntity> Players { get; }

    public abstract void Setup();

    public void TriggerPrepare()
    {
        prepared = true;
        onPrepare();
    }

    public void TriggerStart() => OnStart();

    public void TriggerEnd(bool success) => OnEnd?.Invoke(success);

    private static void Nothing() { }
}
