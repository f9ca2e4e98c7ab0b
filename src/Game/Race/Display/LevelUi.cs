using Rollendra.Engine.Audio;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>Base class for the overlays of races and arenas: the level's name, countdown, clock, and the buttons at the end.</summary>
public abstract class LevelUi : Component
{
    /// <summary>Remaining seconds at which a clock that counts down starts its warning.</summary>
    protected const float Warning = 10;

    private CountDown CountDown = null!;
    private AudioSource CountdownAudio = null!;
    private bool countdownPaused;

    /// <summary>Shows the level's name at the start.</summary>
    protected NameRevealAnimation Ribbon { get; private set; } = null!;

    public LevelTimer Timer { get; private set; } = null!;
    public RaceUiResultsNavigation Navigation { get; private set; } = null!;

    /// <summary>Builds the common elements of the overlay together with those of the derived class.</summary>
    /// <param name="elements">The elements of the derived class. They are drawn over the clock and under the buttons.</param>
    protected void BuildAround(params Component[] elements) => this.OnLayer(UiLayer.Race).Holds(
        Ribbon = View<NameRevealAnimation>(),
        Timer = View<LevelTimer>(),
        CountDown = View<CountDown>(),
        Area(elements).Fill(),
        Navigation = View<RaceUiResultsNavigation>(),
        CountdownAudio = Sound("countdown"));

    protected override void Awake()
    {
        // Invoked immediately if the level has already been loaded.
        if (GameManager.Instance is { } game) game.OnLevelLoadedAutoTrigger += level =>
        {
            Ribbon.colorize(level.UiColor);
            Timer.Color = level.UiColor;
            CountDown.colorize(level.UiColor);
        };
    }

    public void ShowMessage(string message, int time) => Ribbon.Show(message, time);

    /// <param name="limit">Ignored.</param>
    public void SetTimer(float time, int limit) => Timer.Time = time;

    public void HideTime(bool animate) => Timer.HideTimer(animate);

    /// <param name="countdown">Length in seconds, including the last second, which shows "GO".</param>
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

        // Only resume the sound after the pause if it was playing before.
        if (isPaused && !CountdownAudio.IsPlaying) return;

        countdownPaused = isPaused;
        if (isPaused) CountdownAudio.Pause();
        else CountdownAudio.Play();
    }
}
