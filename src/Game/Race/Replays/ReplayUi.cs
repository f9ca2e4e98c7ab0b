/*
 * Builds the on-screen overlay of a running replay and keeps the widgets that change afterwards.
 * Build fills the fields and properties, so the time, the controls, the player selection and the
 * name plates can be used only once it has run. The overlay doesn't look up the playback position
 * or the balls itself; both are handed in through Time and AddNamePlate.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Objects;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>Overlay of a replay: time, playback controls, player selection, and the players' names above their balls.</summary>
public sealed class ReplayUi : Component, IView
{
    private RectTransform namePlates = null!;
    private Label timeLabel = null!;

    public PlaybackControls Controls { get; private set; } = null!;
    public PlayerSelection Players { get; private set; } = null!;

    /// <summary>
    /// Shows plain seconds with two decimals, even beyond a minute: 83.456 becomes 83.46.
    /// </summary>
    public float Time
    {
        set => timeLabel.Text = $"{value:F2}";
    }

    /// <summary>
    /// The assignments inside the expression store the widgets while the tree is put together.
    /// Dropping one leaves its member null, despite the null! initializer.
    /// </summary>
    void IView.Build() => this.OnLayer(UiLayer.Race).Holds(
        namePlates = Area().Fill(),
        Row(gap: Space.Medium,
                timeLabel = Text("", Style.Clock with { Size = 64 }, align: TextAlign.Center).WithEvenDigits().Sized(width: 264),
                Controls = View<PlaybackControls>())
            .Padded(new Padding(Space.Wide, 0)).WithBackground(UiTheme.Current.Panel, Shape.Pill)
            .At(Corner.Bottom, 0, Space.Large, 0, 152).FittingContent(height: false),
        Players = View<PlayerSelection>().At(Corner.BottomRight, Space.Large, Space.Large, 376, 0).FittingContent(width: false));

    public void AddNamePlate(GameEntity ball) => namePlates.Add(NamePlate.For(ball));
}
