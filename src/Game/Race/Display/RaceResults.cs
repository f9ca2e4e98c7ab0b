using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>Panel at the end of a race, with a thumbnail of the level, the times and the medals.</summary>
public sealed class RaceResults : Component, IView
{
    /// <summary>Width and height of the screen that are reserved for the margins, the heading and the buttons.</summary>
    private static readonly Vector2 reservedSize = new(160, 422);

    /// <summary>Seconds until the panel appears. Until then, the finish stays visible.</summary>
    private const float PanelDelay = 1;

    private HeadingStrip heading = null!;
    private ColumnLayout panel = null!;
    private Slideshow thumbnail = null!;
    private Medals medals = null!;
    private ColumnLayout raceTextContainer = null!;

    /// <summary>Despite its name, shows the player's global rank.</summary>
    private Label bestTime = null!;
    private CanvasGroup? bestTimeTransparency;
    private OldButton menuButton = null!;
    private string[] options = [];

    public event Action<string>? OnOptionSelected;

    /// <summary>The options that the menu button offers. The button is hidden if there are none.</summary>
    public IEnumerable<string> Options
    {
        set
        {
            options = [.. value];
            menuButton.SceneObject.Active = options.Length > 0;
        }
    }

    public Color Color
    {
        set => heading.Color = value;
    }

    void IView.Build() => this.Fill().Hidden().Holds(
        heading = HeadingStrip.Create(GoogleIcons.flag, "RESULTS").Carrying(
            menuButton = RoundButton(GoogleIcons.menu, 48).At(Corner.Right, Space.Huge, 4, 96, 96).WhenClicked(AskForOption).Hidden()),
        panel = Panel(
                Row(gap: Space.Large,
                    Column(gap: Space.Huge,
                        Box(Style.Ink2, Style.ButtonRadius).Sized(788, 444).Holds(
                            Icon(GoogleIcons.flag, 200, Style.Ink3).Fill(),
                            thumbnail = View<Slideshow>().Rounded(Style.ButtonRadius).Fill()),
                        medals = View<Medals>()),
                    Column(gap: 0,
                            raceTextContainer = Column(gap: 0),
                            Spacer(),
                            bestTime = Text("", Style.Clock with { Size = 72 }, align: TextAlign.Center).Sized(height: 120).Hidden())
                        .Stretching()).Aligned(Corner.TopLeft))
            .Padded(Space.Large).WithBackground(Style.Ink0.WithAlpha(Style.RacePanelOpacity))
            .At(Corner.Center, 0, 0, width: 1760, height: 708).FittingContent(width: false));

    /// <summary>Changes the heading for a race that nobody has finished in time.</summary>
    public void ShowTimeIsUp() => heading.SetHeading(GoogleIcons.alarm, "TIME'S UP");

    /// <summary>Shows the level's picture. It is loaded in the background, before the panel appears.</summary>
    public void ShowThumbnail(Thumbnail picture) => thumbnail.Show(picture);

    public void Show(List<ResultLine> lines)
    {
        SceneObject.Active = true;
        ShrinkToFit();
        heading.SlideIn();
        foreach (var line in lines) AddLine(line.Text, line.Color, line.Time, precision: 2);
        panel.AddCanvasGroup(alpha: 0).DoFade(1, 0.4f).Eased(Ease.OutQuad).Delayed(PanelDelay).OwnedBy(this);
    }

    /// <param name="precision">Number of decimals.</param>
    public void AddLine(string text, Color? color, float? time, int precision)
    {
        var line = raceTextContainer.Add(View<RaceText>());
        line.FirstText = text.ToUpperInvariant();
        line.SecondText = time?.ToString($"N{precision}") ?? "N/A";
        if (color is { } tint) line.IconColor = tint;
        else line.Icon = "";
        line.Show(animate: true);
    }

    /// <summary>Shows all medals up to the best one. Medals that were won in this race appear one after the other.</summary>
    public void ShowMedals(MedalType prev, MedalType current) => medals.Show(prev, current, delay: PanelDelay);

    /// <summary>Shows the player's rank on the global leaderboard, if there is one.</summary>
    public async Task ShowGlobalRank(string levelName)
    {
        var score = await Social.MyScore(levelName);
        if (score is null || score.Total == Score.UnknownTotal || !IsAlive) return;

        bestTime.ShowText(DescribeRank(score));
        bestTimeTransparency = bestTime.AddCanvasGroup(0);
        bestTimeTransparency.DoFade(1, 0.4f).Eased(Ease.OutQuad).Delayed(2).OwnedBy(this);
    }

    /// <summary>Returns null if the player isn't among the best 50 %.</summary>
    private static string? DescribeRank(Score score)
    {
        if (score.Rank == 1) return "WORLD RECORD";
        var fraction = (float)score.Rank / score.Total;
        if (fraction < 0.01f) return $"TOP {fraction:P2}";
        return fraction < 0.5f ? $"TOP {fraction:P0}" : null;
    }

    private async Task AskForOption()
    {
        var option = await DialogUiManager.Instance.OptionsDialog(options, GoogleIcons.menu, "Options");
        if (option != null) OnOptionSelected?.Invoke(option);
    }

    protected override void AfterUpdate()
    {
        // Without a picture, the flag behind it is visible.
        thumbnail.Current.Enabled = thumbnail.Current.Texture != null;
        ShrinkToFit();
    }

    protected override void OnDestroy() => Thumbnail.ForgetAll();

    /// <summary>Scales the panel down if it doesn't fit the screen, due to a large interface scale or many players.</summary>
    private void ShrinkToFit()
    {
        var largestScale = (this.Rect().Size - reservedSize) / panel.Rect.Size;
        var scale = MathF.Min(1, MathF.Min(largestScale.x, largestScale.y));
        if (scale != panel.Transform.LocalScale.x) panel.Transform.LocalScale = Vector3.One * scale;
    }
}
