using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>A small panel that belongs to another element, its anchor. It is drawn above the anchor and closes together with it.</summary>
public abstract class Popup : Overlay
{
    private static readonly List<Popup> open = [];

    private Component? anchor;

    /// <summary>The pop-up closes as soon as this element is hidden or destroyed.</summary>
    public Component Anchor
    {
        set
        {
            anchor = value;
            var layer = value.GetComponentInParent<Canvas>()?.Layer() ?? UiLayer.Popup;

            // Otherwise, an anchor on a higher layer would cover its own pop-up.
            if (layer > UiLayer.Popup) GetComponent<Canvas>()!.PutOnTop(layer);
        }
    }

    /// <summary>Called when a dialog opens, because it would lie beneath the open pop-ups.</summary>
    public static void DismissAll()
    {
        foreach (var popup in open.ToArray()) popup.Dismiss();
    }

    /// <summary>Does what a click beside the pop-up does, and closes it even if nobody listens to such clicks.</summary>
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
