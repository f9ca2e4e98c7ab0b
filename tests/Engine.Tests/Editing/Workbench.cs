using Rollendra.Engine.App;
using Rollendra.Engine.Editing;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Tests.Editing;

/// <summary>The editor's tools in an empty scene, worked with the mouse.</summary>
public abstract class Workbench : IDisposable
{
    private readonly HeadlessHost host = new();

    protected Workbench()
    {
        Tools = EditorTools.Create("Tools");
        Tools.Camera.TurnTo(Quaternion.Euler(35, -30, 0));
        host.Step();
    }

    protected EditorTools Tools { get; }

    public void Dispose()
    {
        host.Dispose();
        GC.SuppressFinalize(this);
    }

    protected static SceneObject AddCube(string name, Vector3 position = default, Transform? parent = null, bool selectable = true)
    {
        var cube = new SceneObject(name, parent);
        cube.Transform.LocalPosition = position;
        cube.AddComponent<MeshFilter>().SharedMesh = MeshShapes.Cube;
        cube.AddComponent<MeshRenderer>().SharedMaterial = new Material();
        cube.AddComponent<Listener>().Selectable = selectable;
        return cube;
    }

    protected Vector2 ScreenPoint(Vector3 point) => Tools.Camera.ScreenPoint(point);

    protected void Step() => host.Step();

    protected void Click(Vector3 point) => Drag(MouseButton.Left, ScreenPoint(point));

    /// <summary>Presses the button at the first position, moves on by one position per frame, and releases the button.</summary>
    protected void Drag(MouseButton button, params Vector2[] positions)
    {
        Mouse.MoveTo(positions[0]);
        Mouse.Press(button);
        foreach (var position in positions)
        {
            Mouse.MoveTo(position);
            host.Step();
        }

        Mouse.Release(button);
        host.Step();
    }

    /// <summary>Drags a gizmo's handle on the screen by a movement in the world.</summary>
    protected void DragHandle(string handle, Vector3 movement)
    {
        var handlePosition = Tools.HandlePositions()[handle];
        var origin = Tools.Selected!.Transform.Position;

        // "XZ" moves on the ground. Others move along a line, so a plane through it that faces the camera is used.
        var normal = handle == "XZ"
            ? Vector3.Up
            : Vector3.Cross(movement, Vector3.Cross(movement, Tools.Camera.Transform.Forward));
        var ray = Tools.Camera.Ray(handlePosition);
        new Plane(normal, origin).Raycast(ray, out var distance);
        var start = ray.GetPoint(distance);
        Drag(MouseButton.Left, handlePosition, ScreenPoint(start + movement / 2), ScreenPoint(start + movement));
    }

    protected sealed class Listener : Component, ISelectionListener
    {
        public bool Selectable = true;

        public Action<string>? Heard { get; set; }

        public bool OnCanBeSelected() => Selectable;

        public void OnSelected() => Heard?.Invoke($"{Name} selected");

        public void OnDeselected() => Heard?.Invoke($"{Name} deselected");

        public void OnAlteredByTransformGizmo(GizmoKind gizmo) => Heard?.Invoke($"{gizmo}");
    }
}
