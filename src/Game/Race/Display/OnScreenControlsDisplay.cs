using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>Draws the joysticks and arrows of the players who steer with them, from the start of a level to its end.</summary>
public sealed class OnScreenControlsDisplay : Component
{
    private const float Size = 300;
    private const float KnobSize = 130;
    private const float Margin = 56;

    /// <summary>With several players their places stand in the corners.</summary>
    private const float BesidePlace = 220;
    private const float Gap = 40;

    private readonly List<(InputPlayer Player, OnScreenControl Control)> controls = [];
    private RectTransform? canvas;

    protected override void Start()
    {
        if (GameManager.Instance is { } game) game.OnLevelLoadedAutoTrigger += _ => Begin(game);
    }

    protected override void Update()
    {
        foreach (var (player, control) in controls) control.SceneObject.Active = player.Has(control.Controller);
    }

    private void Begin(GameManager game)
    {
        if (game.GameplayManager is RaceReplayManager) return;
        if (game.GameplayManager is ArenaManager arena) arena.OnOver += End;

        canvas = Area().Named("On-Screen Controls").OnLayer(UiLayer.Race);
        foreach (var player in game.Settings.Players)
            if (player is { ActorType: ActorType.Player, Slot: not PlayerSlot.None }) AddControls(canvas, player.Slot, game.Settings.Players.Length > 1 ? BesidePlace : Margin);
        game.GameplayManager!.OnEnd += _ => End();
    }

    private void End()
    {
        controls.Clear();
        DestroyLater(canvas!.SceneObject);
    }

    private void AddControls(RectTransform parent, PlayerSlot slot, float margin)
    {
        var (joystick, _, dPad) = SteeringDevices.Of(slot);
        var settings = Context.Settings!.Input[slot];
        var beside = settings.DPadPosition == settings.JoystickPosition && InputLibrary.GetPlayer(slot.ToString())!.Has(joystick);
        AddControl(joystick, settings.JoystickPosition, margin);
        AddControl(dPad, settings.DPadPosition, beside ? margin + Size + Gap : margin);

        void AddControl(CustomController controller, ScreenPosition position, float inwards)
        {
            var ring = parent.Add(Box(Style.Ink0.WithAlpha(0.45f), Shape.Lane).Stroked(Color.White.WithAlpha(0.6f), Style.Stroke))
                .Named(controller.Name).At(CornerOf(position), inwards, Margin, Size, Size).Hidden();
            var control = ring.SceneObject.AddComponent<OnScreenControl>();
            control.Controller = controller;
            if (controller == joystick) control.Knob = ring.Add(Knob(slot)).Rect;
            else ring.Holds(Arrows());
            controls.Add((InputLibrary.GetPlayer(slot.ToString())!, control));
        }
    }

    private static Shape Knob(PlayerSlot slot) =>
        Box(Style.Players[(int)slot - 1], Shape.Lane).Stroked(Color.White, Style.Stroke * 2)
            .At(Corner.Center, 0, 0, KnobSize, KnobSize).With(knob => knob.RaycastTarget = false);

    private static Label[] Arrows()
    {
        const float fromEdge = 14, size = 96;
        return
        [
            Icon(GoogleIcons.keyboard_arrow_up, size).At(Corner.Top, 0, fromEdge, size, size),
            Icon(GoogleIcons.keyboard_arrow_down, size).At(Corner.Bottom, 0, fromEdge, size, size),
            Icon(GoogleIcons.keyboard_arrow_left, size).At(Corner.Left, fromEdge, 0, size, size),
            Icon(GoogleIcons.keyboard_arrow_right, size).At(Corner.Right, fromEdge, 0, size, size),
        ];
    }

    private static Vector2 CornerOf(ScreenPosition position) => position switch
    {
        ScreenPosition.TopLeft => Corner.TopLeft,
        ScreenPosition.TopRight => Corner.TopRight,
        ScreenPosition.BottomRight => Corner.BottomRight,
        _ => Corner.BottomLeft,
    };
}
