using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>The first page on the way to a level: all campaigns, those that can be installed, and the way to the workshop.</summary>
public sealed class Campaigns : LevelPreview, IView
{
    public const string PageName = "Play";

    private const int MostSlides = 10;

    /// <summary>If null, the page has no button for the workshop.</summary>
    public GONavLink? workshop;

    public event Action<Campaign>? OnCampaignSelected;

    public Community Community { get; private set; } = null!;

    void IView.Build()
    {
        Community = this.Named(PageName).SceneObject.AddComponent<Community>();
        BuildAround(CardShelf.Row());
    }

    protected override void MakeCards()
    {
        foreach (var campaign in Store.Managers.Values.Select(manager => manager.Campaign).Where(campaign => VisibleLevels(campaign).Any()))
            MakeCard(campaign);
        PreselectFirstCard();
        Community.Show(cardContainer.Cards, refresh: OnEnterCallback);
        if (workshop is { } page)
            WorkshopNavButton.Attach(cardContainer.Cards.Add(SignCard.Outlined(GoogleIcons.public_icon, "WORKSHOP")), page);
    }

    private void MakeCard(Campaign campaign)
    {
        var card = createCard(campaign.Name!, ThumbnailsOf(campaign));
        card.Unlock(animate: false);
        WhenOpened(card, () => OnCampaignSelected?.Invoke(campaign));
        if (campaign.Writable) Edit(card, campaign, campaign.AllLevels.Find(entry => entry.Level is { Writable: true })?.Level);
        if (campaign.Deletable) Delete(card, "campaign", () => Context.Instance.LevelManager.Delete(campaign));
        AddOption(card, "reset progress", () => ResetProgress(campaign).Forget());
    }

    private static IEnumerable<Level> VisibleLevels(Campaign campaign) =>
        campaign.AllLevels.Select(entry => entry.Level).OfType<Level>().Where(level => !level.Hidden);

    private static bool HasThumbnail(Level level) => !string.IsNullOrEmpty(level.ThumbnailPath);

    private static Thumbnail[] ThumbnailsOf(Campaign campaign) => string.IsNullOrEmpty(campaign.ThumbnailPath)
        ? [.. VisibleLevels(campaign).Where(HasThumbnail).Shuffle().Take(MostSlides).Select(Thumbnail.Of)]
        : [Thumbnail.Of(campaign)];

    private static async Task ResetProgress(Campaign campaign)
    {
        var question = $"are you sure you want to delete progress for {campaign.Name}?";
        if (!await DialogUiManager.Instance.Delete("delete campaign progress", question)) return;
        Store.For(campaign).Clear();
        Store.Save();
    }
}
