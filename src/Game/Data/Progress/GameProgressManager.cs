using Rollendra.Game.Race;

namespace Rollendra.Game.Data;

/// <summary>Keeps the progress of all campaigns, and has a <see cref="CampaignProgressManager"/> with the rules for each.</summary>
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

    /// <summary>By the campaigns' names. Every load makes new ones, so don't keep a reference to one.</summary>
    public Dictionary<string, CampaignProgressManager> Managers { get; } = [];

    /// <summary>For the campaign that is being played or was last chosen; null before that.</summary>
    public CampaignProgressManager? Current => LevelSession.Settings.Campaign is { } campaign ? For(campaign) : null;

    /// <summary>A change is only stored with the next save.</summary>
    public bool FirstRun
    {
        get => GameProgress.Value.FirstRun;
        set => GameProgress.Value.FirstRun = value;
    }

    public CampaignProgressManager For(string campaign) => Managers[campaign];

    public CampaignProgressManager For(Campaign campaign) => For(campaign.Name!);

    public void Load() => GameProgress.Load();

    /// <summary>Returns at once; the file is written in the background.</summary>
    public void Save() => GameProgress.Save();

    /// <summary>Deletes all progress, so that the next start is like the very first one.</summary>
    public void Clear() => GameProgress.Clear();

    /// <summary>Makes new managers when the catalogue or the stored progress has changed.</summary>
    private void Reload()
    {
        Managers.Clear();
        var stored = GameProgress.Value;
        var hasChanged = histories.FollowCatalogue(stored);
        foreach (var progress in stored.CampainProgress.Values)
            if (progress.DropEndlessNames()) hasChanged = true;
        foreach (var campaign in levelManager.Campaings)
            Managers[campaign.Name!] = new CampaignProgressManager(stored.Of(campaign.Name!), campaign);

        if (hasChanged) Save();
    }
}
