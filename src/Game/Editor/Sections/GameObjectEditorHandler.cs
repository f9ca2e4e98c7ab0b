using Rollendra.Engine.Editing;
using Rollendra.Game.Inspector;

namespace Rollendra.Game.Editor;

/// <summary>Lets an object be clicked in the level editor, and tells its block and the editor what the gizmos do to it.</summary>
public sealed class GameObjectEditorHandler : Component, ISelectionListener
{
    /// <summary>Off for the parts of a block, copies of others among them: a click on them selects the whole.</summary>
    [NotStored] public bool Selecatable;

    /// <summary>For things that are no blocks, such as the points of a curve: what deleting them does.</summary>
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
