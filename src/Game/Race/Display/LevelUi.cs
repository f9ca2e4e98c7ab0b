using Rollendra.Engine.Audio;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>What races and arenas both show, in the level's colour: its name, countdown and clock, and the buttons at the end.</summary>
public abstract class LevelUi : Component
{
    /// <summary>How many seconds before the end a clock that counts down begins to warn.</summary>
    protected const float Warning = 10;

    private NameRevealAnimation ribbon = null!;
    private CountDown CountDown = null!;
    private AudioSource CountdownAudio = null!;
    private bool countdownPaused;

    public LevelTimer Timer { get; private set; } = null!;
    public RaceUiResultsNavigation Navigation { get; private set; } = null!;

    /// <param name="own">Drawn over the clock and under the buttons.</param>
    protected void BuildAround(params Component[] own) => this.OnLayer(UiLayer.Race).Holds(
        ribbon = View<NameRevealAnimation>(),
        Timer = View<LevelTimer>(),
        CountDown = View<CountDown>(),
        Area(own).Fill(),
        Navigation = View<RaceUiResultsNavigation>(),
        CountdownAudio = Sound("countdown"));

    protected override void Awake()
    {
        if (GameManager.Instance is { } game) game.OnLevelLoadedAutoTrigger += level =>
        {
            ribbon.colorize(level.UiColor);
            Timer.Color = level.UiColor;
            CountDown.colorize(level.UiColor);
        };
    }

    public void ShowMessage(string message, int time) => ribbon.Show(message, time);

    /// <param name="limit">Has no effect.</param>
    public void SetTimer(float time, int limit) => Timer.Time = time;

    public void HideTime(bool animate) => Timer.HideTimer(animate);

    /// <param name="countdown">In seconds, including the one for "GO".</param>
    public void StartCountdown(int countdown)
    {
        if (countdown <= 0) return;
        CountDown.StartCountdown(countdown - 1);
        CountdownAudio.Play();
    }

    /// <summary>Pauses the countdown's sound together with its numbers.</summary>
    protected override void Update()
    {
        var isPaused = Clock.Scale == 0;
        if (isPaused == countdownPaused) return;

        // A sound that isn't playing must not begin after the pause.
        if (isPaused && !CountdownAudio.IsPlaying) return;

        countdownPaused = isPaused;
        if (isPaused) CountdownAudio.Pause();
        else CountdownAudio.Play();
    }
}
