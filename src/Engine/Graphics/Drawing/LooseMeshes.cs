using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>All meshes outside the stage (a level's still geometry), found once per frame for all views and shadow maps.</summary>
internal sealed class LooseMeshes
{
    public readonly record struct Loose(MeshRenderer Renderer, Mesh Mesh, Bounds Bounds, uint LayerBit);

    public List<Loose> All { get; } = [];

    public void Find()
    {
        All.Clear();
        foreach (var renderer in VisibleWorld.Renderers)
        {
            var layer = renderer.SceneObject.Layer;
            if (renderer is MeshRenderer shown && shown.OnStage?.Layer != layer && shown.Mesh is { } mesh)
                All.Add(new Loose(shown, mesh, shown.Bounds, 1u << layer));
        }
    }
}
