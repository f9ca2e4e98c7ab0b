using Rollendra.Game.Race;

namespace Rollendra.Game.Data;

/// <summary>Keeps the progress of all campaigns, and has the rules of each at hand.</summary>
public sealed class GameProgressManager
{
    private readonly LevelManager levelManager;
    private readonly LevelPasts pasts;

    public GameProgressManager(LevelManager levelManager, Data<GameProgress> gameProgress)
    {
        this.levelManager = levelManager;
        GameProgress = gameProgress;
        pasts = new LevelPasts(levelManager);
        levelManager.OnLoad += Reload;
        gameProgress.OnLoad += Reload;
    }

    public Data<GameProgress> GameProgress { get; }

    /// <summary>By the campaigns' names. Made anew with every load, so nobody keeps one.</summary>
    public Dictionary<string, CampaignProgressManager> Managers { get; } = [];

    /// <summary>The campaign that is being played or was chosen; none before that.</summary>
    public CampaignProgressManager? Current => LevelSession.Settings.Campaign is { } campaign ? For(campaign) : null;

    /// <summary>Only stored with the next save.</summary>
    public bool FirstRun
    {
        get => GameProgress.Value.FirstRun;
        set => GameProgress.Value.FirstRun = value;
    }

    public CampaignProgressManager For(string campaign) => Managers[campaign];

    public CampaignProgressManager For(Campaign campaign) => For(campaign.Name!);

    public void Load() => GameProgress.Load();

    /// <summary>Returns at once; the file is written beside the game.</summary>
    public void Save() => GameProgress.Save();

    /// <summary>Back to the very first start.</summary>
    public void Clear() => GameProgress.Clear();

    private void Reload()
    {
        Managers.Clear();
        var stored = GameProgress.Value;
        var hasChanged = pasts.Follow(stored);
        foreach (var progress in stored.CampainProgress.Values) hasChanged |= progress.DropEndlessNames();
        foreach (var campaign in levelManager.Campaings)
            Managers[campaign.Name!] = new CampaignProgressManager(stored.Of(campaign.Name!), campaign);

        if (hasChanged) Save();
    }
}
