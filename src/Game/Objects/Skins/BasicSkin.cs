/*
 * Toggles a list of renderers: on when the skin is attached or its ball revived, off when the ball
 * breaks.
 */
using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Vanishes when its ball breaks, without shards.</summary>
public sealed class BasicSkin : Skin
{
    public List<Renderer> renderers = [];
    public AudioClip? contactSound;
    public AudioClip? dizzySound;

    private void Show(bool on)
    {
        foreach (var renderer in renderers) renderer.Enabled = on;
    }

    protected override void OnAttached() => Show(true);

    protected override void OnBallBreaks(Vector3 force) => Show(false);

    /// <summary>
    /// A power of 0.6 plays contactSound at volume 0.3; a power of exactly 1 plays dizzySound at
    /// 0.5.
    /// </summary>
    protected override void OnBallHit(Vector3 normal, float power) => PlayContact(contactSound, dizzySound, power, power * 0.5f);

    protected override void OnEntityRevived() => Show(true);
}
