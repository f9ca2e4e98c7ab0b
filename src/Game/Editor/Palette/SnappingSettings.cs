/*
 * Offers one number box for each of the position, rotation and scale steps, bound straight to the
 * editor's settings.
 */
using Rollendra.Game.Input;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The content of the dialog for the snapping steps of the gizmos.</summary>
public sealed class SnappingSettings : Component, IView
{
    void IView.Build()
    {
        var settings = SettingsManager.Instance.BuilderSettingsManager;
        this.AsColumn(Space.Small,
            MakeField("POSITION", settings.PositionSnap),
            MakeField("ROTATION", settings.RotationSnap),
            MakeField("SCALE", settings.ScaleSnap));
    }

    /// <summary>
    /// The box edits text, so AsFloat() adapts it to the float setting. The caption carries no
    /// unit.
    /// </summary>
    private static Component MakeField(string caption, PropertyBinding<float> step) =>
        Column(Caption(caption), View<InputBox>().With(box => step.BindProperty(box.AsFloat())));
}
