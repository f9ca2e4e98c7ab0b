using Rollendra.Engine.Editing;
using Rollendra.Game.Inspector;

namespace Rollendra.Game.Editor;

/// <summary>Makes an object selectable in the level editor, and updates the inspector when the object is changed with a gizmo.</summary>
public sealed class GameObjectEditorHandler : Component, ISelectionListener
{
    /// <summary>
    /// Whether a click selects this object. False for the parts of a block: clicking on them selects the block. This value isn't copied
    /// with the component, because a part may be made by copying a selectable block.
    /// </summary>
    [NotStored] public bool Selecatable;

    /// <summary>Deletes objects that aren't blocks, such as a point of a curve. Null for blocks, which the editor deletes itself.</summary>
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
