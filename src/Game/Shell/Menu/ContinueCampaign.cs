using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>Makes a button start the next level to play. Hides the button if there is none.</summary>
public sealed class ContinueCampaign : Component
{
    /// <summary>Where to search for the next level: in all campaigns (None), or in the last opened campaign, chapter or level.</summary>
    public enum Scope { None, Campaign, Chapter, Level }

    private Scope scope;

    /// <summary>The next level and its campaign. Null if there is none.</summary>
    private Campaign? camp;
    private Level? lvl;

    /// <summary>Puts the button into a new parent with this component. The parent takes no space while the button is hidden.</summary>
    public static ContinueCampaign Around(OldButton button, Scope scope)
    {
        using var hold = Waking.DeferAwake();
        var wrapper = Widgets.Column(gap: 0, button).Named("Continue").SceneObject.AddComponent<ContinueCampaign>();
        wrapper.scope = scope;
        wrapper.Button = button.WhenClicked(wrapper.Play);
        return wrapper;
    }

    public OldButton Button { get; private set; } = null!;

    public bool HasLevel => lvl != null;

    /// <summary>Searches for the next level, and hides the button if there is none.</summary>
    public void Refresh()
    {
        var campaigns = Context.Instance.GameProgressManager.Managers;

        // Scope.None uses the first campaign that isn't finished.
        var progress = scope == Scope.None
            ? campaigns.Values.FirstOrDefault(manager => manager.ContinueLevel != null)
            : campaigns.GetValueOrDefault(LevelSession.Settings.ContinueCampaign?.Name ?? "");
        camp = progress?.Campaign;
        lvl = progress == null ? null : FindNextLevel(progress);
        SetEnabled(HasLevel);
    }

    private Level? FindNextLevel(CampaignProgressManager progress)
    {
        var lastChosen = LevelSession.Settings;
        return scope switch
        {
            Scope.None or Scope.Campaign => progress.ContinueLevel?.Level,
            Scope.Chapter => lastChosen.ContinueChapter?.Levels.Find(IsUnfinished)?.Level,
            Scope.Level => lastChosen.ContinueLevel,
            _ => throw new ArgumentOutOfRangeException(nameof(scope), scope, null),
        };

        bool IsUnfinished(CampaignLevel entry) => progress.GetLevelResult(entry.Name!) is { Finished: false };
    }

    public void SetEnabled(bool enabled)
    {
        Button.SceneObject.Active = enabled;
        this.GetOrAddComponent<Engine.Ui.LayoutElement>().Ignore = !enabled;
    }

    protected override void OnEnable() => Refresh();

    private void Play() =>
        LevelLoader.Instance.LoadLevelAndPreselectGhost(new GameplaySettings(camp!, lvl!, Context.Settings.RacePlayers));
}
