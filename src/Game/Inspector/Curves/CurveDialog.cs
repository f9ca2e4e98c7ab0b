using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>The dialog in which a curve is edited by its numbers, taken from the presets, or reversed.</summary>
public static class CurveDialog
{
    /// <summary>The dialog edits a copy of the curve. A click beside the dialog discards that copy.</summary>
    public static Dialog Open(BezierCurve curve, Action<BezierCurve> apply)
    {
        var editor = View<BezierEditor>(UiTheme.Editor).Sized(height: 600);
        editor.Curve = curve.Copy();
        var body = Column(editor).Padded(10).WithBackground(Color.Black, Style.EditorRadius).Named("Edit Curve");

        var dialog = DialogUiManager.Instance.EmptyBuilderDialog(GoogleIcons.edit, "Edit Curve", body.Transform, 1600, scroll: false);
        dialog.AddAction(GoogleIcons.list, null, Color.Rgb(0xFF0066), Color.White, () => ChoosePreset(editor).Forget());
        dialog.AddAction(GoogleIcons.check, null, ButtonLook.Confirm, dialog.Closing(() => apply(editor.Curve)));
        dialog.AddAction(GoogleIcons.swap_horiz, null, Color.Rgb(0xBB6688), Color.White, () => editor.Curve = Reversed(editor.Curve));
        dialog.OnBackgroundClicked += dialog.Close;
        return dialog;
    }

    private static async Task ChoosePreset(BezierEditor editor)
    {
        var preset = await DialogUiManager.Instance.BuilderOptionsDialog(
            CurvePresets.Presets, GoogleIcons.timeline, "Presets", scroll: true);
        if (preset is not null && editor.IsAlive) editor.Curve = new BezierCurve(preset.Points);
    }

    private static BezierCurve Reversed(BezierCurve curve) =>
        new([.. Enumerable.Reverse(curve.Points).Select(point => point.Backwards())]) { close = curve.close };
}
