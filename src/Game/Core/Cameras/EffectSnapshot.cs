using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Takes the backdrop of menus: the whole view of its camera without the interface, with effects such as a blur.</summary>
public sealed class EffectSnapshot : CameraSnapshot<Action<Texture2D>>
{
    /// <summary>The height of the picture in pixels if downsample is 1. The width follows from the window's proportions.</summary>
    private const float FullHeight = 664;

    /// <summary>The factor by which the width and height of the picture are reduced.</summary>
    public int downsample = 1;

    /// <summary>Enabled only while the picture is taken.</summary>
    public Component[] effects = [];

    private RenderTexture? targetTexture;

    protected override void OnPreSnapshot(RenderJob job)
    {
        Camera.Viewport = new Rect(0, 0, 1, 1);
        Camera.CullingMask &= ~(1u << Layers.UI);
        targetTexture = ReuseOrReplace(targetTexture);
        Camera.TargetTexture = targetTexture;
        SwitchEffects(true);
    }

    protected override void OnPostSnapshot(RenderJob job, Texture2D texture)
    {
        RestoreCamera();
        job.Payload(texture);
    }

    protected override void RestoreCamera()
    {
        base.RestoreCamera();
        SwitchEffects(false);
    }

    protected override void OnDestroy() => DestroyNow(targetTexture);

    /// <summary>Makes a new texture, and destroys the old one, if the window's proportions have changed since the last picture.</summary>
    private RenderTexture ReuseOrReplace(RenderTexture? last)
    {
        var width = (int)(FullHeight / Screen.Height * Screen.Width / downsample);
        var height = (int)(FullHeight / downsample);
        if (last is { IsAlive: true } && last.Width == width && last.Height == height) return last;
        DestroyNow(last);
        return new RenderTexture(Math.Max(width, 1), height);
    }

    private void SwitchEffects(bool on)
    {
        foreach (var effect in effects) effect.Enabled = on;
    }
}
