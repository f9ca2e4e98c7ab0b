using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Ui;

/// <summary>Lets the user control the interface with gamepads and arrow keys.</summary>
public sealed class UiNavManager : Singleton<UiNavManager>
{
    private const double FirstRepeatSeconds = 0.4;
    private const double NextRepeatSeconds = 0.15;
    private const float StickThreshold = 0.5f;

    /// <summary>
    /// Keys that were pressed while nothing had the focus. They are handled in the next Update, because a screen that has just opened gives
    /// a control the focus when it starts.
    /// </summary>
    private readonly Queue<KeyEvent> postponedKeys = [];
    private MoveDirection heldDirection;
    private double repeatAt;

    /// <summary>The arrow key that last moved the focus. Only this one may repeat.</summary>
    private KeyCode movingKey;
    private SceneObject? pressed;
    private bool wasCapturing;

    static UiNavManager() => Application.Ended += static () => Disabled = false;

    /// <summary>Set by the editors, which use the same keys for other purposes.</summary>
    public static bool Disabled { get; set; }

    /// <summary>Whether the arrow keys move the focus. In a dialog or a drop-down list they always do, even in an editor.</summary>
    internal static bool HandlesArrows => !Disabled || FocusScope.Top is { Modal: true };

    /// <summary>Null unless the topmost panel belongs to a single player.</summary>
    private static UiNavOwner? Owner => FocusScope.Top?.GetComponent<UiNavOwner>();

    /// <summary>The player whose gamepads control the interface.</summary>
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

    /// <summary>Moves the focus with arrow keys and gamepad sticks, and presses the focused control with gamepad buttons.</summary>
    protected override void Update()
    {
        while (postponedKeys.TryDequeue(out var key)) ReadArrow(key);

        // While the user assigns a key or button to an action, and one frame longer, it must not control the interface.
        var isCapturing = KeyCapture.IsActive;
        var ignoresInput = isCapturing || wasCapturing;
        wasCapturing = isCapturing;
        if (isCapturing) movingKey = KeyCode.None;

        // If the stick is pushed now, treat it as held. Otherwise, it would move the focus as soon as the assignment is finished.
        if (ignoresInput) SetHeldDirection(StickDirection(), repeats: false);
        if (ignoresInput || Disabled) return;

        ReadStick();
        ReadButtons();
        var needsFocus = EventSystem.Navigating && EventSystem.Selected is null && Selectable.All.Count > 0;
        if (needsFocus && FirstControl() is { } first) Focus(first);
    }

    private void OnKeyPressed(KeyEvent key)
    {
        if (FocusedControl() is null) postponedKeys.Enqueue(key);
        else ReadArrow(key);
    }

    /// <summary>Moves the focus if the key is an arrow, unless a text field needs it for its cursor.</summary>
    private void ReadArrow(KeyEvent key)
    {
        if (!HandlesArrows) return;
        var direction = Owner?.DirectionOf(key.Key) ?? DirectionOf(key.Key);
        if (direction == MoveDirection.None || IsUsedByTextField(direction)) return;

        // Ignore repeats of a key that wasn't pressed to move the focus: players may still hold it from steering into the finish.
        var isHeldForSomethingElse = key.Repeated && key.Key != movingKey;
        if (isHeldForSomethingElse) return;
        movingKey = TryMove(direction) ? key.Key : KeyCode.None;
    }

    /// <summary>Moves the focus when the stick is pushed, and repeatedly while it is held.</summary>
    private void ReadStick()
    {
        var direction = StickDirection();
        if (direction != heldDirection)
        {
            var hasMoved = direction != MoveDirection.None && TryMove(direction);
            SetHeldDirection(direction, repeats: hasMoved);
        }
        else if (direction != MoveDirection.None && Clock.RealTime >= repeatAt)
        {
            repeatAt = TryMove(direction) ? Clock.RealTime + NextRepeatSeconds : double.PositiveInfinity;
        }
    }

    /// <summary>Stores the stick's direction. Until it changes, the focus doesn't move again, except for repeats.</summary>
    private void SetHeldDirection(MoveDirection direction, bool repeats)
    {
        heldDirection = direction;
        repeatAt = repeats ? Clock.RealTime + FirstRepeatSeconds : double.PositiveInfinity;
    }

    /// <summary>Handles the back button, and the submit button, which presses the focused control like a mouse button.</summary>
    private void ReadButtons()
    {
        // `pastGate`: an open dialog closes the input gate, so that the game gets no input, but the interface still needs it.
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
    /// Moves the focus. Returns false if there are no controls, or if they are still sliding in: after a race, players may still be holding
    /// their steering keys then.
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

        // Some controls use the direction themselves, for example a slider for its value. Otherwise, the focus moves.
        var move = new MoveEvent { Direction = direction };

        // Highlight the focused control until the pointer is used again.
        EventSystem.Navigating = true;
        EventSystem.Execute<IMoveHandler>(from.SceneObject, handler => handler.OnMove(move));
        if (!move.Used && from.IsAlive) Focus(Neighbours.Find(from.Rect(), direction) ?? from);
        return true;
    }

    private static Selectable? FocusedControl() =>
        EventSystem.Selected?.GetComponent<Selectable>() is { } control && FocusScope.Reaches(control.SceneObject) ? control : null;

    /// <summary>
    /// Returns the preselected control or, if there is none, the first control. The latter is no text field by default: one that the user
    /// has left with Escape would get the focus back at once.
    /// </summary>
    private static Selectable? FirstControl(bool includingText = false) =>
        Neighbours.First(static control => control.GetComponent<UiNavElement>() is { PreSelected: true })
        ?? Neighbours.First(control => includingText || control is not TextField);

    /// <summary>Whether a text field needs this arrow key to move its cursor.</summary>
    private static bool IsUsedByTextField(MoveDirection direction) =>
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
