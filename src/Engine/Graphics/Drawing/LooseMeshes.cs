using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>The meshes that the stage doesn't draw, found once for all views and shadow maps of a picture.</summary>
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
