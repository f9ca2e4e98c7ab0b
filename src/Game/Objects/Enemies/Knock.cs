using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Makes a solid enemy react to a ball that runs into it: it wobbles, sounds hollow and throws off some stars.</summary>
public sealed class Knock : Component
{
    private const float MinHitSpeed = 2, LoudestHitSpeed = 10;

    /// <summary>Set by the template.</summary>
    public Jiggle wobble = null!;
    public ParticleSystem stars = null!;
    public AudioClip sound = null!;

    protected override void OnCollisionEnter(Collision collision)
    {
        var speed = collision.RelativeVelocity.Length;
        if (speed < MinHitSpeed || collision.SceneObject.GetComponent<GameEntity>() is null) return;

        wobble.Play(collision.Contacts[0].Normal);
        stars.Transform.Position = collision.Contacts[0].Point;
        stars.Emit(8);
        Utils.PlayEffect(sound, Transform.Position, MathF.Min(1, speed / LoudestHitSpeed));
    }
}
