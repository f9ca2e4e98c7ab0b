using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Explains a button that shows only an icon. The text appears when the pointer has rested on the button for a moment.</summary>
public sealed class Tooltip : Component
{
    private const double DelaySeconds = 0.5;
    private const float Gap = 10;

    private Selectable control = null!;
    private SceneObject? shown;
    private double? showAt;
    private bool wasPointedAt;

    public string Text { get; private set; } = "";

    public static void Attach(Selectable control, string text)
    {
        var tooltip = control.SceneObject.AddComponent<Tooltip>();
        tooltip.control = control;
        tooltip.Text = text.ToUpperInvariant();
        control.StateChanged += tooltip.FollowControl;
    }

    protected override void Update()
    {
        if (showAt is null || Clock.RealTime < showAt) return;
        showAt = null;
        Show();
    }

    protected override void OnDisable() => Hide();

    /// <summary>After a click, the tooltip doesn't appear again until the pointer has left the control.</summary>
    private void FollowControl()
    {
        Hide();
        if (control.State == SelectableState.Highlighted && !wasPointedAt) showAt = Clock.RealTime + DelaySeconds;
        wasPointedAt = control.State is SelectableState.Highlighted or SelectableState.Pressed;
    }

    /// <summary>Opens the tooltip below its control. If there isn't enough space, moves it to fit into the window.</summary>
    private void Show()
    {
        var theme = UiTheme.Editor;
        var panel = Box(theme.Ground, theme.FieldRadius).Stroked(theme.Disabled, theme.Stroke)
            .AsRow(gap: 0, Widgets.Text(Text, theme.CaptionText, theme.Text).WithoutMarkup())
            .Padded(new Padding(12, 8)).At(Corner.Top, x: 0, y: 0, width: 0, height: 0).FittingContent();
        var canvas = Area().Named("Tooltip").OnLayer(UiLayer.Toast).Holds(panel);
        canvas.AddCanvasGroup().BlocksRaycasts = false;
        shown = canvas.SceneObject;

        var controlArea = Neighbours.PixelAreaOf(this.Rect());
        Layout.Rebuild(panel.Rect());

        // The panel's pivot is the middle of its top edge.
        panel.Rect().Position = new Vector3(controlArea.Center.x, controlArea.YMin - Gap);
        panel.Rect().KeepInWindow();
    }

    private void Hide()
    {
        showAt = null;
        DestroyLater(shown);
        shown = null;
    }
}
