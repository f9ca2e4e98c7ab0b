using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>Shows a path that belongs to a block as a line in the level editor.</summary>
public sealed class BuilderRenderPath : Component, IBuilderOnly
{
    private const float Width = 0.0625f;
    private const float Opacity = 0.5f;

    /// <summary>Keeps the line above the surface on which most paths lie.</summary>
    private const float Lift = 0.05f;

    private LineRenderer lineRenderer = null!;

    /// <summary>Inactive while a curve is edited in the scene.</summary>
    public SceneObject line => lineRenderer.SceneObject;

    public Color Color
    {
        set => lineRenderer.Color = value.WithAlpha(Opacity);
    }

    /// <summary>In the block's own space.</summary>
    public Vector3[] Path
    {
        get;
        set
        {
            field = value;
            lineRenderer.Points = Array.ConvertAll(value, point => point + Vector3.Up * Lift);
        }
    } = [];

    protected override void Awake()
    {
        lineRenderer = new SceneObject("Line", Transform) { Layer = Layers.RenderMeshIgnore }.AddComponent<LineRenderer>();
        lineRenderer.SharedMaterials = [new Material(Material.ParticlesUnlit)];
        lineRenderer.InLocalSpace = true;
        lineRenderer.Width = Width;
        lineRenderer.ShadowCasting = ShadowCastingMode.Off;
        line.AddComponent<EditorGraphic>();
    }

    protected override void OnDestroy() => DestroyLater(line);
}
