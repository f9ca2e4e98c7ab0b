using Rollendra.Engine.Audio;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Base class of the components that run a race, an arena match or a replay.</summary>
public abstract class GameplayManager : Component
{
    private const int CursorPriority = 1;

    private bool placed;
    private Action? onPlaced;
    private bool prepared;
    private Action? onPrepare;
    private Action<(GameEntity Ball, bool InPlay)>? onPlayersChanged;

    /// <summary>Set before <see cref="Setup"/>.</summary>
    public GameplaySettings Settings { get; set; } = null!;

    /// <summary>
    /// Raised when a ball joins or leaves the game. This may happen at any time in the level behind the main menu. New handlers are invoked
    /// immediately for each ball that has already joined.
    /// </summary>
    public event Action<(GameEntity Ball, bool InPlay)> OnPlayersChanged
    {
        add
        {
            onPlayersChanged += value;
            foreach (var ball in Players.ToArray()) value((ball, true));
        }
        remove => onPlayersChanged -= value;
    }

    /// <summary>Raised when the first balls and cameras exist. A handler that is added after that is invoked immediately.</summary>
    public event Action OnPlayersPlaced
    {
        add
        {
            onPlaced += value;
            if (placed) value();
        }
        remove => onPlaced -= value;
    }

    /// <summary>Raised when a race is ready to start. A handler that is added after that is invoked immediately.</summary>
    public event Action OnPrepare
    {
        add
        {
            onPrepare += value;
            if (prepared) value();
        }
        remove => onPrepare -= value;
    }

    public event Action? OnStart;

    /// <summary>Raised after a race, when the results are visible. The argument tells whether anybody has finished.</summary>
    public event Action<bool>? OnEnd;

    /// <summary>Raised when all players have finished or the time is up, before the results are shown.</summary>
    public event Action? OnOver;

    public bool IsOver { get; private set; }

    /// <summary>The balls in the game. Always returns the same list, which changes when balls join or leave.</summary>
    public abstract List<GameEntity> Players { get; }

    /// <summary>The starting points in the order of the scene hierarchy, including hidden ones.</summary>
    protected static List<StartCheckpoint> Starts => SceneManager.FindAllByTag(Tags.StartCheckpoint, includeInactive: true)
        .ConvertAll(start => start.GetComponent<StartCheckpoint>()!);

    public abstract void Setup();

    public void TriggerPrepare()
    {
        prepared = true;
        onPrepare?.Invoke();
    }

    public void TriggerStart() => OnStart?.Invoke();

    public void TriggerEnd(bool success) => OnEnd?.Invoke(success);

    protected void TriggerPlaced()
    {
        placed = true;
        onPlaced?.Invoke();
    }

    protected void TriggerOver()
    {
        IsOver = true;
        OnOver.NotifyAll();
    }

    /// <summary>Adds a ball to the game. It must already have its skin and camera.</summary>
    protected void Join(GameEntity ball)
    {
        Players.Add(ball);
        onPlayersChanged.NotifyAll((ball, true));
    }

    protected void Leave(GameEntity ball)
    {
        if (Players.Remove(ball)) onPlayersChanged.NotifyAll((ball, false));
    }

    protected void HideCursor() => CursorManager.Instance?.AddAutoremove(SceneObject, CursorPriority, cursorVisble: false);

    protected void ShowCursor() => CursorManager.Instance?.Remove(SceneObject);

    /// <summary>Creates the audio listener. The caller has to set the target that it follows.</summary>
    protected SyncTransform MakeListener()
    {
        var listener = new SceneObject("Audio Listener", Transform);
        listener.AddComponent<AudioListener>();
        var sync = listener.AddComponent<SyncTransform>();
        sync.syncPosition = true;
        return sync;
    }

    /// <summary>Shows the countdown and starts game time. Lets the players start after the given number of seconds.</summary>
    protected void StartCountdown(float seconds, Action showCountdown, Action startPlayers)
    {
        // Wait for the first frame. It takes so long that the first number of the countdown wouldn't be seen.
        After(Wait.NextFrame, () => After(Wait.EndOfFrame, StartClock));

        void StartClock()
        {
            Clock.IsHeld = false;
            showCountdown();

            // Subtract half a physics step, so that a rounding error can't delay the start by a whole step.
            After(Wait.Seconds(seconds - Clock.StepLength / 2), startPlayers);
        }
    }
}
