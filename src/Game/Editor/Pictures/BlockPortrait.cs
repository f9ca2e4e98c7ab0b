using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Editor;

/// <summary>Takes the picture of a block as it stands in the level, without its neighbours.</summary>
public sealed class BlockPortrait : Component
{
    /// <summary>If a block is taller than this and not as wide, only its upper part is shown.</summary>
    private const float MaxBoxHeight = 10;
    private const float MinRadius = 0.1f;

    private static readonly Vector3 viewAngles = new(45, -45, 0);

    /// <summary>The caller has to destroy the texture. It's transparent round the block.</summary>
    public Texture2D Take(SceneObject block, int width, int height)
    {
        var blockPreviewCamera = GetComponent<Camera>()!;
        var hasRightSize = blockPreviewCamera.TargetTexture is { } target && target.Width == width && target.Height == height;
        if (!hasRightSize)
        {
            DestroyNow(blockPreviewCamera.TargetTexture);
            blockPreviewCamera.TargetTexture = new RenderTexture(width, height);
        }

        // Paths are left out. Beside its path, an enemy would be a speck.
        var paths = Layers.Mask(Layers.RenderMeshIgnore);
        var bounds = block.GetCompositeBoundingBounds(paths);
        if (bounds.Size.y > MaxBoxHeight) bounds = bounds.CreateBoxFromBounds();
        blockPreviewCamera.Transform.EulerAngles = viewAngles;
        blockPreviewCamera.FillCameraView(bounds.center, MathF.Max(bounds.extents.Length, MinRadius));

        // The parts only change their layers for this picture, because the pictures of the palette's cards use the same layer.
        var goLayerMap = block.Transform.AllChildren(true).Select(part => (part.SceneObject, part.SceneObject.Layer)).ToList();
        try
        {
            foreach (var (part, layer) in goLayerMap)
                if (!paths.Contains(layer)) part.Layer = Layers.BlockPreview;
            return blockPreviewCamera.RenderToTexture();
        }
        finally
        {
            foreach (var (part, layer) in goLayerMap) part.Layer = layer;
        }
    }

    protected override void OnDestroy() => DestroyNow(GetComponent<Camera>()?.TargetTexture);
}
