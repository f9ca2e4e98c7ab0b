using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>Shows a path that belongs to a block as a line in the level editor.</summary>
public sealed class BuilderRenderPath : Component, IBuilderOnly
{
    private const float Width = 0.0625f;

    /// <summary>Keeps the line above the surface on which most paths lie.</summary>
    private const float Lift = 0.05f;

    private LineRenderer drawn = null!;

    /// <summary>Inactive while a curve is edited in the scene.</summary>
    public SceneObject line => drawn.SceneObject;

    public Color Color
    {
        set => drawn.Color = value.WithAlpha(0.5f);
    }

    /// <summary>In the block's own space.</summary>
    public Vector3[] Path
    {
        get;
        set
        {
            field = value;
            drawn.Points = Array.ConvertAll(value, point => point + Vector3.Up * Lift);
        }
    } = [];

    protected override void Awake()
    {
        drawn = new SceneObject("Line", Transform) { Layer = Layers.RenderMeshIgnore }.AddComponent<LineRenderer>();
        drawn.SharedMaterials = [new Material(Material.ParticlesUnlit)];
        drawn.InLocalSpace = true;
        drawn.Width = Width;
        drawn.ShadowCasting = ShadowCastingMode.Off;
        line.AddComponent<EditorGraphic>();
    }

    protected override void OnDestroy() => DestroyLater(line);
}
