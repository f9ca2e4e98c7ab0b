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

    /// <summary>Runs the command that belongs to a pressed key, if there is one.</summary>
    private void RunShortcut(InterfaceEvent input)
    {
        if (input.Type != InterfaceEventType.KeyDown || !Tools.Enabled) return;

        var binding = SettingsManager.Instance.BuilderSettingsManager.Bindings.Value
            .Find(binding => binding.code == input.KeyCode && binding.modifiers == input.Modifiers);
        var command = binding is null ? FindHistoryCommand(input) : FindCommand(binding.action);
        if (command is null) return;

        input.Use();

        // Only undo and redo repeat while their key is held. Other commands must not, or "duplicate" would go on without end.
        if (!input.Repeated || binding is null) command();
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

    private static Action? FindHistoryCommand(InterfaceEvent key) => (key.KeyCode, key.Modifiers) switch
    {
        (KeyCode.Z, KeyModifiers.Control) => Tools.Undo,
        (KeyCode.Z, KeyModifiers.Control | KeyModifiers.Shift) => Tools.Redo,
        _ => null,
    };
}
