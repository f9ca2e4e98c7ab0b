using Rollendra.Engine.Audio;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Swallows balls and releases them somewhere else.</summary>
public sealed class Teleport : Component
{
    private const float Volume = 0.6f;

    /// <summary>Where balls come out, and which way.</summary>
    public SceneObject? Destination;

    /// <summary>For how many seconds they are gone.</summary>
    public float Delay;

    /// <summary>Their speed afterwards, in the destination's own directions.</summary>
    public Vector3 ExitForce;

    /// <summary>Heard where a ball goes in and where it comes out.</summary>
    public AudioClip? sound;

    /// <summary>Marbles don't grow with the hole, and would roll past the mouth of a large one near its edge.</summary>
    protected override void Start()
    {
        var size = Transform.LossyScale.Abs();
        var hole = MathF.Min(size.x, size.z);
        if (hole <= 1 || GetComponent<SphereCollider>() is not { } mouth) return;
        mouth.Radius = MathF.Max(mouth.Radius, (0.9f * hole - 0.4f) / MathF.Max(MathF.Max(size.x, size.z), size.y));
    }

    protected override void OnTriggerEnter(Collider other)
    {
        if (other.IsTrigger || Destination == null || other.GetComponent<GameEntity>() is not { } ball) return;

        // A ball that is let go has to leave before it can enter again.
        var journey = ball.SceneObject.GetOrAddComponent<Journey>();
        if (!journey.GoOn(this)) return;

        var exit = Destination!.Transform;
        Play(ball);
        journey.Ride(exit, Delay, () =>
        {
            ball.GetComponent<Rigidbody>()!.Velocity = exit.Rotation * ExitForce;
            Play(ball);
        });
    }

    private void Play(GameEntity ball)
    {
        if (sound != null) Utils.PlayEffect(sound!, ball.Transform.Position, Volume);
    }
}
