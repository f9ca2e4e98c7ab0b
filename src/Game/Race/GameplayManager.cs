using Rollendra.Engine.Audio;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Runs what is played in a level: a race, an arena or a replay.</summary>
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
    /// Raised when a ball comes into play or leaves it. Code that does something for each ball subscribes here, since behind the menu
    /// players come and go. A handler that is added later is called at once for each ball in play.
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

    /// <summary>Raised when the first balls and cameras exist, also in arenas and replays. A later handler is called at once.</summary>
    public event Action OnPlaced
    {
        add
        {
            onPlaced += value;
            if (placed) value();
        }
        remove => onPlaced -= value;
    }

    /// <summary>Raised when a race is ready to begin. A later handler is called at once.</summary>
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
    public event Action<bool>? OnEnd;

    /// <summary>Raised when all have arrived or the time is up. Handlers hide what covers the level, because the results follow.</summary>
    public event Action? OnOver;

    public bool IsOver { get; private set; }

    /// <summary>The balls in play: always the same list, which changes as they come and go.</summary>
    public abstract List<GameEntity> Players { get; }

    /// <summary>Where players begin, in the order of the level. A start that a switch has hidden by now still counts.</summary>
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

    /// <summary>Brings a ball into play. It must be complete, with its skin and camera.</summary>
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

    /// <summary>Makes the audio listener. The caller sets the target that it follows.</summary>
    protected SyncTransform MakeListener()
    {
        var listener = new SceneObject("Audio Listener", Transform);
        listener.AddComponent<AudioListener>();
        var sync = listener.AddComponent<SyncTransform>();
        sync.syncPosition = true;
        return sync;
    }

    /// <summary>
    /// Starts the level's clock after the first frame, and the players some seconds of game time later. The first frame takes so long that
    /// the countdown would lose its first number in it.
    /// </summary>
    protected void StartCountdown(float seconds, Action showCountdown, Action startPlayers)
    {
        After(Wait.NextFrame, () => After(Wait.EndOfFrame, StartClock));

        void StartClock()
        {
            Clock.IsHeld = false;
            showCountdown();

            // Half a step less; otherwise rounding could add a whole one, and the level's machines would be further than in other races.
            After(Wait.Seconds(seconds - Clock.StepLength / 2), startPlayers);
        }
    }
}
