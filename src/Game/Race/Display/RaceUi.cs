using Rollendra.Engine.Audio;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>The overlay of a race for the whole screen: clock, countdown, bonus or record, and the results.</summary>
public sealed class RaceUi : LevelUi, IView
{
    private RaceText lastTime = null!;
    private AudioSource WinSound = null!;
    private AudioSource FailSound = null!;

    public RaceResults Results { get; private set; } = null!;

    void IView.Build() => BuildAround(
        Results = View<RaceResults>(),
        lastTime = View<RaceText>().At(Corner.Bottom, 0, 64, 600, RaceText.Height).Hidden(),
        WinSound = Sound("finish"),
        FailSound = Sound("fail"));

    /// <summary>The clock counts down. The player sees how the time that was saved in the last level is added to it.</summary>
    public void StartCampainLevel(float currentTime, float extraTime, int duration, int countdown)
    {
        var remainingBonus = extraTime;
        var raceStart = Clock.Time + countdown - 1;
        Tween.To(() => remainingBonus, MoveBonusToClock, 0, duration).On(TweenClock.Real).OwnedBy(this);
        Timer.Limit = Warning;
        Timer.ShowTimer();
        StartCountdown(countdown);
        if (extraTime > 0) Timer.ShowAdditional(duration);

        void MoveBonusToClock(float remaining)
        {
            remainingBonus = remaining;

            // Once the race has started, its own timer sets the clock; otherwise the clock would stand still for the first second.
            if (Clock.Time < raceStart) Timer.Time = currentTime + (extraTime - remainingBonus);
            Timer.BonusTime = $"+ {remainingBonus:N1}";
        }
    }

    /// <summary>The clock counts up. The player's own record, if there is one, is shown beside it for a while.</summary>
    public void StartPracticeLevel(float? personalBest, int duration, int countdown)
    {
        Timer.Time = 0;
        if (personalBest is { } best)
        {
            Timer.BonusTitle = "RECORD";
            Timer.BonusTime = $"{MathF.Truncate(best * 10) / 10:N1} s";
            Timer.ShowAdditional(duration);
        }

        Timer.ShowTimer();
        StartCountdown(countdown);
    }

    /// <summary>The clock starts at 0. The caller has to keep it up to date.</summary>
    public void StartCustom(int countdown)
    {
        Timer.Time = 0;
        StartCountdown(countdown);
    }

    /// <summary>
    /// Shows the time of the last player to arrive between the buttons, because in that player's own view the results would cover it.
    /// </summary>
    public void ShowLastTime(string name, float time, Color player)
    {
        lastTime.SceneObject.Active = true;
        lastTime.Show(name, time, player);
    }

    public void PlayVictorySound() => WinSound.Play();

    public void PlayFailSound() => FailSound.Play();
}
