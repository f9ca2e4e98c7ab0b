namespace Rollendra.Engine.Editing;

/// <summary>A component that makes its object selectable in the editor, and is told what happens to the object there.</summary>
public interface ISelectionListener
{
    /// <summary>If false, a click on the object selects its nearest parent that can be selected.</summary>
    bool OnCanBeSelected();

    void OnSelected();

    void OnDeselected();

    /// <summary>The transform was changed: at each step of a drag, and when one is undone or redone.</summary>
    void OnAlteredByTransformGizmo(GizmoKind gizmo);
}
