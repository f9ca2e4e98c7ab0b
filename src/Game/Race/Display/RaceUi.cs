using Rollendra.Engine.Audio;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>Overlay of a race that all players share: clock, countdown, bonus time or personal best, and the results.</summary>
public sealed class RaceUi : LevelUi, IView
{
    /// <summary>
    /// Position of the last race time, relative to the middle of the screen: just below the results. Unless the interface is larger than
    /// 80 %, this leaves room for toasts at the bottom.
    /// </summary>
    private const float LastTimeY = -422;

    /// <summary>Seconds for which a race time stays visible if the results show it, too.</summary>
    private const float LastTimeDuration = 5;

    private RaceText lastTime = null!;
    private AudioSource WinSound = null!;
    private AudioSource FailSound = null!;

    public RaceResults Results { get; private set; } = null!;

    void IView.Build() => BuildAround(
        Results = View<RaceResults>(),
        lastTime = View<RaceText>().At(Corner.Center, 0, LastTimeY, 600, RaceText.Height).Hidden(),
        WinSound = Sound("finish"),
        FailSound = Sound("fail"));

    /// <summary>Shows a clock that counts down. Moves the bonus time from the previous level to the clock during the countdown.</summary>
    /// <param name="currentTime">The level's time limit.</param>
    /// <param name="extraTime">The bonus time, or 0 if there is none.</param>
    /// <param name="duration">How many seconds it takes to move the bonus time to the clock.</param>
    public void StartCampainLevel(float currentTime, float extraTime, int duration, int countdown)
    {
        var remainingBonus = extraTime;

        // The race starts when the countdown shows "GO", which is its last second.
        var raceStart = Clock.Time + countdown - 1;
        Tween.To(() => remainingBonus, MoveBonusToClock, 0, duration).On(TweenClock.Real).OwnedBy(this);
        Timer.Limit = Warning;
        Timer.ShowTimer();
        StartCountdown(countdown);
        if (extraTime > 0) Timer.ShowAdditional(duration);

        void MoveBonusToClock(float remaining)
        {
            remainingBonus = remaining;

            // Don't change the clock after the start of the race, when it shows the remaining time.
            if (Clock.Time < raceStart) Timer.Time = currentTime + (extraTime - remainingBonus);
            Timer.BonusTime = $"+ {remainingBonus:N1}";
        }
    }

    /// <summary>Shows a clock that counts up. Shows the personal best beside it for a while, if there is one.</summary>
    public void StartPracticeLevel(float? personalBest, int duration, int countdown)
    {
        Timer.Time = 0;
        if (personalBest is { } best)
        {
            // Reuse the labels for the bonus time. They aren't needed, because there is no bonus without a time limit.
            Timer.BonusTitle = "RECORD";
            Timer.BonusTime = $"{MathF.Truncate(best * 10) / 10:N1} s";
            Timer.ShowAdditional(duration);
        }

        Timer.ShowTimer();
        StartCountdown(countdown);
    }

    /// <summary>Starts the countdown. The caller has to update the clock.</summary>
    public void StartCustom(int countdown)
    {
        Timer.Time = 0;
        StartCountdown(countdown);
    }

    /// <summary>Shows the race time of the last player below the results, because the player's own display is hidden now.</summary>
    /// <param name="isInResults">Whether the results contain the time. It is hidden after a while then.</param>
    public void ShowLastTime(string name, float time, Color player, bool isInResults)
    {
        lastTime.SceneObject.Active = true;
        lastTime.Show(name, time, player);
        if (isInResults) After(Wait.Seconds(LastTimeDuration), () => lastTime.Hide(animate: true));
    }

    public void PlayVictorySound() => WinSound.Play();

    public void PlayFailSound() => FailSound.Play();
}
