namespace Rollendra.Engine.Editing;

/// <summary>A component by which its object can be clicked in the editor, and hears what is done to it there.</summary>
public interface ISelectionListener
{
    /// <summary>If not, a click on it goes to the nearest object above that can.</summary>
    bool OnCanBeSelected();

    void OnSelected();

    void OnDeselected();

    /// <summary>The transform was changed: at each step of a drag, and when one is undone or redone.</summary>
    void OnAlteredByTransformGizmo(GizmoKind gizmo);
}
