using Rollendra.Game.Data;
using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>Opens the pages between the main menu and a level, and reopens them when the player comes back from the level.</summary>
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

    /// <param name="silent">Opens the page without showing it, because another page will be opened on top of it immediately.</param>
    private delegate void PageOpener(bool silent);

    /// <summary>The workshop's page, set by the scene. If null, the workshop can't be opened.</summary>
    public GONavLink? workshop
    {
        get => campaigns.workshop;
        set => campaigns.workshop = value;
    }

    private static NavigationManager Pages => NavigationManager.Instance;

    private static LevelSettings Session => LevelSession.Settings;

    /// <summary>Creates the pages and adds them to the menu.</summary>
    public static LevelChooser Create(GameNavigation frame)
    {
        using var hold = Waking.DeferAwake();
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

    /// <summary>Opens the menu of a campaign. If it has only one button, also opens that button's page, unless silent.</summary>
    public void GoToCampaignMenu(Campaign campaign, bool silent)
    {
        Session.ContinueCampaign = campaign;
        playmenu.campaign = chapters.campaing = arenas.campaign = practice.campaign = campaign;
        var onlyPage = silent ? null : OnlyPageOf(campaign);
        Pages.Go(playmenu, silent || onlyPage != null);
        if (onlyPage != null) Pages.Go(onlyPage);
    }

    /// <summary>Returns the chapters, arenas or practice page if the campaign has only levels of that kind, and null otherwise.</summary>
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

    /// <summary>Opens the page of a practice level.</summary>
    public void GoToOtherLevel(Level level, bool silent) => GoToDetail(levelDetail, level, silent);

    public void GoToArenaLevelDetail(Level level, bool silent) => GoToDetail(arenaDetail, level, silent);

    /// <summary>Joins the names of pages to a path, such as "Play/Colors/Race". Escapes slashes in the names.</summary>
    public static string PathOf(IEnumerable<string> names) =>
        string.Join('/', names.Select(name => name.Replace("%", "%25").Replace("/", "%2F")));

    /// <summary>
    /// Opens the pages of a path from <see cref="PathOf"/>. Stops before a page that is locked, no longer exists or shows a single arena.
    /// </summary>
    public void GoToPath(string path)
    {
        var names = Array.ConvertAll(path.Split('/'), Uri.UnescapeDataString);
        var openers = FindPageOpeners(names).ToList();
        for (var i = 0; i < openers.Count; i++)
        {
            var hasNext = i < openers.Count - 1;
            openers[i](silent: hasNext);
        }
    }

    /// <summary>Closes and reopens the open pages after the levels were reloaded, so that the pages show the new data.</summary>
    public void Reopen()
    {
        var pageNames = Pages.Chunks.Value.ToList();

        // Closes all pages.
        Pages.GoWayBack();
        GoToPath(PathOf(pageNames));

        // GoToPath stops at the list of arenas. If the page of a single arena was open, its path was "Play/CAMPAIGN/Arena/NAME".
        if (pageNames is not [_, _, Arenas.PageName, var arenaName]) return;
        var arena = arenas.campaign.Arenas.Find(entry => entry.Name == arenaName)?.Level;
        if (arena != null) GoToArenaLevelDetail(arena, silent: false);
    }

    protected override void Awake()
    {
        // OnCustom is raised by the practice button.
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

    /// <summary>Returns a method for each page of a path, which opens that page.</summary>
    /// <param name="names">The parts of the path.</param>
    private IEnumerable<PageOpener> FindPageOpeners(string[] names)
    {
        if (names[0] != Campaigns.PageName) yield break;
        yield return GoToCampaigns;

        if (names.Length < 2) yield break;
        var progress = Context.Instance.GameProgressManager.Managers.GetValueOrDefault(names[1]);

        // A campaign may have the same name as the workshop's page. A path with further pages must mean the campaign.
        var mustBeCampaign = progress != null && names.Length > 2;
        if (names[1] == workshop?.Name && !mustBeCampaign)
        {
            yield return GoToWorkshop;
        }
        else if (progress != null)
        {
            yield return silent => GoToCampaignMenu(progress.Campaign, silent);
            foreach (var opener in FindPageOpenersInCampaign(progress, names[2..])) yield return opener;
        }
    }

    /// <summary>Returns a method for each page of a path within a campaign.</summary>
    /// <param name="names">The parts of the path after the campaign's name.</param>
    private IEnumerable<PageOpener> FindPageOpenersInCampaign(CampaignProgressManager progress, string[] names)
    {
        switch (names.FirstOrDefault())
        {
            case Chapters.PageName:
                yield return GoToChapters;
                var chapterName = names.ElementAtOrDefault(1);
                var raceLevelName = names.ElementAtOrDefault(2);

                // Several chapters may have the same name. Prefer the one that contains the level, then the one that was open last.
                var chapter = progress.Campaign.Chapters.Where(candidate => candidate.Name == chapterName)
                    .OrderByDescending(candidate => candidate.Levels.Exists(entry => entry.Name == raceLevelName))
                    .ThenByDescending(candidate => candidate == Session.ContinueChapter)
                    .FirstOrDefault();
                if (chapter == null || !progress.IsChapterUnlocked(chapter.Name!)) break;
                yield return silent => GoToLevels(chapter, silent);
                var raceLevel = chapter.Levels.Find(entry => entry.Name == raceLevelName);
                if (raceLevel != null && progress.IsLevelUnlocked(raceLevel.Name!))
                    yield return silent => GoToLevelDetail(raceLevel.Level!, silent);
                break;
            case Arenas.PageName:
                yield return GoToArenas;
                break;
            case Practice.PageName:
                yield return GoToPractice;
                var practiceLevelName = names.ElementAtOrDefault(1);
                var practiceLevel = progress.Campaign.PracticeLevels.Find(entry => entry.Name == practiceLevelName);
                if (practiceLevel != null && LevelPreview.IsUnlocked(progress, practiceLevel))
                    yield return silent => GoToOtherLevel(practiceLevel.Level!, silent);
                break;
        }
    }
}
