using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>Shows a path that belongs to a block as a line in the level editor.</summary>
public sealed class BuilderRenderPath : Component, IBuilderOnly
{
    private const float Width = 0.0625f;

    /// <summary>Above the surface on which most paths lie.</summary>
    private const float Lift = 0.05f;

    private LineRenderer line = null!;

    public Color Color
    {
        set => line.Color = value.WithAlpha(0.5f);
    }

    /// <summary>In the block's own space.</summary>
    public Vector3[] Path
    {
        get;
        set
        {
            field = value;
            line.Points = Array.ConvertAll(value, point => point + Vector3.Up * Lift);
        }
    } = [];

    protected override void Awake()
    {
        line = new SceneObject("Line", Transform) { Layer = Layers.RenderMeshIgnore }.AddComponent<LineRenderer>();
        line.SharedMaterials = [new Material(Material.ParticlesUnlit)];
        (line.InLocalSpace, line.Width, line.ShadowCasting) = (true, Width, ShadowCastingMode.Off);
    }
}
