using Rollendra.Engine.Audio;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A heavy ball that starts rolling along its z axis and pushes marbles out of its way.</summary>
public sealed class Boulder : Component
{
    private const float Speed = 5;
    private const float LoudestHitSpeed = 10;
    private const float MinVolume = 0.2f;

    private AudioSource knock = null!;

    protected override void Start()
    {
        var radius = GetComponent<SphereCollider>()!.Bounds.extents.y;
        var body = GetComponent<Rigidbody>()!;

        // An emitter may stand right on the floor, so lift the boulder out of it.
        if (Casts.Ray(Transform.Position + Vector3.Up * radius / 2, Vector3.Down, out var floor, 1.5f * radius, 1u << Layers.Ground))
            body.Position = floor.Point + Vector3.Up * radius;
        body.Velocity = Transform.Forward * Speed;
        if (radius > 0) body.AngularVelocity = Transform.Right * (Speed / radius);
        knock = SceneObject.AddEffectSource(Sounds.Find("bowling-contact"), near: 3);
    }

    protected override void OnCollisionEnter(Collision collision)
    {
        var impactSpeed = MathF.Abs(Vector3.Dot(collision.RelativeVelocity, collision.Contacts[0].Normal));
        var volume = impactSpeed / LoudestHitSpeed;
        if (volume > MinVolume) knock?.PlayOneShot(knock.Clip!, MathF.Min(volume, 1));
    }
}
