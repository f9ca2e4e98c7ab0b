using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A dial that shows in which direction a player steers. It can have any square size.</summary>
public sealed class DirectionUi : Component, IView
{
    private const float DefaultSize = 320;

    /// <summary>Relative to the width of <see cref="Enclosure"/>.</summary>
    private const float StickThickness = 0.05f;

    /// <summary>From -1 to 1 on each axis.</summary>
    public Vector2 Direction;

    private Shape marble = null!;

    /// <summary>The line from the centre of the dial to the marble.</summary>
    private Polyline stick = null!;
    private Vector2 shownPosition;

    public Transform Pointer => marble.Transform;

    /// <summary>The area in which the centre of the marble can move.</summary>
    public RectTransform Enclosure { get; private set; } = null!;

    public Color Color
    {
        set => marble.Color = value;
    }

    void IView.Build()
    {
        var theme = UiTheme.Current;
        this.Sized(DefaultSize, DefaultSize, flexibleWidth: 0).Rect().SizeDelta = Vector2.One * DefaultSize;

        var dial = Part(Box(theme.Control, Shape.Pill).Stroked(theme.Line, theme.Stroke + 2), 1, 1);
        var horizontalLine = Part(Box(theme.Line), 0.84f, 0.012f);
        var verticalLine = Part(Box(theme.Line), 0.012f, 0.84f);
        stick = Element<Polyline>().Fill();
        marble = Part(Box(Style.Players[0], Shape.Pill).Stroked(Color.White, theme.Stroke + 1), 0.34f, 0.34f);
        var highlight = Part(Box(Color.White.WithAlpha(0.8f), Shape.Pill), 0.18f, 0.18f, center: new Vector2(0.36f, 0.66f));
        Enclosure = Part(Area(stick, marble.Holds(highlight)), 0.76f, 0.76f);
        this.Holds(dial, horizontalLine, verticalLine, Enclosure);
        stick.Color = theme.Text;
        foreach (var graphic in GetComponentsInChildren<Graphic>(includeInactive: true)) graphic.RaycastTarget = false;
    }

    protected override void Update()
    {
        var position = Direction * Enclosure.Size / 2;
        if (position == shownPosition) return;
        shownPosition = position;
        Pointer.LocalPosition = position;
        stick.Thickness = Enclosure.Size.x * StickThickness;
        stick.SetPoints([Vector2.Zero, position]);
    }

    /// <summary>Places an element in its parent. Width, height and centre are fractions of the parent's size.</summary>
    private static T Part<T>(T element, float width, float height, Vector2? center = null) where T : Component
    {
        var rect = element.Fill().Rect();
        rect.AnchorMin = (center ?? Corner.Center) - new Vector2(width, height) / 2;
        rect.AnchorMax = (center ?? Corner.Center) + new Vector2(width, height) / 2;
        return element;
    }
}
