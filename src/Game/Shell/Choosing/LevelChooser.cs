using Rollendra.Game.Data;
using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>Leads from page to page on the way to a level, and opens the same pages again when the player comes back from it.</summary>
public sealed class LevelChooser : Component
{
    private Campaigns campaigns = null!;
    private PlayMenu playmenu = null!;
    private Chapters chapters = null!;
    private Levels levels = null!;
    private Arenas arenas = null!;
    private Practice practice = null!;
    private LevelDetail levelDetail = null!;
    private ArenaLevelDetail arenaDetail = null!;

    /// <summary>The workshop's page, given by the scene. If null, nothing leads to the workshop.</summary>
    public GONavLink? workshop
    {
        get => campaigns.workshop;
        set => campaigns.workshop = value;
    }

    private static NavigationManager Pages => NavigationManager.Instance;

    private static LevelSettings Session => LevelSession.Settings;

    /// <summary>Adds the pages to the menu. They lead from the campaigns to a single level.</summary>
    public static LevelChooser Create(GameNavigation frame)
    {
        using var hold = Waking.HoldBack();
        var chooser = frame.SceneObject.AddComponent<LevelChooser>();
        chooser.campaigns = frame.AddPage<Campaigns>();
        chooser.playmenu = frame.AddPage<PlayMenu>();
        chooser.chapters = frame.AddPage<Chapters>();
        chooser.levels = frame.AddPage<Levels>();
        chooser.arenas = frame.AddPage<Arenas>();
        chooser.practice = frame.AddPage<Practice>();
        chooser.levelDetail = frame.AddPage<LevelDetail>();
        chooser.arenaDetail = frame.AddPage<ArenaLevelDetail>();
        return chooser;
    }

    public void GoToCampaigns(bool silent) => Pages.Go(campaigns, silent);

    public void GoToWorkshop(bool silent) => Pages.Go(workshop!, silent);

    /// <summary>If a campaign has only one kind of play, that page opens at once; the campaign's menu is seen on the way back.</summary>
    public void GoToCampaignMenu(Campaign campaign, bool silent)
    {
        Session.ContinueCampaign = campaign;
        playmenu.campaign = chapters.campaing = arenas.campaign = practice.campaign = campaign;
        var onlyPage = silent ? null : OnlyPageOf(campaign);
        Pages.Go(playmenu, silent || onlyPage != null);
        if (onlyPage != null) Pages.Go(onlyPage);
    }

    /// <summary>The page of the only kind of play that a campaign has; null if it has several or none.</summary>
    private GONavLink? OnlyPageOf(Campaign campaign)
    {
        var hasChapters = campaign.ChapterLevels.Count > 0;
        var hasArenas = campaign.Arenas.Count > 0;
        var hasPractice = campaign.PracticeLevels.Count > 0;
        return (hasChapters, hasArenas, hasPractice) switch
        {
            (true, false, false) => chapters,
            (false, true, false) => arenas,
            (false, false, true) => practice,
            _ => null,
        };
    }

    public void GoToChapters(bool silent) => Pages.Go(chapters, silent);

    public void GoToArenas(bool silent) => Pages.Go(arenas, silent);

    public void GoToPractice(bool silent) => Pages.Go(practice, silent);

    public void GoToLevels(Chapter chapter, bool silent)
    {
        levels.chapter = Session.ContinueChapter = chapter;
        levels.campaign = playmenu.campaign;
        Pages.Go(levels, silent);
    }

    public void GoToLevelDetail(Level level, bool silent) => GoToDetail(levelDetail, level, silent);

    public void GoToOtherLevel(Level level, bool silent) => GoToDetail(levelDetail, level, silent);

    public void GoToArenaLevelDetail(Level level, bool silent) => GoToDetail(arenaDetail, level, silent);

    /// <summary>Joins the names of pages to a menu path. Separators within the names are escaped.</summary>
    public static string PathOf(IEnumerable<string> names) =>
        string.Join('/', names.Select(name => name.Replace("%", "%25").Replace("/", "%2F")));

    /// <summary>Opens the pages that a menu path names, as far as they still exist and are unlocked, and shows the last of them.</summary>
    public void GoToPath(string path)
    {
        var names = Array.ConvertAll(path.Split('/'), Uri.UnescapeDataString);
        var steps = StepsOf(names).ToList();
        for (var i = 0; i < steps.Count; i++)
        {
            var silent = i < steps.Count - 1;
            steps[i](silent);
        }
    }

