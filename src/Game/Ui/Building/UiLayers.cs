using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;

namespace Rollendra.Game.Ui;

/// <summary>Assigns a sorting order to each canvas, so that canvases on higher layers cover those on lower ones.</summary>
public static class UiLayers
{
    private const int OrdersInLayer = 10_000;

    /// <summary>Makes the element a canvas that covers the window, on top of its layer and scaled to the user's interface size.</summary>
    public static T OnLayer<T>(this T element, UiLayer layer) where T : Component
    {
        using var hold = Waking.DeferAwake();
        element.SceneObject.AddComponent<Canvas>().PutOnTop(layer);
        var scaler = element.SceneObject.AddComponent<OverlayCanvasScaler>();
        scaler.Resolution = Style.ReferenceResolution;
        scaler.CanvasScale = SettingsManager.Instance is { IsAlive: true } settings
            ? CanvasScaleSettings.ScaleOf(settings.GameplaySettingsManager.UiScale.Value)
            : Style.StartScale;

        // Updates the scale when the user changes the option, but only from its Start() on. So the first scale is set above.
        element.SceneObject.AddComponent<CanvasScaleSettings>();
        return element;
    }

    /// <summary>While the element is visible, nothing beneath its canvas can be clicked or get the focus.</summary>
    /// <param name="modal">Whether the game also ignores keys and gamepads meanwhile.</param>
    public static T WithFocusScope<T>(this T element, bool modal) where T : Component
    {
        using var hold = Waking.DeferAwake();
        element.SceneObject.AddComponent<FocusScope>().Modal = modal;
        return element;
    }

    public static UiLayer Layer(this Canvas canvas) => (UiLayer)(canvas.Root.SortingOrder / OrdersInLayer);

    public static void PutOnTop(this Canvas canvas, UiLayer layer)
    {
        var highest = (int)layer * OrdersInLayer;
        foreach (var other in Canvas.All)
            if (other.IsRoot && other.Layer() == layer) highest = Math.Max(highest, other.SortingOrder);
        canvas.SortingOrder = highest + 1;
    }
}
