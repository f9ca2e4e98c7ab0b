using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Takes the backdrop of menus: the whole view of its camera without the interface, with effects such as a blur.</summary>
public sealed class EffectSnapshot : CameraSnapshot<Action<Texture2D>>
{
    private const float Height = 664;

    /// <summary>The factor by which the width and height of the picture are reduced.</summary>
    public int downsample = 1;

    /// <summary>Enabled only while the picture is taken.</summary>
    public Component[] effects = [];

    private RenderTexture? targetTexture;

    protected override void OnPreSnapshot(RenderJob job)
    {
        Camera.Viewport = new Rect(0, 0, 1, 1);
        Camera.CullingMask &= ~(1u << Layers.UI);
        Camera.TargetTexture = targetTexture = FitToScreen(targetTexture);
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

    /// <summary>Returns a new texture if the window's proportions have changed since the last picture.</summary>
    private RenderTexture FitToScreen(RenderTexture? last)
    {
        var width = (int)(Height / Screen.Height * Screen.Width / downsample);
        var height = (int)(Height / downsample);
        if (last is { IsAlive: true } && last.Width == width && last.Height == height) return last;
        DestroyNow(last);
        return new RenderTexture(Math.Max(width, 1), height);
    }

    private void SwitchEffects(bool on)
    {
        foreach (var effect in effects) effect.Enabled = on;
    }
}
