using Rollendra.Engine.Audio;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Runs what is played in a level: a race, an arena or a replay.</summary>
public abstract class GameplayManager : Component
{
    private const int CursorPriority = 1;

    private bool placed;
    private Action onPlaced = Nothing;
    private bool prepared;
    private Action onPrepare = Nothing;

    /// <summary>Set before <see cref="Setup"/>.</summary>
    public GameplaySettings Settings { get; set; } = null!;

    /// <summary>The balls and their cameras exist, whatever is played. Who listens too late is told at once.</summary>
    public event Action OnPlaced
    {
        add
        {
            onPlaced += value;
            if (placed) value();
        }
        remove => onPlaced = (onPlaced - value)!;
    }

    /// <summary>A race is ready to begin. Who listens too late is told at once.</summary>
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

    /// <summary>The balls in play: always the same list, which changes as they come and go.</summary>
    public abstract List<GameEntity> Players { get; }

    public abstract void Setup();

    public void TriggerPrepare()
    {
        prepared = true;
        onPrepare();
    }

    public void TriggerStart() => OnStart();

    public void TriggerEnd(bool success) => OnEnd?.Invoke(success);

    protected void TriggerPlaced()
    {
        placed = true;
        onPlaced();
    }

    protected void HideCursor() => CursorManager.Instance?.AddAutoremove(SceneObject, CursorPriority, cursorVisble: false);

    protected void ShowCursor() => CursorManager.Instance?.Remove(SceneObject);

    /// <summary>The level is heard from where its target is.</summary>
    protected SyncTransform MakeListener()
    {
        var listener = new SceneObject("Audio Listener", Transform);
        listener.AddComponent<AudioListener>();
        var sync = listener.AddComponent<SyncTransform>();
        sync.syncPosition = true;
        return sync;
    }

    /// <summary>That picture takes long. Behind it a countdown would lose its first number, and run late beside its sound.</summary>
    protected void AfterFirstPicture(Action action) => After(Wait.NextFrame, () => After(Wait.EndOfFrame, action));

    private static void Nothing() { }
}