    /// <summary>Closes the open pages and opens them again, with the new records of a catalogue that was reloaded.</summary>
    public void Reopen()
    {
        var names = Pages.Chunks.Value.ToList();
        Pages.GoWayBack();
        GoToPath(PathOf(names));

        // GoToPath goes no further than the list of arenas, so a single arena is opened here.
        if (names is not [_, _, Arenas.PageName, var arenaName]) return;
        var arena = arenas.campaign.Arenas.Find(entry => entry.Name == arenaName)?.Level;
        if (arena != null) GoToArenaLevelDetail(arena, silent: false);
    }

    protected override void Awake()
    {
        campaigns.OnCampaignSelected += campaign => GoToCampaignMenu(campaign, silent: false);
        playmenu.OnChapter += () => GoToChapters(silent: false);
        playmenu.OnArena += () => GoToArenas(silent: false);
        playmenu.OnCustom += () => GoToPractice(silent: false);
        chapters.OnChapterSelected += chapter => GoToLevels(chapter, silent: false);
        levels.OnLevelSelected += level => GoToLevelDetail(level, silent: false);
        arenas.OnLevelSelected += level => GoToArenaLevelDetail(level, silent: false);
        practice.OnLevelSelected += level => GoToOtherLevel(level, silent: false);
    }

    protected override void OnDestroy() => Thumbnail.ForgetAll();

    private void GoToDetail(DetailPage page, Level level, bool silent)
    {
        page.level = Session.ContinueLevel = level;
        page.campaign = Context.Instance.GameProgressManager.For(playmenu.campaign).Campaign;
        Pages.Go(page, silent);
    }

    /// <summary>Each step opens one page. Its argument tells whether to do so silently.</summary>
    private IEnumerable<Action<bool>> StepsOf(string[] names)
    {
        if (names[0] != Campaigns.PageName) yield break;
        yield return GoToCampaigns;

        if (names.Length < 2) yield break;
        var progress = Context.Instance.GameProgressManager.Managers.GetValueOrDefault(names[1]);

        // A campaign may have the same name as the workshop's page. Then only a longer path leads to the campaign.
        var isWorkshop = names[1] == workshop?.Name && (names.Length == 2 || progress == null);
        if (isWorkshop)
        {
            yield return GoToWorkshop;
        }
        else if (progress != null)
        {
            yield return silent => GoToCampaignMenu(progress.Campaign, silent);
            foreach (var step in StepsInCampaign(progress, names[2..])) yield return step;
        }
    }

    /// <summary>The steps to the named pages of a campaign, as far as these exist and are unlocked.</summary>
    private IEnumerable<Action<bool>> StepsInCampaign(CampaignProgressManager progress, string[] names)
    {
        switch (names.FirstOrDefault())
        {
            case Chapters.PageName:
                yield return GoToChapters;
                var chapterName = names.ElementAtOrDefault(1);
                var raceName = names.ElementAtOrDefault(2);

                // Of several chapters with the same name, it's the one with that level, or else the one that was open last.
                var chapter = progress.Campaign.Chapters.Where(chapter => chapter.Name == chapterName)
                    .MaxBy(chapter => (chapter.Levels.Exists(entry => entry.Name == raceName), chapter == Session.ContinueChapter));
                if (chapter == null || !progress.IsChapterUnlocked(chapter.Name!)) break;
                yield return silent => GoToLevels(chapter, silent);
                if (chapter.Levels.Find(entry => entry.Name == raceName) is { } race && progress.IsLevelUnlocked(race.Name!))
                    yield return silent => GoToLevelDetail(race.Level!, silent);
                break;
            case Arenas.PageName:
                yield return GoToArenas;
                break;
            case Practice.PageName:
                yield return GoToPractice;
                var levelName = names.ElementAtOrDefault(1);
                var level = progress.Campaign.PracticeLevels.Find(entry => entry.Name == levelName);
                if (level != null && Practice.IsUnlocked(progress, level))
                    yield return silent => GoToOtherLevel(level.Level!, silent);
                break;
        }
    }
}
