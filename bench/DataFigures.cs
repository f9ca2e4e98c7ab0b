/*
 * Times two jobs that go through stored levels: checking them for migration and loading them into
 * a catalogue. Both methods write the same 100 generated campaigns to a temporary folder, time
 * only the job itself and throw if it logged anything, so a failed run can't pass as a fast one.
 * MigrateCurrent redirects the process-wide data folder meanwhile, so it must not run alongside
 * code that uses that folder.
 */
using System.Diagnostics;
using Rollendra.Engine.App;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;

namespace Rollendra.Bench;

/// <summary>What the stored data costs when the game starts, in seconds.</summary>
internal static class DataFigures
{
    private const int Campaigns = 100;
    private const int LevelsInCampaign = 10;

    /// <summary>How long a start looks for data to migrate when all 1,000 levels are up to date.</summary>
    public static double MigrateCurrent()
    {
        var before = Application.DataFolder;
        var folder = Directory.CreateTempSubdirectory("rollendra").FullName;
        try
        {
            // Migrate is handed no storage, so the data folder is redirected before the campaigns
            // are written and the migration runs.
            Application.UseDataFolder(folder);
            var storage = Context.GetUserStorage("Campaigns");
            for (var i = 0; i < Campaigns; i++) WriteCampaign(storage, $"Campaign {i}");

            var logger = new ScopeLogger();
            var preferences = new MockPreferences(new() { ["Version"] = Application.Version.ToString() });
            var start = Stopwatch.GetTimestamp();
            new Migrate(pp: preferences, logger: logger).Run();
            var seconds = Stopwatch.GetElapsedTime(start).TotalSeconds;
            return logger.Logs.Count == 0 ? seconds : throw new InvalidDataException(logger.Logs[0].Message);
        }
        finally
        {
            // Restored before the deletion, so the application doesn't keep pointing at the
            // temporary folder even if deleting it fails.
            Application.UseDataFolder(before);
            Directory.Delete(folder, recursive: true);
        }
    }

    /// <summary>Loads 100 campaigns with 1,000 levels in all, none of which has been read before.</summary>
    public static double LoadCatalogue()
    {
        var folder = Directory.CreateTempSubdirectory("rollendra").FullName;
        try
        {
            var storage = new JsonFileStorage(folder);
            for (var i = 0; i < Campaigns; i++) WriteCampaign(storage, $"Campaign {i}");

            var logger = new ScopeLogger();
            var start = Stopwatch.GetTimestamp();
            // The constructor does the loading, so nothing else belongs between the two clock
            // readings.
            var catalogue = new LevelManager(logger, storage);
            var seconds = Stopwatch.GetElapsedTime(start).TotalSeconds;
            // Counted after the clock has stopped, then compared with 100 * 10 = 1,000.
            var levels = catalogue.Campaings.Sum(campaign => campaign.ChapterLevels.Count);
            return levels == Campaigns * LevelsInCampaign && logger.Logs.Count == 0
                ? seconds
                : throw new InvalidDataException($"Only {levels} levels loaded.");
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    private static void WriteCampaign(Storage storage, string name)
    {
        // The same names go into the campaign's list and into the paths below, so the two match.
        // Campaign 3 gets "Campaign 3/campaign" and, for example, "Campaign 3/Level 7/level": 21
        // writes for one campaign, 2,100 for all.
        var names = Enumerable.Range(0, LevelsInCampaign).Select(i => $"Level {i}").ToList();
        var levels = names.Select(level => new CampaignLevel { Name = level, LevelTimes = LevelTimes.Default });
        storage.Write(name + "/campaign", new Campaign
        {
            Description = "Rolls along.",
            Version = Application.Version,
            Chapters = [new Chapter { Name = "Only", Levels = [.. levels] }],
        });
        foreach (var level in names)
        {
            storage.Write($"{name}/{level}/level", new Level
            {
                Author = "Somebody",
                Tags = ["fast", "blue"],
                Effects = { ["fog_0_enabled"] = "True" },
                Version = Application.Version,
            });
            storage.Write($"{name}/{level}/materials/Floor", LevelMaterial.CreateStandard());
        }
    }
}
