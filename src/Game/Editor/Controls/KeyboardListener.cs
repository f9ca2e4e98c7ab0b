using Rollendra.Engine.Editing;
using Rollendra.Engine.Input;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Runs the editor's keyboard shortcuts.</summary>
public sealed class KeyboardListener : Component
{
    public CameraControls CameraControls = null!;

    private static EditorTools Tools => BuilderManager.Instance.tools;

    protected override void OnEnable() => EventMulticast.Instance.OnEvent += Hear;

    protected override void OnDisable()
    {
        if (EventMulticast.Instance is { } keys) keys.OnEvent -= Hear;
    }

    private void Hear(InterfaceEvent heard)
    {
        if (heard.Type != InterfaceEventType.KeyDown || !Tools.Enabled) return;

        var binding = SettingsManager.Instance.BuilderSettingsManager.Bindings.Value
            .Find(binding => binding.code == heard.KeyCode && binding.modifiers == heard.Modifiers);
        if ((binding is null ? HistoryEffect(heard) : Effect(binding.action)) is not { } effect) return;

        heard.Use();

        // Only undo and redo repeat while their key is held. Other commands must not, or "duplicate" would go on without end.
        if (!heard.Repeated || binding is null) effect();
    }

    private Action? Effect(string action) => action switch
    {
        "translationGizmo" => () => Tools.ActiveGizmo = GizmoKind.Translation,
        "rotationGizmo" => () => Tools.ActiveGizmo = GizmoKind.Rotation,
        "scaleGizmo" => () => Tools.ActiveGizmo = GizmoKind.Scale,
        "volumeGizmo" => () => Tools.ActiveGizmo = GizmoKind.VolumeScale,
        "duplicateBlock" => BuilderManager.Instance.DuplicatePrefab,
        "deleteBlock" => BuilderManager.Instance.DeletePrefab,
        "focusCamera" => Tools.FocusSelection,
        "alignCameraRight" => CameraControls.Right,
        "alignCameraTop" => CameraControls.Top,
        "alignCameraBack" => CameraControls.Back,
        "alignCameraFront" => CameraControls.Front,
        "alignCameraLeft" => CameraControls.Left,
        "alignCameraBottom" => CameraControls.Bottom,
        _ => null,
    };

    private static Action? HistoryEffect(InterfaceEvent heard) => (heard.KeyCode, heard.Modifiers) switch
    {
        (KeyCode.Z, KeyModifiers.Control) => Tools.Undo,
        (KeyCode.Z, KeyModifiers.Control | KeyModifiers.Shift) => Tools.Redo,
        _ => null,
    };
}
