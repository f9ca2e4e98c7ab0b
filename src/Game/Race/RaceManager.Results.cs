using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Shell;
using static Rollendra.Game.Race.RaceUiResultsNavigation;

namespace Rollendra.Game.Race;

public sealed partial class RaceManager
{
    /// <summary>Ends the race and shows the results. Called when all players have finished, or when the time is up.</summary>
    public void RaceOver()
    {
        if (IsOver) return;

        // Raises OnOver, so that other displays hide themselves before the results appear.
        TriggerOver();
        ShowCursor();
        timer!.StopTimer();
        ui.Timer.HideTimer(animate: true);
        foreach (var display in playerUi.Values) display.HideForResults();

        ui.Results.Color = Settings.Level.UiColor;
        ui.Results.ShowThumbnail(Thumbnail.Of(Settings.Level));

        var hasAnyoneFinished = finishedBalls.Count > 0;
        if (hasAnyoneFinished && CountsForRecords) StoreAndShowTime();
        else ShowWithoutRecord(hasAnyoneFinished);

        ui.Navigation.Show();
        recordReplaySystem.EndRecording();

        // Raises OnEnd, now that the results are visible.
        TriggerEnd(hasAnyoneFinished);
        AchievementManager.CheckForAchievement();
        raceInProgress = false;
    }

    /// <summary>Saves the race time, and shows it with the medals and the navigation buttons.</summary>
    private void StoreAndShowTime()
    {
        var progressManager = Context.Instance.GameProgressManager;
        var progress = progressManager.Current!;
        var levelName = Settings.Level.Name!;
        var time = timer!.Elapsed;

        // If the clock counts down, the remaining time extends the time limit of the next level. Otherwise, the bonus is ignored.
        var bonus = timer.Time;
        var previousMedal = progress.GetBestMedal(levelName);
        var previousBest = progress.GetLevelResult(levelName)?.PersonalBest;
        var result = progress.SetLevelTime(progress.CampaignLevelByName(levelName)!, time, bonus);
        IsPersonalBest = previousBest != result.PersonalBest;
        var leaderboard = Social.LeaderboardOf(Settings.Level);
        if (Settings.Campaign.Original) Social.ReportScore(time, leaderboard);
        progressManager.Save();
        ui.PlayVictorySound();

        var lines = GenerateResultTimes(result.PersonalBest);
        if (timer.Direction == DirectionType.Decrement && NextLevelHasBonus(progress, levelName))
            lines.Add(new ResultLine("bonus time", null, bonus));
        ui.Results.Show(lines);
        if (Settings.Campaign.Original) ui.Results.ShowGlobalRank(leaderboard).Forget();
        ui.Results.ShowMedals(previousMedal, progress.GetBestMedal(levelName));
        ShowTimeUntilNextMedal(progress, levelName, time);
        AddButtons(progress.GetNextUnlockedLevel(levelName)?.Level);
    }

    private static bool NextLevelHasBonus(CampaignProgressManager progress, string levelName) =>
        progress.GetNextLevel(levelName) is { } next && progress.GetLevelResult(next.Name!)?.Bonus != null;

    private void ShowTimeUntilNextMedal(CampaignProgressManager progress, string levelName, float time)
    {
        // Despite its name, GetNextLevelAndTime() returns the next medal.
        var (nextMedal, difference) = progress.GetNextLevelAndTime(time, levelName);
        if (nextMedal == MedalType.None) return;

        // Show more than two decimals if the difference would be rounded to 0.
        var decimals = Math.Max(2, GetSignificantDigitPosition(difference));
        ui.Results.AddLine($"Time until {nextMedal}", null, MathF.Abs(difference), decimals);
    }

    private void AddButtons(Level? nextLevel)
    {
        ui.Navigation.AddNavLeft(LevelLoader.Instance.LoadMenu, MenuIcon, focus: false);
        ui.Navigation.AddNavLeft(LevelLoader.Instance.ReloadScene, AgainIcon, focus: nextLevel == null);
        if (nextLevel != null) ui.Navigation.AddNavRight(() => Play(nextLevel), NextIcon, focus: true);
    }

    private void Play(Level level) =>
        LevelLoader.Instance.LoadLevelAndPreselectGhost(new GameplaySettings(Settings.Campaign, level, Settings.Players));

    /// <summary>Shows the results if nobody has finished, or if the race time doesn't count.</summary>
    private void ShowWithoutRecord(bool hasAnyoneFinished)
    {
        var progress = Context.Instance.GameProgressManager.Current!;
        var levelName = Settings.Level.Name!;
        var personalBest = progress.GetLevelResult(levelName)?.PersonalBest;
        var medal = progress.GetMedal(levelName, personalBest);
        if (hasAnyoneFinished)
        {
            ui.PlayVictorySound();
        }
        else
        {
            ui.PlayFailSound();
            ui.Results.ShowTimeIsUp();
        }

        ui.Results.Show(GenerateResultTimes(personalBest));
        ui.Results.ShowMedals(prev: medal, current: medal);
        ui.Navigation.AddNavLeft(LevelLoader.Instance.LoadMenu, MenuIcon, focus: false);
        ui.Navigation.AddNavRight(LevelLoader.Instance.ReloadScene, AgainIcon, focus: true);
    }

    private List<ResultLine> GenerateResultTimes(float? personalBest)
    {
        var times = balls.Count == 1
            ? [new ResultLine("Race Time", null, FinishTime(balls[0]))]
            : balls.ConvertAll(ball => new ResultLine(ball.Owner.Name!, Extensions.hexToColor(ball.Owner.Color), FinishTime(ball)));
        times.Add(new ResultLine("personal best", null, personalBest));
        return times;
    }

    private float? FinishTime(GameEntity ball) => finishedBalls.TryGetValue(ball, out var time) ? time : null;

    /// <summary>Returns the position of the first non-zero decimal of a number below 1, or 0 for larger numbers and 0 itself.</summary>
    public static int GetSignificantDigitPosition(float x)
    {
        if (x == 0 || MathF.Abs(x) >= 1) return 0;

        // A decimal has at most 28 decimal places.
        var text = Math.Abs((decimal)x).ToString("F28", System.Globalization.CultureInfo.InvariantCulture);
        var decimals = text["0.".Length..];
        return decimals.TakeWhile(digit => digit == '0').Count() + 1;
    }
}
