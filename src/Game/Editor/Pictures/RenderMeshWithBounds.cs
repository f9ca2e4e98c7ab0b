using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Editor;

/// <summary>Renders thumbnails of single blocks, optionally with a yellow bounding box.</summary>
public sealed class RenderMeshWithBounds : RenderMesh
{
    /// <summary>Scales the visible area, to leave a margin around the block.</summary>
    private const float MarginFactor = 1.1f;
    private const float MinRadius = 0.1f;

    /// <summary>Line width of the bounding box, relative to half the height of the view.</summary>
    private const float RelativeLineWidth = 0.02f;

    private static readonly Color yellow = new(1, 235 / 255f, 4 / 255f);

    /// <summary>The template for the edges of the bounding box. Set by the scene.</summary>
    public MeshRenderer renderPrefab = null!;

    public bool RenderBounds { get; set; } = true;

    /// <summary>Zooms in on the block, and adds the bounding box.</summary>
    protected override void OnCameraPositioned(SceneObject go, Bounds bounds)
    {
        // For an invisible block, show a box of one unit.
        var isInvisible = bounds.Size == Vector3.Zero;
        if (isInvisible) bounds.Size = Vector3.One;

        // Cards are small, so zoom in further than the base class: fit the bounding sphere into the view, with a small margin.
        Camera.FillCameraView(bounds.center, MathF.Max(bounds.extents.Length * MarginFactor, MinRadius));
        if (!RenderBounds && !isInvisible) return;

        var lineWidth = Camera.OrthographicSize * RelativeLineWidth;
        var box = new WireMeshRenderer().CreateBounds(bounds.center, bounds.extents, yellow, lineWidth, renderPrefab);
        box.Transform.SetParent(go.Transform);

        // The camera only renders the block's own layer. Put the box on another layer, and render that too.
        foreach (var part in box.Transform.AllChildren(true)) part.SceneObject.Layer = Layers.TransparentFX;
        Camera.CullingMask |= Layers.Mask(Layers.TransparentFX);
    }
}
