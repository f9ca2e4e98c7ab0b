using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>Base class of dialogs and pop-ups. Shows a panel on top, blocks all other input, and reports clicks beside the panel.</summary>
public abstract class Overlay : Component, ICancelHandler
{
    /// <summary>Higher than the priority with which a race hides the cursor.</summary>
    private const int CursorPriority = 2;

    private Shape background = null!;
    private Component panel = null!;
    private Transform bodyParent = null!;
    private Color bodyColor = Color.White;

    /// <summary>Raised by clicks beside the panel, by Escape and by a gamepad's back button. The overlay doesn't close by itself.</summary>
    public event Action? OnBackgroundClicked;

    /// <summary>
    /// Called for Escape and a gamepad's back button if <see cref="OnBackgroundClicked"/> has no event handlers. For overlays that must not
    /// close when the user accidentally clicks beside them.
    /// </summary>
    public Action? EscapeAction { get; set; }

    /// <summary>Colour of the panel. Returns white until it has been set, even if the panel has another colour.</summary>
    public Color BodyColor
    {
        get => bodyColor;
        set
        {
            bodyColor = value;
            panel.GetComponent<Shape>()!.Color = value;
        }
    }

    /// <summary>The content of the panel, which can be any element. Destroyed together with the overlay.</summary>
    public Transform? Body
    {
        get => bodyParent.ChildCount > 0 ? bodyParent.GetChild(0) : null;
        set
        {
            if (value is not null) bodyParent.Add(value).LocalScale = Vector3.One;
        }
    }

    public bool IsOpen => IsAlive && SceneObject.Active;

    protected Vector2 CoveredSize => background.Rect().Size;

    /// <summary>
    /// Limits the overlay to the viewport of one player, so that the other players can still steer. Must be called before it wakes.
    /// </summary>
    public void KeepTo(Rect view)
    {
        GetComponent<FocusScope>()!.Modal = false;
        background.Rect().AnchorMin = new Vector2(view.XMin, view.YMin);
        background.Rect().AnchorMax = new Vector2(view.XMax, view.YMax);
    }

    /// <summary>Hides the overlay immediately and destroys it at the end of the frame, so that its content can still be read.</summary>
    public void Close()
    {
        if (!IsOpen) return;
        SceneObject.Active = false;
        DestroyLater(SceneObject);
    }

    /// <summary>Returns an action that closes the overlay and completes the task with the value. Later answers are ignored.</summary>
    public Action Answering<T>(TaskCompletionSource<T> answer, T value) => Closing(() => answer.TrySetResult(value));

    /// <summary>Returns an action that closes the overlay and then runs the given action. Does nothing if the overlay is closed.</summary>
    public Action Closing(Action? action = null) => () =>
    {
        if (!IsOpen) return;
        Close();
        action?.Invoke();
    };

    public void OnCancel(UiEvent data) => (OnBackgroundClicked ?? EscapeAction)?.Invoke();

    /// <summary>Creates the background, which covers the window, and adds the panel to it. Returns the background.</summary>
    /// <param name="bodyParent">The element to which the body is added. If null, the panel itself.</param>
    protected Shape Cover(UiLayer layer, Color shade, Component panel, Component? bodyParent = null)
    {
        this.panel = panel;
        this.bodyParent = (bodyParent ?? panel).Transform;
        background = this.OnLayer(layer).WithFocusScope(modal: true).Add(Box(shade).Named("Background").Fill().Holds(panel));
        background.SceneObject.AddComponent<InputPointerWrapper>().OnClick += _ => OnBackgroundClicked?.Invoke();

        // Without event handlers, this only prevents clicks on the panel from reaching the background.
        panel.SceneObject.AddComponent<InputPointerWrapper>();
        return background;
    }

    protected override void OnEnable() => CursorManager.Instance?.Add(SceneObject, CursorPriority, cursorVisble: true);

    protected override void OnDisable() => CursorManager.Instance?.Remove(SceneObject);
}
