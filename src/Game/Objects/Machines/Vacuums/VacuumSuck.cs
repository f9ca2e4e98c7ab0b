using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>The mouth of a vacuum. A ball that reaches it dies as if it had fallen, and its skin moves down the throat.</summary>
public sealed class VacuumSuck : EntityTrigger
{
    /// <summary>Path along which the skin of a swallowed ball moves.</summary>
    public Transform[] path = [];
    public Jiggle hoseStretch = null!;
    public ParticleSystem burp = null!;

    private AudioSource? gulp;

    protected override void OnEnter(GameEntity entity)
    {
        if (!entity.Alive) return;
        if (entity.Skin is { IsAlive: true } skin) DrawIn(skin, entity);
        entity.SceneObject.Active = false;
        entity.Kill();

        hoseStretch.Play();
        burp.Emit(12);
        gulp ??= SceneObject.AddEffectSource(Sounds.Find("slime-touch"), near: 4);
        gulp.Pitch = 0.6f;
        gulp.Play();
    }

    /// <summary>Moves the ball's skin down the throat, and restores it when the ball is revived.</summary>
    private void DrawIn(Skin skin, GameEntity entity)
    {
        skin.InSync = false;
        var mover = skin.SceneObject.AddComponent<MoveOnPath>();
        mover.Path = path;
        mover.Speed = 10;
        mover.Acceleration = 10;
        mover.RunDelayed(1, () => DestroyNow(mover));

        // Shrink the skin. Otherwise it would stay visible under the floor after the vacuum has sunk.
        var size = skin.Transform.LocalScale;
        var shrinking = skin.Transform.DOScale(size * 0.001f, 0.35f).Eased(Ease.InCubic).OwnedBy(skin);
        entity.QueueRevived(() =>
        {
            DestroyNow(mover);
            shrinking.Kill();
            skin.Transform.LocalScale = size;
            skin.InSync = true;
        });
    }
}
