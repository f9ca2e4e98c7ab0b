using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Editor;

/// <summary>Takes the pictures of single blocks, with a yellow box round them if that is wanted.</summary>
public sealed class RenderMeshWithBounds : RenderMesh
{
    /// <summary>Leaves a little room between the block and the edges of the picture.</summary>
    private const float RadiusWithMargin = 1.1f;
    private const float MinRadius = 0.1f;

    /// <summary>As a fraction of half the view's height, so that the lines are equally wide in all pictures.</summary>
    private const float RelativeLineWidth = 0.02f;

    private static readonly Color yellow = new(1, 235 / 255f, 4 / 255f);

    /// <summary>The template for the edges of the box; given by the scene.</summary>
    public MeshRenderer renderPrefab = null!;

    public bool RenderBounds { get; set; } = true;

    /// <summary>Lets the block fill the picture, and draws its bounding box if wanted.</summary>
    protected override void OnCameraPositioned(SceneObject go, Bounds bounds)
    {
        // If the block draws nothing, the picture shows just a box.
        var unseen = bounds.Size == Vector3.Zero;
        if (unseen) bounds.Size = Vector3.One;

        // Cards are small, so the block fills as much of the picture as is possible from every side.
        Camera.FillCameraView(bounds.center, MathF.Max(bounds.extents.Length * RadiusWithMargin, MinRadius));
        if (!RenderBounds && !unseen) return;

        var lineWidth = Camera.OrthographicSize * RelativeLineWidth;
        var box = new WireMeshRenderer().CreateBounds(bounds.center, bounds.extents, yellow, lineWidth, renderPrefab);
        box.Transform.SetParent(go.Transform);
        foreach (var part in box.Transform.AllChildren(true)) part.SceneObject.Layer = Layers.TransparentFX;
        Camera.CullingMask |= Layers.Mask(Layers.TransparentFX);
    }
}
