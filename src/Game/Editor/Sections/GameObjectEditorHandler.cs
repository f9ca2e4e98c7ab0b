using Rollendra.Engine.Editing;
using Rollendra.Game.Inspector;

namespace Rollendra.Game.Editor;

/// <summary>Lets an object be selected by a click in the level editor, and refreshes the inspector when a gizmo has changed it.</summary>
public sealed class GameObjectEditorHandler : Component, ISelectionListener
{
    /// <summary>
    /// False for the parts of a block, so that a click on a part selects the whole block. A part may be a copy of a block that can be
    /// selected, so copies don't take this value.
    /// </summary>
    [NotStored] public bool Selecatable;

    /// <summary>Deletes the object if it isn't a block but, for example, a point of a curve.</summary>
    public Action? OnDelete { get; set; }

    public bool OnCanBeSelected() => Selecatable && SceneObject.Active;

    public void OnSelected() => BuilderManager.Instance?.SelectedInScene(SceneObject);

    public void OnDeselected() => BuilderManager.Instance?.SelectedInScene(null);

    public void OnAlteredByTransformGizmo(GizmoKind gizmo)
    {
        if (InspectorUi.Instance is not { } inspector) return;
        if (gizmo is GizmoKind.Scale or GizmoKind.VolumeScale) inspector.RefreshScale();
        if (gizmo is GizmoKind.Translation or GizmoKind.VolumeScale) inspector.RefreshPosition();
        if (gizmo is GizmoKind.Rotation) inspector.RefreshRotation();
    }
}
