using Rollendra.Game.Input;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The body of the dialog in which the steps of the gizmos are typed.</summary>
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

    private static Component MakeField(string caption, PropertyBinding<float> step) =>
        Column(Caption(caption), View<InputBox>().With(box => step.BindProperty(box.AsFloat())));
}
