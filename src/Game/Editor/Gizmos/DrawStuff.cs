using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>Draws a gizmo in the level editor that a component describes in a method with a <see cref="DrawAttribute"/>.</summary>
public sealed class DrawStuff : Component, IBuilderOnly
{
    private Func<GizmoData?>? draw;
    private DrawMode mode;
    private GizmoData? lastBuild;
    private IGizmo? obj;

    /// <param name="draw">Returns the component's current description of the gizmo, or null to hide it.</param>
    public void Setup(Func<GizmoData?> draw, DrawMode mode)
    {
        this.draw = draw;
        this.mode = mode;
    }

    /// <summary>Gets the component's current description, and updates the gizmo. Recreates it if its type has changed.</summary>
    protected override void Update()
    {
        var isShown = mode == DrawMode.Everytime || Inspection.Shown == SceneObject;
        var data = isShown ? draw?.Invoke() : null;
        if (data?.Type != lastBuild?.Type)
        {
            DestroyNow(obj?.GameObject);
            obj = data is null ? null : CreateGizmo(data.Type, Transform);

            // This layer is hidden in thumbnails. Next to a gizmo that shows a large range, the block itself would be tiny.
            foreach (var part in obj?.GameObject.Transform.AllChildren(includeItself: true) ?? [])
                part.SceneObject.Layer = Layers.RenderMeshIgnore;
        }

        lastBuild = data;
        if (obj is not { GameObject.IsAlive: true }) return;

        // Some parameters, such as "radius", depend on the type and are handled by the gizmo. The others apply to all types.
        foreach (var (name, value) in data!.Parmaters)
        {
            obj.SetParam(name, value);
            SetParam(name, value, obj.GameObject.Transform);
        }
    }

    protected override void OnDestroy() => DestroyLater(obj?.GameObject);

    public static IGizmo CreateGizmo(GizmoType type, Transform target) => type switch
    {
        GizmoType.Line => new LineGizmo(target),
        GizmoType.Circle => new CircleGizmo(target),
        GizmoType.Mesh => new MeshGizmo(target),
        _ => throw new ArgumentOutOfRangeException(nameof(type), type, null),
    };

    /// <summary>Applies a parameter that all types of gizmos support. Ignores others.</summary>
    public static void SetParam(string name, object value, Transform target)
    {
        switch (name)
        {
            case "local rotation": target.LocalEulerAngles = (Vector3)value; break;
            case "local position": target.LocalPosition = (Vector3)value; break;
            case "local scale": target.LocalScale = (Vector3)value; break;
            case "outline color":
                var outline = target.SceneObject.GetOrAddComponent<Outline>();
                outline.Width = 1;
                outline.Color = (Color)value;
                break;
        }
    }
}
