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
            if (renderer is not MeshRenderer { Mesh: { } mesh } meshRenderer) continue;

            // Something on the stage can get another layer for a single picture. The stage doesn't show it there, so it is loose too.
            var layer = meshRenderer.SceneObject.Layer;
            var isShownByStage = meshRenderer.OnStage != null && meshRenderer.OnStage.Layer == layer;
            if (!isShownByStage) All.Add(new Loose(meshRenderer, mesh, meshRenderer.Bounds, 1u << layer));
        }
    }
}
