using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>All meshes outside the stage (a level's static geometry). The list is shared by all views and shadow maps of a frame.</summary>
internal sealed class LooseMeshes
{
    public readonly record struct Loose(MeshRenderer Renderer, Mesh Mesh, Bounds Bounds, uint LayerBit);

    public List<Loose> All { get; } = [];

    public void Find()
    {
        All.Clear();
        foreach (var renderer in VisibleWorld.Renderers)
        {
            if (renderer is not MeshRenderer { Mesh: { } mesh } meshRenderer) continue;

            // An object in the stage may be moved to another layer for a single picture (see CameraPainter.BeginShot). The stage still has
            // it in the old layer, so it must be drawn separately.
            var layer = meshRenderer.SceneObject.Layer;
            var isShownByStage = meshRenderer.StagePart != null && meshRenderer.StagePart.Layer == layer;
            if (!isShownByStage) All.Add(new Loose(meshRenderer, mesh, meshRenderer.Bounds, 1u << layer));
        }
    }
}
