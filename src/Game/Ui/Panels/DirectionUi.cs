using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A marble on a dial that shows where somebody steers. It takes any square size.</summary>
public sealed class DirectionUi : Component, IView
{
    private const float DefaultSize = 320;

    /// <summary>As a fraction of the enclosure's width.</summary>
    private const float StickThickness = 0.05f;

    /// <summary>From -1 to 1 on each axis.</summary>
    public Vector2 Direction;

    private Shape marble = null!;

    /// <summary>The line from the middle of the dial to the marble.</summary>
    private Polyline stick = null!;
    private Vector2 shownPosition;

    public Transform Pointer => marble.Transform;

    /// <summary>The area that the middle of the marble can reach.</summary>
    public RectTransform Enclosure { get; private set; } = null!;

    public Color Color
    {
        set => marble.Color = value;
    }

    void IView.Build()
    {
        var theme = UiTheme.Current;
        this.Sized(DefaultSize, DefaultSize, flexibleWidth: 0).Rect().SizeDelta = Vector2.One * DefaultSize;

        // A round dial with a cross. On it, the marble with its highlight and the stick.
        this.Holds(
            Part(Box(theme.Control, Shape.Pill).Stroked(theme.Line, theme.Stroke + 2), 1, 1),
            Part(Box(theme.Line), 0.84f, 0.012f),
            Part(Box(theme.Line), 0.012f, 0.84f),
            Enclosure = Part(Area(
                stick = Element<Polyline>().Fill(),
                Part(marble = Box(Style.Players[0], Shape.Pill).Stroked(Color.White, theme.Stroke + 1), 0.34f, 0.34f).Holds(
                    Part(Box(Color.White.WithAlpha(0.8f), Shape.Pill), 0.18f, 0.18f, middle: new Vector2(0.36f, 0.66f)))), 0.76f, 0.76f));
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

    /// <summary>Width, height and middle are fractions of the parent's size.</summary>
    private static T Part<T>(T element, float width, float height, Vector2? middle = null) where T : Component
    {
        var rect = element.Fill().Rect();
        rect.AnchorMin = (middle ?? Corner.Center) - new Vector2(width, height) / 2;
        rect.AnchorMax = (middle ?? Corner.Center) + new Vector2(width, height) / 2;
        return element;
    }
}
