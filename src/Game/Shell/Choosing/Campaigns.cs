using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>The first page on the way to a level: all campaigns, those that can be installed, and the way to the workshop.</summary>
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
        BuildAround(CardShelf.Row());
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

    /// <summary>Adds the card of a campaign. Its menu only has entries that are possible: the built-in campaign can't be deleted.</summary>
    private void AddCard(Campaign campaign)
    {
        var card = createCard(campaign.Name!, ThumbnailsOf(campaign));
        card.Unlock(animate: false);
        WhenOpened(card, () => OnCampaignSelected?.Invoke(campaign));
        if (campaign.Writable)
        {
            var firstOwnLevel = campaign.AllLevels.Find(entry => entry.Level is { Writable: true })?.Level;
            Edit(card, campaign, firstOwnLevel);
        }

        if (campaign.Deletable) Delete(card, "campaign", () => Context.Instance.LevelManager.Delete(campaign));
        AddOption(card, "reset progress", () => ResetProgress(campaign).Forget());
    }

    private static IEnumerable<Level> VisibleLevels(Campaign campaign) =>
        campaign.AllLevels.Select(entry => entry.Level).OfType<Level>().Where(level => !level.Hidden);

    private static bool HasThumbnail(Level level) => !string.IsNullOrEmpty(level.ThumbnailPath);

    /// <summary>The campaign's own picture, or else those of some of its levels in random order.</summary>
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
