using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Captures the background image of menus: the camera's view without the UI, with effects such as a blur.</summary>
public sealed class EffectSnapshot : CameraSnapshot<Action<Texture2D>>
{
    /// <summary>Height of the image in pixels if downsample is 1. The width depends on the aspect ratio of the window.</summary>
    private const float FullHeight = 664;

    /// <summary>Factor by which the width and height of the image are reduced.</summary>
    public int downsample = 1;

    /// <summary>Enabled only while the image is rendered.</summary>
    public Component[] effects = [];

    private RenderTexture? targetTexture;

    protected override void OnPreSnapshot(RenderJob job)
    {
        Camera.Viewport = new Rect(0, 0, 1, 1);
        Camera.CullingMask &= ~(1u << Layers.UI);
        targetTexture = ReuseOrReplace(targetTexture);
        Camera.TargetTexture = targetTexture;
        SetEffectsEnabled(true);
    }

    protected override void OnPostSnapshot(RenderJob job, Texture2D texture)
    {
        RestoreCamera();
        job.Payload(texture);
    }

    protected override void RestoreCamera()
    {
        base.RestoreCamera();
        SetEffectsEnabled(false);
    }

    protected override void OnDestroy() => DestroyNow(targetTexture);

    /// <summary>Returns the existing texture if it has the right size. Otherwise destroys it and creates a new one.</summary>
    private RenderTexture ReuseOrReplace(RenderTexture? existing)
    {
        var width = (int)(FullHeight / Screen.Height * Screen.Width / downsample);
        var height = (int)(FullHeight / downsample);
        if (existing is { IsAlive: true } && existing.Width == width && existing.Height == height) return existing;
        DestroyNow(existing);
        return new RenderTexture(Math.Max(width, 1), height);
    }

    private void SetEffectsEnabled(bool enabled)
    {
        foreach (var effect in effects) effect.Enabled = enabled;
    }
}
