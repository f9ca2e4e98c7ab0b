using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>A ring on water that spreads, fades and is gone.</summary>
public sealed class WaterRingAnimation : Component
{
    private const float Seconds = 1;

    /// <summary>Set by the template.</summary>
    public MeshRenderer Ring = null!;

    protected override void Awake() => Ring.Transform.LocalScale = Vector3.Zero;

    protected override void Start()
    {
        Ring.Transform.DOScale(Vector3.One, Seconds).Eased(Ease.Linear).OwnedBy(this);
        Ring.Material!.SetAlpha(0.5f);
        Ring.Materials.DOFade(0, Seconds / 2).Delayed(Seconds / 2).Eased(Ease.OutCubic).OwnedBy(this);
        DestroyLater(SceneObject, Seconds);
    }
}
