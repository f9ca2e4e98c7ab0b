using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>A small panel that belongs to something on the screen. It lies above its anchor, inside the window, and ends with it.</summary>
public abstract class Popup : Overlay
{
    private static readonly List<Popup> open = [];

    private Component? anchor;

    /// <summary>It is dismissed as soon as this is hidden or destroyed.</summary>
    public Component Anchor
    {
        set
        {
            anchor = value;
            var layer = value.GetComponentInParent<Canvas>()?.Layer() ?? UiLayer.Popup;
            if (layer > UiLayer.Popup) GetComponent<Canvas>()!.PutOnTop(layer);
        }
    }

    /// <summary>A dialog that opens would lie beneath them.</summary>
    public static void DismissAll()
    {
        foreach (var popup in open.ToArray()) popup.Dismiss();
    }

    /// <summary>As if the user had clicked beside it; it goes even if nobody listens to that.</summary>
    public void Dismiss()
    {
        OnCancel(new UiEvent());
        Close();
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        open.Add(this);
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        open.Remove(this);
    }

    protected override void Update()
    {
        if (anchor is not null && !(anchor.IsAlive && anchor.SceneObject.ActiveInHierarchy)) Dismiss();
    }
}
