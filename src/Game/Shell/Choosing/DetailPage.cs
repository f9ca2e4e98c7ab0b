using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using Rollendra.Game.Workshop;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The last page before a race or an arena: its picture, and beside that its description and how to play it.</summary>
public abstract class DetailPage : GONavLink
{
    private const float MaxPanelWidth = 880;

    /// <summary>The page's height in canvas units. If it is less, everything has to be a little smaller.</summary>
    private const float TightBelow = 1200;

    public Campaign campaign = null!;
    public Level level = null!;

    private Slideshow thumbnail = null!;
    private Label title = null!;
    private ColumnLayout panel = null!;
    private Label descriptionLabel = null!;
    private ScrollingText description = null!;
    private WorkshopVote workshopVote = null!;
    private WorkshopItemUpdateDetail workshopItemUpdateDetail = null!;
    private OldButton continueButton = null!;

    public override string? AlternativeName => level?.Name;

    /// <summary>A control that chooses one of a few options, with letters that suit the high rows of these pages.</summary>
    public static ListView Choice()
    {
        using var look = (UiTheme.Play with { CaptionText = Style.SmallButton }).Use();
        return ListView.Choice();
    }

    /// <param name="above">Stands above the description.</param>
    /// <param name="below">Stands between the description and the button.</param>
    /// <param name="onPicture">Drawn over the picture. It sets its position itself.</param>
    protected void BuildAround(Component? above, Component below, Component? onPicture = null) => this.Fill().Holds(
        Row(gap: Space.Large,
                Area(
                        thumbnail = View<Slideshow>().Rounded(Style.PanelRadius).Fill(),
                        onPicture,
                        title = Text("", Style.PictureName).WithoutMarkup().Shrinking().AcrossBottom(Space.Small, 128, margin: Space.Large))
                    .Stretching().Sized(flexibleHeight: 1),
                panel = Panel(
                        above,
                        descriptionLabel = Caption("DESCRIPTION"),
                        description = View<ScrollingText>(),
                        workshopVote = View<WorkshopVote>(),
                        workshopItemUpdateDetail = View<WorkshopItemUpdateDetail>().With(update => update.OnUpdated += ShowUpdated),
                        below,
                        continueButton = PushButton(GoogleIcons.play_arrow, "PLAY", ButtonLook.Confirm, Style.Number)
                            .WhenClicked(Play).PreSelected())
                    .Padded(44).Sized(flexibleHeight: 1))
            .Fill(Space.Page, Space.Page, Space.Page, GameNavigation.Top));

    protected abstract void Play();

    protected override void OnEnterCallback()
    {
        FitToWindow();
        thumbnail.Show(Thumbnail.Of(level));
        title.Text = level.Name!.ToUpperInvariant();
        description.Value = level.Description?.ToUpperInvariant() ?? "";
        descriptionLabel.SceneObject.Active = description.Value != "";
        workshopVote.workshopItem = level;
        workshopItemUpdateDetail.WorkshopItem = level;
    }

    protected override void OnRectChanged() => FitToWindow();

    /// <param name="tight">Whether the window is so low that everything has to be a little smaller.</param>
    protected virtual void SetSizes(bool tight) => continueButton.Sized(height: tight ? 112 : 136);

    /// <summary>Opens the pages again: the catalogue was reloaded, so the open ones still hold its old records.</summary>
    private static void ShowUpdated() => SceneManager.Find<LevelChooser>()!.Reopen();

    private void FitToWindow()
    {
        var size = this.Rect().Size;
        var isTight = size.y < TightBelow;
        panel.Sized(width: MathF.Min(MaxPanelWidth, 0.4f * size.x));
        panel.Spacing = isTight ? Space.Small : Space.Medium;
        SetSizes(isTight);
    }
}
