using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using Rollendra.Game.Workshop;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Base class of the last page before a level starts. Shows a picture, the description, settings and the play button.</summary>
public abstract class DetailPage : GONavLink
{
    private const float MaxPanelWidth = 880;

    /// <summary>Page height below which the controls are made smaller, in canvas units.</summary>
    private const float MinHeightForFullSize = 1200;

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

    /// <summary>Creates a control for choosing one of a few options. Its text is larger than usual, to suit the high rows here.</summary>
    public static ListView Choice()
    {
        using var theme = (UiTheme.Play with { CaptionText = Style.SmallButton }).MakeCurrent();
        return ListView.Choice();
    }

    /// <summary>Creates the contents of the page.</summary>
    /// <param name="above">An element above the description.</param>
    /// <param name="below">An element between the description and the play button.</param>
    /// <param name="onPicture">An element on top of the picture. It must already have a position.</param>
    protected void BuildPage(Component? above, Component below, Component? onPicture = null) => this.Fill().Holds(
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
        thumbnail.Show(Thumbnail.Of(level).FullSize);
        title.Text = level.Name!.ToUpperInvariant();
        description.Value = level.Description?.ToUpperInvariant() ?? "";
        descriptionLabel.SceneObject.Active = description.Value != "";
        workshopVote.workshopItem = level;
        workshopItemUpdateDetail.WorkshopItem = level;
    }

    protected override void OnRectChanged() => FitToWindow();

    /// <param name="compact">Whether the controls have to be smaller, because the window is low.</param>
    protected virtual void SetSizes(bool compact) => continueButton.Sized(height: compact ? 112 : 136);

    /// <summary>Reopens the pages. All levels were reloaded, and the open pages still hold the old objects.</summary>
    private static void ShowUpdated() => SceneManager.Find<LevelChooser>()!.Reopen();

    private void FitToWindow()
    {
        var size = this.Rect().Size;
        var isCompact = size.y < MinHeightForFullSize;
        panel.Sized(width: MathF.Min(MaxPanelWidth, 0.4f * size.x));
        panel.Spacing = isCompact ? Space.Small : Space.Medium;
        SetSizes(isCompact);
    }
}
