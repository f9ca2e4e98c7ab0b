using Rollendra.Game.Race;

namespace Rollendra.Game.Data;

/// <summary>Loads and saves the progress in all campaigns. Creates a <see cref="CampaignProgressManager"/> for each of them.</summary>
public sealed class GameProgressManager
{
    private readonly LevelManager levelManager;
    private readonly LevelHistories histories;

    public GameProgressManager(LevelManager levelManager, Data<GameProgress> gameProgress)
    {
        this.levelManager = levelManager;
        GameProgress = gameProgress;
        histories = new LevelHistories(levelManager);
        levelManager.OnLoad += Reload;
        gameProgress.OnLoad += Reload;
    }

    public Data<GameProgress> GameProgress { get; }

    /// <summary>The managers by campaign name. Each load replaces them, so don't keep references to them.</summary>
    public Dictionary<string, CampaignProgressManager> Managers { get; } = [];

    /// <summary>The manager of the campaign that is being played or was selected last. Null if there is none yet.</summary>
    public CampaignProgressManager? Current => LevelSession.Settings.Campaign is { } campaign ? For(campaign) : null;

    /// <summary>Whether the next start opens the first level instead of the menu. Changes are only stored by <see cref="Save"/>.</summary>
    public bool FirstRun
    {
        get => GameProgress.Value.FirstRun;
        set => GameProgress.Value.FirstRun = value;
    }

    public CampaignProgressManager For(string campaign) => Managers[campaign];

    public CampaignProgressManager For(Campaign campaign) => For(campaign.Name!);

    public void Load() => GameProgress.Load();

    /// <summary>Saves the progress in the background.</summary>
    public void Save() => GameProgress.Save();

    /// <summary>Deletes all progress, so that the next start is like the very first one.</summary>
    public void Clear() => GameProgress.Clear();

    /// <summary>Adapts the progress to renamed and new levels, and creates new managers. Called after each load.</summary>
    private void Reload()
    {
        Managers.Clear();
        var gameProgress = GameProgress.Value;
        var hasChanged = histories.Update(gameProgress);
        foreach (var campaignProgress in gameProgress.CampainProgress.Values)
            if (campaignProgress.RemoveOverlongChapterNames()) hasChanged = true;
        foreach (var campaign in levelManager.Campaings)
            Managers[campaign.Name!] = new CampaignProgressManager(gameProgress.GetOrAdd(campaign.Name!), campaign);

        if (hasChanged) Save();
    }
}
