using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Ui;

/// <summary>Lets the user control the interface with a gamepad, and move the focus with the arrow keys too.</summary>
public sealed class UiNavManager : Singleton<UiNavManager>
{
    private const double FirstRepeat = 0.4;
    private const double NextRepeat = 0.15;
    private const float StickThreshold = 0.5f;

    /// <summary>
    /// Keys that were pressed while nothing had the focus. They are handled in the next Update, because a screen that has just opened gives
    /// a control the focus when it starts.
    /// </summary>
    private readonly Queue<KeyEvent> keysWithoutFocus = [];
    private MoveDirection heldDirection;
    private double repeatAt;
    private KeyCode movingKey;
    private SceneObject? pressed;
    private bool wasCaptured;

    static UiNavManager() => Application.Ended += static () => Disabled = false;

    /// <summary>Set by the editors, which use the same keys for other things.</summary>
    public static bool Disabled { get; set; }

    /// <summary>Whether the arrow keys move the focus. In a dialog or a drop-down list they always do, even in an editor.</summary>
    internal static bool HandlesArrows => !Disabled || FocusScope.Top is { Modal: true };

    /// <summary>Null unless the topmost panel belongs to a single player.</summary>
    private static UiNavOwner? Owner => FocusScope.Top?.GetComponent<UiNavOwner>();

    /// <summary>Whose gamepads are read.</summary>
    private static InputPlayer ActivePlayer => Owner?.Gamepads ?? InputLibrary.SystemPlayer;

    /// <summary>Gives a control the focus and makes that visible, by scrolling if necessary.</summary>
    public static void Focus(Component control)
    {
        EventSystem.Navigating = true;
        control.SelectAndReveal();
    }

    protected override void OnSingletonAwake() { }

    protected override void OnEnable() => EventSystem.KeyPressed += OnKeyPressed;

    protected override void OnDisable() => EventSystem.KeyPressed -= OnKeyPressed;

    /// <summary>Lets arrow keys, sticks and buttons of gamepads move and press the focused control.</summary>
    protected override void Update()
    {
        while (keysWithoutFocus.TryDequeue(out var key)) ReadArrow(key);

        // An input that the user has just bound to an action must not also act on the page.
        var isCaptured = wasCaptured || KeyCapture.IsActive;
        wasCaptured = KeyCapture.IsActive;
        if (KeyCapture.IsActive) movingKey = KeyCode.None;
        if (isCaptured) Hold(StickDirection(), repeats: false);
        if (isCaptured || Disabled) return;

        ReadStick();
        ReadButtons();
        var needsFocus = EventSystem.Navigating && EventSystem.Selected is null && Selectable.All.Count > 0;
        if (needsFocus && FirstControl() is { } first) Focus(first);
    }

    private void OnKeyPressed(KeyEvent key)
    {
        if (FocusedControl() is null) keysWithoutFocus.Enqueue(key);
        else ReadArrow(key);
    }

    /// <summary>Moves the focus if the key is an arrow, unless a text field needs it for its cursor.</summary>
    private void ReadArrow(KeyEvent key)
    {
        if (!HandlesArrows) return;
        var direction = Owner?.DirectionOf(key.Key) ?? DirectionOf(key.Key);
        if (direction == MoveDirection.None || BelongsToText(direction)) return;

        // A key that is still held from steering into the goal must not move the focus through the buttons of the results.
        var isHeldForSomethingElse = key.Repeated && key.Key != movingKey;
        if (isHeldForSomethingElse) return;
        movingKey = TryMove(direction) ? key.Key : KeyCode.None;
    }

    /// <summary>Moves the focus once when the stick is pushed, and again and again while it is held.</summary>
    private void ReadStick()
    {
        var direction = StickDirection();
        if (direction != heldDirection)
        {
            var hasMoved = direction != MoveDirection.None && TryMove(direction);
            Hold(direction, repeats: hasMoved);
        }
        else if (direction != MoveDirection.None && Clock.RealTime >= repeatAt)
        {
            repeatAt = TryMove(direction) ? Clock.RealTime + NextRepeat : double.PositiveInfinity;
        }
    }

