using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Shell;
using static Rollendra.Game.Race.RaceUiResultsNavigation;

namespace Rollendra.Game.Race;

public sealed partial class RaceManager
{
    /// <summary>Ends the race, once: when all have finished or the time is up.</summary>
    public void RaceOver()
    {
        if (IsOver) return;
        TriggerOver();
        ShowCursor();
        timer!.StopTimer();
        ui.Timer.HideTimer(animate: true);
        foreach (var display in playerUi.Values) display.HideForResults();

        var finished = finishedBalls.Count > 0;
        ui.Results.Color = Settings.Level.UiColor;
        if (Settings.Level.ThumbnailPath is { } picture)
            ui.Results.ShowThumbnail(Settings.Level.ResourceManager?.TextureStorage.Read(picture));
        if (finished && Counts) ShowSuccess();
        else ShowWithoutRecord(finished);

        ui.Navigation.Show();
        recordReplaySystem.EndRecording();
        TriggerEnd(finished);
        AchievementManager.CheckForAchievement();
        raceInProgress = false;
    }

    private void ShowSuccess()
    {
        var store = Context.Instance.GameProgressManager;
        var progress = store.Current!;
        var name = Settings.Level.Name!;
        var time = timer!.Elapsed;
        var bonus = timer.Time;
        var previousMedal = progress.GetBestMedal(name);
        var previousBest = progress.GetLevelResult(name)?.PersonalBest;
        var result = progress.SetLevelTime(progress.CampaignLevelByName(name)!, time, bonus);
        IsPersonalBest = previousBest != result.PersonalBest;
        var leaderboard = Social.LeaderboardOf(Settings.Level);
        if (Settings.Campaign.Original) Social.ReportScore(time, leaderboard);
        store.Save();
        ui.PlayVictorySound();

        var lines = GenerateResultTimes(result.PersonalBest);
        var countedDown = timer.Direction == DirectionType.Decrement;
        if (countedDown && progress.GetNextLevel(name) is { } next && progress.GetLevelResult(next.Name!)?.Bonus != null)
            lines.Add(new ResultLine("bonus time", null, bonus));
        ui.Results.Show(lines);
        if (Settings.Campaign.Original) ui.Results.ShowGlobalRank(leaderboard).Forget();
        ui.Results.ShowMedals(previousMedal, progress.GetBestMedal(name));

        var (medal, away) = progress.GetNextLevelAndTime(time, name);
        if (medal != MedalType.None)
            ui.Results.AddLine($"Time until {medal}", null, MathF.Abs(away), Math.Max(2, GetSignificantDigitPosition(away)));

        ui.Navigation.AddNavLeft(LevelLoader.Instance.LoadMenu, MenuIcon, focus: false);
        var nextLevel = progress.GetNextUnlockedLevel(name)?.Level;
        ui.Navigation.AddNavLeft(LevelLoader.Instance.ReloadScene, AgainIcon, focus: nextLevel == null);
        if (nextLevel != null) ui.Navigation.AddNavRight(() => Play(nextLevel), NextIcon, focus: true);
    }

    private void Play(Level level) =>
        LevelLoader.Instance.LoadLevelAndPreselectGhost(new GameplaySettings(Settings.Campaign, level, Settings.Players));

    private void ShowWithoutRecord(bool finished)
    {
        var progress = Context.Instance.GameProgressManager.Current!;
        var name = Settings.Level.Name!;
        var best = progress.GetLevelResult(name)?.PersonalBest;
        var medal = progress.GetMedal(name, best);
        if (finished)
        {
            ui.PlayVictorySound();
        }
        else
        {
            ui.PlayFailSound();
            ui.Results.ShowTimeIsUp();
        }

        ui.Results.Show(GenerateResultTimes(best));
        ui.Results.ShowMedals(medal, medal);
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

    /// <summary>How many decimals it takes to show the first digit other than 0 of a number below 1; 0 for all other numbers.</summary>
    public static int GetSignificantDigitPosition(float x)
    {
        if (x == 0 || MathF.Abs(x) >= 1) return 0;
        var decimals = Math.Abs((decimal)x).ToString("F28", System.Globalization.CultureInfo.InvariantCulture)[2..];
        return decimals.TakeWhile(digit => digit == '0').Count() + 1;
    }
}
