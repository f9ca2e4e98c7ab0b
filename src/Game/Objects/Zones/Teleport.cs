using Rollendra.Engine.Audio;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Swallows balls and releases them somewhere else.</summary>
public sealed class Teleport : Component
{
    /// <summary>The radius of its trigger, which grows with the block.</summary>
    public const float Mouth = 0.5f;

    private const float Volume = 0.6f;

    /// <summary>What is in the mouth and was not swallowed yet.</summary>
    private readonly HashSet<Collider> entered = [];

    /// <summary>How high above the floor balls are swallowed.</summary>
    private float height;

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
        var largest = MathF.Max(size.y, MathF.Max(size.x, size.z));
        GetComponent<SphereCollider>()?.Radius = MathF.Max(Mouth, (0.9f * MathF.Min(size.x, size.z) - 0.4f) / largest);

        // As high as without that, and a ball.
        height = 0.4f * size.y + Mouth * largest + 0.5f;
    }

    protected override void OnTriggerEnter(Collider other) => entered.Add(other);

    protected override void OnTriggerExit(Collider other) => entered.Remove(other);

    protected override void OnTriggerStay(Collider other)
    {
        if (!IsOnOtherFloor(other.Transform) && entered.Remove(other)) Swallow(other);
    }

    private void Swallow(Collider other)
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

    /// <summary>A large hole's mouth reaches through the floor and up to the next. Balls there roll on; others get into the hole.</summary>
    private bool IsOnOtherFloor(Transform ball)
    {
        var above = Transform.InverseTransformPoint(ball.Position).y * MathF.Abs(Transform.LossyScale.y);
        return above < -1 || above > height;
    }

    private void Play(GameEntity ball)
    {
        if (sound != null) Utils.PlayEffect(sound!, ball.Transform.Position, Volume);
    }
}