    /// <summary>Remembers where the stick points, so that the focus doesn't move again before the first repeat.</summary>
    private void Hold(MoveDirection direction, bool repeats)
    {
        heldDirection = direction;
        repeatAt = repeats ? Clock.RealTime + FirstRepeat : double.PositiveInfinity;
    }

    /// <summary>Lets the gamepad's submit button press the focused control, just as a mouse button would.</summary>
    private void ReadButtons()
    {
        if (ActivePlayer.GetButtonDown(InputActions.UiSubmit, pastGate: true) && FocusedControl() is { } control)
        {
            Focus(control);
            pressed = control.SceneObject;
            pressed.Down();
        }

        if (pressed is { } button && !ActivePlayer.GetButton(InputActions.UiSubmit, pastGate: true))
        {
            pressed = null;
            button.Up();
            if (button.IsAlive && ReferenceEquals(button, EventSystem.Selected)) button.Click();
        }

        if (ActivePlayer.GetButtonDown(InputActions.UiBack, pastGate: true)) GoBack();
    }

    private static void GoBack()
    {
        if (EventSystem.Cancel() || FocusScope.Top is { Modal: true }) return;
        if (NavigationManager.Instance is { IsAlive: true, HasPages: true } pages) pages.GoBack();
    }

    /// <summary>
    /// Moves the focus. Returns false if there are no controls, or if they still slide in. Players are still steering then, and haven't
    /// read the buttons.
    /// </summary>
    private static bool TryMove(MoveDirection direction)
    {
        if (FocusedControl() is not { } from)
        {
            if (FirstControl(includingText: true) is not { } first) return false;
            Focus(first);
            return true;
        }

        if (from.GetComponentInParent<SideButtonAnimation>() is { IsUnderway: true }) return false;

        // A slider takes left and right for itself.
        var move = new MoveEvent { Direction = direction };
        EventSystem.Navigating = true;
        EventSystem.Execute<IMoveHandler>(from.SceneObject, handler => handler.OnMove(move));
        if (!move.Used && from.IsAlive) Focus(Neighbours.Find(from.Rect(), direction) ?? from);
        return true;
    }

    private static Selectable? FocusedControl() =>
        EventSystem.Selected?.GetComponent<Selectable>() is { } control && FocusScope.Reaches(control.SceneObject) ? control : null;

    /// <summary>
    /// The preselected control, or else the first one. Text fields don't count there unless asked for: one that was left with Escape would
    /// get the focus back at once.
    /// </summary>
    private static Selectable? FirstControl(bool includingText = false) =>
        Neighbours.First(static control => control.GetComponent<UiNavElement>() is { PreSelected: true })
        ?? Neighbours.First(control => includingText || control is not TextField);

    private static bool BelongsToText(MoveDirection direction) =>
        EventSystem.Selected?.GetComponent<TextField>() is { HasKeyboard: true } field
        && (field.MultiLine || direction is MoveDirection.Left or MoveDirection.Right);

    private static MoveDirection StickDirection()
    {
        var x = ActivePlayer.GetAxis(InputActions.UiHorizontal, pastGate: true);
        var y = ActivePlayer.GetAxis(InputActions.UiVertical, pastGate: true);
        if (MathF.Max(MathF.Abs(x), MathF.Abs(y)) < StickThreshold) return MoveDirection.None;
        if (MathF.Abs(x) > MathF.Abs(y)) return x > 0 ? MoveDirection.Right : MoveDirection.Left;
        return y > 0 ? MoveDirection.Up : MoveDirection.Down;
    }

    internal static MoveDirection DirectionOf(KeyCode key) => key switch
    {
        KeyCode.LeftArrow => MoveDirection.Left,
        KeyCode.UpArrow => MoveDirection.Up,
        KeyCode.RightArrow => MoveDirection.Right,
        KeyCode.DownArrow => MoveDirection.Down,
        _ => MoveDirection.None,
    };
}
