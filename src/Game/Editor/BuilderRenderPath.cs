using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>Draws the path of a block, such as the route of an enemy, as a line in the level editor.</summary>
public sealed class BuilderRenderPath : Component, IBuilderOnly
{
    private const float Width = 0.0625f;
    private const float Opacity = 0.5f;

    /// <summary>Height of the line above the path. Most paths lie on a surface, which would hide it.</summary>
    private const float Lift = 0.05f;

    private LineRenderer lineRenderer = null!;

    /// <summary>The object that draws the line. Deactivated while the user edits the curve in the scene view.</summary>
    public SceneObject line => lineRenderer.SceneObject;

    public Color Color
    {
        set => lineRenderer.Color = value.WithAlpha(Opacity);
    }

    /// <summary>Points of the path, in the block's local space.</summary>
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
        lineRenderer.SceneObject.AddComponent<EditorGraphic>();
    }

    protected override void OnDestroy() => DestroyLater(line);
}
