using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>A small panel that belongs to another element, its anchor. Drawn above the anchor, and closed together with it.</summary>
public abstract class Popup : Overlay
{
    private static readonly List<Popup> open = [];

    private Component? anchor;

    /// <summary>The element that the pop-up belongs to. The pop-up closes when this element is hidden or destroyed.</summary>
    public Component Anchor
    {
        set
        {
            anchor = value;
            var layer = value.GetComponentInParent<Canvas>()?.Layer() ?? UiLayer.Popup;

            // If the anchor is on a higher layer than pop-ups, it would cover its own pop-up.
            if (layer > UiLayer.Popup) GetComponent<Canvas>()!.PutOnTop(layer);
        }
    }

    /// <summary>Closes all pop-ups. Called when a dialog opens, because pop-ups would cover it.</summary>
    public static void DismissAll()
    {
        foreach (var popup in open.ToArray()) popup.Dismiss();
    }

    /// <summary>Cancels the pop-up as Escape does, and closes it even if that has no effect.</summary>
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
        if (anchor is null) return;
        var isVisible = anchor.IsAlive && anchor.SceneObject.ActiveInHierarchy;
        if (!isVisible) Dismiss();
    }
}
