using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>What dialogs and pop-ups share: they lie on top, have all input to themselves, and report a click beside their panel.</summary>
public abstract class Overlay : Component, ICancelHandler
{
    /// <summary>Higher than the priority with which a race hides the cursor.</summary>
    private const int CursorPriority = 2;

    private Shape background = null!;
    private Component panel = null!;
    private Transform bodyParent = null!;
    private Color bodyColor = Color.White;

    /// <summary>Also raised by Escape and by a gamepad's back button. It never closes anything by itself.</summary>
    public event Action? OnBackgroundClicked;

    /// <summary>
    /// What Escape and a gamepad's back button do if nobody listens to <see cref="OnBackgroundClicked"/>. For overlays that must not close
    /// when the user accidentally clicks beside them.
    /// </summary>
    public Action? EscapeAction { get; set; }

    /// <summary>The panel's colour. Until it is set, it reads as white, even if the panel has another colour.</summary>
    public Color BodyColor
    {
        get => bodyColor;
        set
        {
            bodyColor = value;
            panel.GetComponent<Shape>()!.Color = value;
        }
    }

    /// <summary>The content, which can be any element. It is destroyed together with the overlay.</summary>
    public Transform? Body
    {
        get => bodyParent.ChildCount > 0 ? bodyParent.GetChild(0) : null;
        set
        {
            if (value is not null) bodyParent.Add(value).LocalScale = Vector3.One;
        }
    }

    public bool IsOpen => IsAlive && SceneObject.Active;

    /// <summary>The size of the area that the overlay covers.</summary>
    protected Vector2 CoveredSize => background.Rect().Size;

    /// <summary>
    /// Covers only one player's part of the window, so that the other players can go on steering. Call it before the overlay wakes.
    /// </summary>
    public void KeepTo(Rect view)
    {
        GetComponent<FocusScope>()!.Modal = false;
        background.Rect().AnchorMin = new Vector2(view.XMin, view.YMin);
        background.Rect().AnchorMax = new Vector2(view.XMax, view.YMax);
    }

    /// <summary>Hides the overlay at once, but destroys it only at the end of the frame, so that its content can still be read.</summary>
    public void Close()
    {
        if (!IsOpen) return;
        SceneObject.Active = false;
        DestroyLater(SceneObject);
    }

    /// <summary>Returns an action that closes the overlay and sets the answer. Only the first answer counts.</summary>
    public Action Answering<T>(TaskCompletionSource<T> answer, T value) => Closing(() => answer.TrySetResult(value));

    /// <summary>Returns an action that closes the overlay and then runs the given one, but only while the overlay is open.</summary>
    public Action Closing(Action? action = null) => () =>
    {
        if (!IsOpen) return;
        Close();
        action?.Invoke();
    };

    public void OnCancel(UiEvent data) => (OnBackgroundClicked ?? EscapeAction)?.Invoke();

    /// <summary>Covers the window with a background, puts the panel on it as its first child, and returns the background.</summary>
    /// <param name="bodyParent">The element that gets the body; if null, the panel itself.</param>
    protected Shape Cover(UiLayer layer, Color shade, Component panel, Component? bodyParent = null)
    {
        this.panel = panel;
        this.bodyParent = (bodyParent ?? panel).Transform;
        background = this.OnLayer(layer).WithFocusScope(modal: true).Add(Box(shade).Named("Background").Fill().Holds(panel));
        background.SceneObject.AddComponent<InputPointerWrapper>().OnClick += _ => OnBackgroundClicked?.Invoke();

        // Nobody listens to this one: it only keeps clicks on the panel from the background.
        panel.SceneObject.AddComponent<InputPointerWrapper>();
        return background;
    }

    protected override void OnEnable() => CursorManager.Instance?.Add(SceneObject, CursorPriority, cursorVisble: true);

    protected override void OnDisable() => CursorManager.Instance?.Remove(SceneObject);
}
