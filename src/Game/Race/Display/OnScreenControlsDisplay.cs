using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>Shows the virtual joysticks and d-pads of the players who use them, from the start of a level to its end.</summary>
public sealed class OnScreenControlsDisplay : Component
{
    private const float Size = 300;
    private const float KnobSize = 130;
    private const float Margin = 56;

    /// <summary>Margin in multiplayer races, where the corners are occupied by badges with the players' places.</summary>
    private const float MarginBesideBadge = 220;
    private const float Gap = 40;

    private readonly List<(PlayerSlot Slot, OnScreenControl Control)> controls = [];
    private RectTransform? canvas;

    /// <summary>Shows the mouse cursor if a player can steer by swiping with the mouse.</summary>
    private VisibleCursor? swipeCursor;

    /// <summary>Distance of the first control in a corner from the side of the screen.</summary>
    private float firstMargin;

    protected override void Start()
    {
        if (GameManager.Instance is not { } game) return;

        // Wait until the level is loaded and the players' balls exist. If that is already the case, the events invoke the handlers at once.
        game.OnLevelLoadedAutoTrigger += _ =>
        {
            game.GameplayManager!.OnPlayersPlaced += () => ShowControls(game);
        };
    }

    protected override void OnEnable() => PlayerControls.Changed += Arrange;

    protected override void OnDisable() => PlayerControls.Changed -= Arrange;

    /// <summary>Creates a joystick and a d-pad for each human player. <see cref="Arrange"/> then shows those that are in use.</summary>
    private void ShowControls(GameManager game)
    {
        if (game.GameplayManager is RaceReplayManager) return;
        game.GameplayManager!.OnOver += RemoveControls;

        canvas = Area().Named("On-Screen Controls").OnLayer(UiLayer.Race);
        canvas.SceneObject.AddComponent<NavigationSetActive>();
        swipeCursor = canvas.Add(Area().Named("Swipe").Hidden()).SceneObject.AddComponent<VisibleCursor>();
        firstMargin = game.Settings.Players.Length > 1 ? MarginBesideBadge : Margin;
        foreach (var player in game.Settings.Players)
        {
            var isHuman = player.ActorType == ActorType.Player;
            if (!isHuman || player.Slot == PlayerSlot.None) continue;
            var (joystick, _, dPad) = SteeringDevices.Of(player.Slot);

            var joystickControl = AddControl(player.Slot, joystick);
            joystickControl.Knob = joystickControl.Add(CreateKnob(player.Slot)).Rect;
            AddControl(player.Slot, dPad).Holds(CreateArrows());
        }

        Arrange();
    }

    private void RemoveControls()
    {
        controls.Clear();
        DestroyLater(canvas!.SceneObject);
    }

    private OnScreenControl AddControl(PlayerSlot slot, CustomController controller)
    {
        var ring = Box(Style.Ink0.WithAlpha(0.45f), Shape.Pill).Stroked(Color.White.WithAlpha(0.6f), Style.Stroke);
        canvas!.Add(ring.Named(controller.Name).Hidden());
        var control = ring.SceneObject.AddComponent<OnScreenControl>();
        control.Controller = controller;

        // Keep the mouse cursor visible, so that the control can also be used with the mouse.
        control.SceneObject.AddComponent<VisibleCursor>();
        controls.Add((slot, control));
        return control;
    }

    /// <summary>Shows the controls that the players have selected. Controls in the same corner are placed side by side.</summary>
    private void Arrange()
    {
        if (swipeCursor is { IsAlive: true }) swipeCursor.SceneObject.Active = CanSwipeWithMouse();
        var usedCorners = new List<ScreenPosition>();
        foreach (var (slot, control) in controls)
        {
            if (!control.IsAlive) continue;
            control.SceneObject.Active = PlayerControls.PlayerOf(slot).Has(control.Controller);
            if (!control.SceneObject.Active) continue;

            var corner = Context.Settings.Input[slot].PositionOf(control.Controller);
            var controlsInCorner = usedCorners.Count(used => used == corner);
            var sideMargin = firstMargin + controlsInCorner * (Size + Gap);
            control.At(JoystickFormatter.CornerOf(corner), sideMargin, Margin, Size, Size);
            usedCorners.Add(corner);
        }
    }

    /// <summary>Whether dragging with the mouse counts as a swipe. It doesn't if a player steers by moving the mouse.</summary>
    private static bool CanSwipeWithMouse() =>
        PlayerControls.Racing.Any(static slot => PlayerControls.PlayerOf(slot).Has(SteeringDevices.Of(slot).Swipe))
        && !PlayerControls.PlayersWith(SteeringDevices.Mouse).Any();

    private static Shape CreateKnob(PlayerSlot slot) =>
        Box(Style.Players[(int)slot - 1], Shape.Pill).Stroked(Color.White, Style.Stroke * 2)
            .At(Corner.Center, 0, 0, KnobSize, KnobSize).With(knob => knob.RaycastTarget = false);

    private static Label[] CreateArrows()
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
}
