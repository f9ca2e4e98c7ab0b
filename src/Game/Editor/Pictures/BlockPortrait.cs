using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Editor;

/// <summary>Renders a preview of a block in the open section, without the blocks around it.</summary>
public sealed class BlockPortrait : Component
{
    /// <summary>Of pillars that are taller than this, only the top is shown. A whole pillar would be too thin to recognize.</summary>
    private const float MaxBoxHeight = 10;
    private const float MinRadius = 0.1f;

    private static readonly Vector3 viewAngles = new(45, -45, 0);

    /// <summary>Returns a texture with a transparent background. The caller has to destroy it.</summary>
    public Texture2D Take(SceneObject block, int width, int height)
    {
        var camera = GetComponent<Camera>()!;
        var hasRightSize = camera.TargetTexture is { } target && target.Width == width && target.Height == height;
        if (!hasRightSize)
        {
            DestroyNow(camera.TargetTexture);
            camera.TargetTexture = new RenderTexture(width, height);
        }

        // Leave out drawings such as paths. Next to its path, an enemy would be tiny.
        var ignoredLayers = Layers.Mask(Layers.RenderMeshIgnore);
        var bounds = block.GetCompositeBoundingBounds(ignoredLayers);

        // Show only the top of tall pillars.
        if (bounds.Size.y > MaxBoxHeight) bounds = bounds.CreateBoxFromBounds();
        camera.Transform.EulerAngles = viewAngles;
        camera.FillCameraView(bounds.center, MathF.Max(bounds.extents.Length, MinRadius));

        // Restore the layers afterwards. Otherwise, the block would also appear in the palette's thumbnails, which use the same layer.
        var originalLayers = block.Transform.AllChildren(true).Select(part => (part.SceneObject, part.SceneObject.Layer)).ToList();
        try
        {
            foreach (var (part, layer) in originalLayers)
                if (!ignoredLayers.Contains(layer)) part.Layer = Layers.BlockPreview;
            return camera.RenderToTexture();
        }
        finally
        {
            foreach (var (part, layer) in originalLayers) part.Layer = layer;
        }
    }

    protected override void OnDestroy() => DestroyNow(GetComponent<Camera>()?.TargetTexture);
}
