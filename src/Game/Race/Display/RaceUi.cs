using Rollendra.Engine.Audio;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>What lies over the whole screen of a race: the level's name, the countdown, the clock, and the results.</summary>
public sealed class RaceUi : Component, IView
{
    private const float Warning = 10;

    private LevelTimer levelTimer = null!;
    private CountDown CountDown = null!;
    private NameRevealAnimation ribbon = null!;
    private RaceResults results = null!;
    private RaceUiResultsNavigation resultsNavigation = null!;
    private AudioSource WinSound = null!;
    private AudioSource FailSound = null!;
    private AudioSource CountdownAudio = null!;

    public LevelTimer Timer => levelTimer;
    public RaceResults Results => results;
    public RaceUiResultsNavigation Navigation => resultsNavigation;

    void IView.Build() => this.OnLayer(UiLayer.Race).Holds(
        ribbon = View<NameRevealAnimation>(),
        levelTimer = View<LevelTimer>(),
        CountDown = View<CountDown>(),
        results = View<RaceResults>(),
        resultsNavigation = View<RaceUiResultsNavigation>(),
        WinSound = Sound("finish"),
        FailSound = Sound("fail"),
        CountdownAudio = Sound("countdown"));

    protected override void Awake()
    {
        if (GameManager.Instance is { } game) game.OnLevelLoadedAutoTrigger += level =>
        {
            ribbon.colorize(level.UiColor);
            levelTimer.Color = level.UiColor;
            CountDown.colorize(level.UiColor);
        };
    }

    public void ShowMessage(string message, int time) => ribbon.Show(message, time);

    /// <summary>The clock runs down; what was saved in the last level is added before the eyes of the player.</summary>
    public void StartCampainLevel(float currentTime, float extraTime, int duration, int countdown)
    {
        var diff = extraTime;
        var start = Clock.RealTime + countdown - 1;
        Tween.To(() => diff, Show, 0, duration).On(TweenClock.Real).For(this);
        levelTimer.Limit = Warning;
        levelTimer.ShowTimer();
        StartCountdown(countdown);
        if (extraTime > 0) levelTimer.ShowAdditional(duration);

        void Show(float rest)
        {
            diff = rest;

            // From the start on the race's own clock is shown, or it would stand still for its first second.
            if (Clock.RealTime < start) levelTimer.Time = currentTime + (extraTime - diff);
            levelTimer.BonusTime = $"+ {diff:N1}";
        }
    }

    /// <summary>The clock runs up, against the player's own record.</summary>
    public void StartPracticeLevel(float? personalBest, int duration, int countdown)
    {
        levelTimer.Time = 0;
        if (personalBest is { } best)
        {
            levelTimer.BonusTitle = "RECORD";
            levelTimer.BonusTime = $"{MathF.Truncate(best * 10) / 10:N1} s";
            levelTimer.ShowAdditional(duration);
        }

        levelTimer.ShowTimer();
        StartCountdown(countdown);
    }

    /// <summary>The clock begins at zero, and whoever calls this sets it.</summary>
    public void StartCustom(int countdown)
    {
        levelTimer.Time = 0;
        StartCountdown(countdown);
    }

    /// <param name="limit">Has no effect.</param>
    public void SetTimer(float time, int limit) => levelTimer.Time = time;

    public void HideTime(bool animate) => levelTimer.HideTimer(animate);

    public void StartCountdown(int countdown)
    {
        if (countdown <= 0) return;
        CountDown.StartCountdown(countdown - 1);
        CountdownAudio.Play();
    }

    public void PlayVictorySound() => WinSound.Play();

    public void PlayFailSound() => FailSound.Play();
}
