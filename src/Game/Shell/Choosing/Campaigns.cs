using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>The first page after "Play". Shows the campaigns, the community campaigns to install, and a button for the workshop.</summary>
public sealed class Campaigns : LevelPreview, IView
{
    public const string PageName = "Play";

    private const int MaxSlides = 10;

    /// <summary>If null, the page has no button for the workshop.</summary>
    public GONavLink? workshop;

    public event Action<Campaign>? OnCampaignSelected;

    public Community Community { get; private set; } = null!;

    void IView.Build()
    {
        Community = this.Named(PageName).SceneObject.AddComponent<Community>();
        BuildPage(CardShelf.Row());
    }

    protected override void MakeCards()
    {
        foreach (var campaign in Store.Managers.Values.Select(manager => manager.Campaign))
            if (VisibleLevels(campaign).Any()) AddCard(campaign);
        PreselectFirstCard();
        Community.Show(cardContainer.Cards, refresh: OnEnterCallback);
        if (workshop is null) return;
        var workshopButton = cardContainer.Cards.Add(SignCard.Outlined(GoogleIcons.public_icon, "WORKSHOP"));
        WorkshopNavButton.Attach(workshopButton, workshop);
    }

    /// <summary>Adds a campaign's card. Its menu only has options that are possible: built-in campaigns can't be deleted.</summary>
    private void AddCard(Campaign campaign)
    {
        var card = createCard(campaign.Name!, ThumbnailsOf(campaign));
        card.Unlock(animate: false);
        WhenOpened(card, () => OnCampaignSelected?.Invoke(campaign));

        // Edit, Delete and AddOption each add an option to the card's menu.
        if (campaign.Writable)
        {
            var firstEditableLevel = campaign.AllLevels.Find(entry => entry.Level is { Writable: true })?.Level;
            Edit(card, campaign, firstEditableLevel);
        }

        if (campaign.Deletable) Delete(card, "campaign", () => Context.Instance.LevelManager.Delete(campaign));
        AddOption(card, "reset progress", () => ResetProgress(campaign).Forget());
    }

    private static IEnumerable<Level> VisibleLevels(Campaign campaign) =>
        campaign.AllLevels.Select(entry => entry.Level).OfType<Level>().Where(level => !level.Hidden);

    private static bool HasThumbnail(Level level) => !string.IsNullOrEmpty(level.ThumbnailPath);

    /// <summary>Returns the campaign's own picture. If it has none, returns pictures of some of its levels in random order.</summary>
    private static Thumbnail[] ThumbnailsOf(Campaign campaign)
    {
        if (!string.IsNullOrEmpty(campaign.ThumbnailPath)) return [Thumbnail.Of(campaign)];

        var someLevels = VisibleLevels(campaign).Where(HasThumbnail).Shuffle().Take(MaxSlides);
        return [.. someLevels.Select(Thumbnail.Of)];
    }

    private static async Task ResetProgress(Campaign campaign)
    {
        var question = $"are you sure you want to delete progress for {campaign.Name}?";
        if (!await DialogUiManager.Instance.Delete("delete campaign progress", question)) return;
        Store.For(campaign).Clear();
        Store.Save();
    }
}
