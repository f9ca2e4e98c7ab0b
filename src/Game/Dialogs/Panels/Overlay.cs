using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>What dialogs and pop-ups share: they lie on top, have all input to themselves, and report a click beside their panel.</summary>
public abstract class Overlay : Component, ICancelHandler
{
    /// <summary>Above the race's wish to hide the cursor.</summary>
    private const int CursorPriority = 2;

    private Shape background = null!;
    private Component panel = null!;
    private Transform slot = null!;
    private Color bodyColor = Color.White;

    /// <summary>Also raised by Escape and by a gamepad's back button. It never closes anything by itself.</summary>
    public event Action? OnBackgroundClicked;

    /// <summary>What Escape and a gamepad's back button do where a click beside the panel, which may be a slip, does nothing.</summary>
    public Action? WayOut { get; set; }

    /// <summary>Of the panel; white until it is set, whatever the look has painted.</summary>
    public Color BodyColor
    {
        get => bodyColor;
        set
        {
            bodyColor = value;
            panel.GetComponent<Shape>()!.Color = value;
        }
    }

    /// <summary>Any element; it ends with the overlay.</summary>
    public Transform? Body
    {
        get => slot.ChildCount > 0 ? slot.GetChild(0) : null;
        set
        {
            if (value is not null) slot.Add(value).LocalScale = Vector3.One;
        }
    }

    public bool IsOpen => IsAlive && SceneObject.Active;

    /// <summary>The size of what it covers.</summary>
    protected Vector2 Room => background.Rect().Size;

    /// <summary>Covers one player's part of the window only, and lets the others steer on. Call it before the overlay wakes.</summary>
    public void KeepTo(Rect view)
    {
        GetComponent<FocusScope>()!.Modal = false;
        background.Rect().AnchorMin = new Vector2(view.XMin, view.YMin);
        background.Rect().AnchorMax = new Vector2(view.XMax, view.YMax);
    }

    /// <summary>It is gone for the user at once; what it holds can still be read until the frame ends.</summary>
    public void Close()
    {
        if (!IsOpen) return;
        SceneObject.Active = false;
        DestroyLater(SceneObject);
    }

    /// <summary>Makes what closes it and gives the first answer; later ones are dropped.</summary>
    public Action Answering<T>(TaskCompletionSource<T> answer, T value) => Closing(() => answer.TrySetResult(value));

    /// <summary>Makes what closes it and then acts, once.</summary>
    public Action Closing(Action? action = null) => () =>
    {
        if (!IsOpen) return;
        Close();
        action?.Invoke();
    };

    public void OnCancel(UiEvent data) => (OnBackgroundClicked ?? WayOut)?.Invoke();

    /// <summary>Lays the overlay over the window, with its panel as the first child of the background that is returned.</summary>
    /// <param name="slot">Where the body goes, if not straight onto the panel.</param>
    protected Shape Cover(UiLayer layer, Color shade, Component panel, Component? slot = null)
    {
        this.panel = panel;
        this.slot = (slot ?? panel).Transform;
        background = this.OnLayer(layer).TakesFocus(modal: true).Add(Box(shade).Named("Background").Fill().Holds(panel));
        background.SceneObject.AddComponent<InputPointerWrapper>().OnClick += _ => OnBackgroundClicked?.Invoke();
        panel.SceneObject.AddComponent<InputPointerWrapper>();
        return background;
    }

    protected override void OnEnable() => CursorManager.Instance?.Add(SceneObject, CursorPriority, cursorVisble: true);

    protected override void OnDisable() => CursorManager.Instance?.Remove(SceneObject);
}
