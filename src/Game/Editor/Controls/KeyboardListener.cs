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

    protected override void OnEnable() => EventMulticast.Instance.OnEvent += RunShortcut;

    protected override void OnDisable()
    {
        if (EventMulticast.Instance is { } keys) keys.OnEvent -= RunShortcut;
    }

    /// <summary>Runs the command that is assigned to the pressed key, if any.</summary>
    private void RunShortcut(InterfaceEvent input)
    {
        if (input.Type != InterfaceEventType.KeyDown || !Tools.Enabled) return;

        var binding = SettingsManager.Instance.BuilderSettingsManager.Bindings.Value
            .Find(binding => binding.code == input.KeyCode && binding.modifiers == input.Modifiers);
        var command = binding is null ? FindUndoOrRedo(input) : FindCommand(binding.action);
        if (command is null) return;

        input.Use();

        // Only undo and redo are repeated while the key is held. They have fixed keys, and therefore no binding. Other commands aren't
        // repeated, because "duplicate" would create one block after another.
        var isUndoOrRedo = binding is null;
        if (isUndoOrRedo || !input.Repeated) command();
    }

    private Action? FindCommand(string action) => action switch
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

    private static Action? FindUndoOrRedo(InterfaceEvent key) => (key.KeyCode, key.Modifiers) switch
    {
        (KeyCode.Z, KeyModifiers.Control) => Tools.Undo,
        (KeyCode.Z, KeyModifiers.Control | KeyModifiers.Shift) => Tools.Redo,
        _ => null,
    };
}
