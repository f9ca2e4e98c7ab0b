/*
 * Connects the panel's buttons with CameraControls, and its switch with the projection of the
 * editor's camera. Awake() restores the saved projection and binds the switch; from then on,
 * Switch() applies each choice to the camera and saves it.
 */
using Rollendra.Engine.Editing;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The panel in the scene view for switching the camera's projection and aligning the camera with an axis.</summary>
public sealed class CameraUi : Component, IView
{
    private ListView PerspOrthoSwitch = null!;

    private static CameraControls CameraControls => SceneManager.Find<CameraControls>()!;

    private static EditorCamera Camera => BuilderManager.Instance.tools.Camera;

    void IView.Build() => this.WithBackground(Style.Editor1.WithAlpha(Style.RacePanelOpacity), Space.Small).AsColumn(gap: 12,
        PerspOrthoSwitch = ListView.Choice(),
        Row(MakeButton("LEFT", CameraControls.Left),
            MakeButton("TOP", CameraControls.Top),
            MakeButton("FRONT", CameraControls.Front)),
        Row(MakeButton("RIGHT", CameraControls.Right),
            MakeButton("BOTTOM", CameraControls.Bottom),
            MakeButton("BACK", CameraControls.Back)))
        .Padded(new Padding(12, 12, 12, 16));

    protected override void Awake()
    {
        // Restore the projection before binding the switch, because the binding's getter reads it
        // from the camera rather than from the settings.
        Camera.Orthographic = Context.Settings.BuilderSettings.CameraOrtho;
        var camMode = new PropertyBinding<CameraMode>(() => Camera.Orthographic ? CameraMode.Ortho : CameraMode.Persp, Switch);
        // The switch gets its choices from the CameraMode enum, Ortho and Persp.
        PerspOrthoSwitch.EnumBind(camMode);
    }

    private static OldButton MakeButton(string text, Action turn) => PushButton(null, text).SizedForIcon(104, 40).WhenClicked(turn);

    private static void Switch(CameraMode mode)
    {
        Camera.Orthographic = mode == CameraMode.Ortho;
        Context.Settings.BuilderSettings.CameraOrtho = Camera.Orthographic;
        // Saves at once, so the choice doesn't depend on a later save when the editor is closed.
        Context.Instance.SettingsDataManager.Save();
    }
}
