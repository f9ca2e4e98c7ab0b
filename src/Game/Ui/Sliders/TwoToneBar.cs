using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>The bar of sliders and progress bars. Its text has one colour on the filled part and another one on the rest.</summary>
public sealed class TwoToneBar : Component, IView
{
    private readonly UiTheme theme = UiTheme.Current;
    private RectTransform foreground = null!;
    private RectTransform? grips;

    public Shape Track { get; private set; } = null!;

    public Shape ForegroundFill { get; private set; } = null!;

    public Label BackgroundText { get; private set; } = null!;

    public Label ForegroundText { get; private set; } = null!;

    /// <summary>How much of the bar is filled, from 0 to 1.</summary>
    public float Fraction => foreground.AnchorMax.x;

    public void Show(float fraction, string text)
    {
        fraction = float.IsNaN(fraction) ? 0 : Math.Clamp(fraction, 0, 1);
        foreground.AnchorMax = new Vector2(fraction, 1);
        BackgroundText.Text = text;
        ForegroundText.Text = text;
        PlaceGrips();
    }

    public void ShowUsable(bool usable) => ForegroundFill.Color = usable ? theme.Chosen : theme.Disabled;

    /// <summary>Adds small grips above and below the end of the filled part, which show that it can be dragged.</summary>
    public void AddGrips()
    {
        Shape Grip(Vector2 edge) => Box(theme.Chosen, 3).At(edge, 0, -6, 12, 10);
        grips = this.Add(Area(Grip(Corner.Top), Grip(Corner.Bottom))).Fill();
        PlaceGrips();
    }

    void IView.Build()
    {
        var radius = theme.IsEditor ? theme.FieldRadius : Style.SliderRadius;
        var textStyle = theme.CaptionText with { Size = theme.IsEditor ? 22 : 28 };

        // The text exists twice, at the same position. The foreground clips its text to the filled part of the bar. On the rest, the text
        // in the background is visible.
        Track = this.WithBackground(theme.Field, radius).GetComponent<Shape>()!.Stroked(theme.Line, theme.Stroke);
        this.Fill().Holds(
            BackgroundText = Text("", textStyle, theme.Text, TextAlign.Center).WithoutMarkup().Fill(),
            foreground = Area(
                (ForegroundFill = Box(theme.Chosen, radius)).Fill().Pivoted(Corner.Left).Holds(
                    ForegroundText = Text("", textStyle, theme.OnChosen, TextAlign.Center).WithoutMarkup().Fill())).Fill());
        foreground.SceneObject.AddComponent<Mask>();

        // The fill is as wide as the whole bar, not as its parent. OnRectChanged sets this width.
        ForegroundFill.Rect.AnchorMax = Corner.TopLeft;
    }

    protected override void OnEnable() => OnRectChanged();

    protected override void OnRectChanged()
    {
        ForegroundFill.Rect.SizeDelta = new Vector2(this.Rect().Size.x, 0);
        PlaceGrips();
    }

    private void PlaceGrips()
    {
        if (grips is null) return;
        grips.AnchorMin = new Vector2(Fraction, 0);
        grips.AnchorMax = new Vector2(Fraction, 1);

        // Hide the grips near the ends of the bar: because of its round corners, there would be a gap between the bar and the grips.
        var distanceToEnd = MathF.Min(Fraction, 1 - Fraction) * this.Rect().Size.x;
        grips.SceneObject.Active = distanceToEnd > Track.Radius / 2;
    }
}
