using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>Shows in the level editor what one drawing method of a component describes: always, or while its block is inspected.</summary>
public sealed class DrawStuff : Component, IBuilderOnly
{
    private Func<GizmoData?>? draw;
    private DrawMode mode;
    private GizmoData? lastBuild;
    private IGizmo? obj;

    public void Setup(Func<GizmoData?> draw, DrawMode mode)
    {
        this.draw = draw;
        this.mode = mode;
    }

    /// <summary>Shows the gizmo as its block describes it now, and makes a new one if that is of another type.</summary>
    protected override void Update()
    {
        var isShown = mode == DrawMode.Everytime || Inspection.Shown == SceneObject;
        var data = isShown ? draw?.Invoke() : null;
        if (data?.Type != lastBuild?.Type)
        {
            DestroyNow(obj?.GameObject);
            obj = data is null ? null : CreateGizmo(data.Type, Transform);

            // Left out of pictures of the block. Beside a gizmo that shows how far the block reaches, the block would be a speck.
            foreach (var part in obj?.GameObject.Transform.AllChildren(includeItself: true) ?? [])
                part.SceneObject.Layer = Layers.RenderMeshIgnore;
        }

        lastBuild = data;
        if (obj is not { GameObject.IsAlive: true }) return;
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

    /// <summary>Applies a value that all kinds of gizmos have in common.</summary>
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
