using Rollendra.Engine.Audio;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>The rumble of a ball on the ground, louder and higher the faster it rolls.</summary>
public sealed class RollingSound : Component
{
    private const float MinPitch = 0.75f, MaxPitch = 1.4f;

    /// <summary>Greatest volume. Balls reach it at twice their top speed, for example on slopes and speed strips.</summary>
    public float Volume = 1;
    public AudioClip? audioClip;

    private Rigidbody rb = null!;
    private Ball ball = null!;
    private GameEntity gameEntity = null!;
    private AudioSource audioSource = null!;

    protected override void Start()
    {
        rb = GetComponent<Rigidbody>()!;
        ball = GetComponent<Ball>()!;
        gameEntity = GetComponent<GameEntity>()!;
        audioSource = SceneObject.AddComponent<AudioSource>();
        audioSource.Clip = audioClip;
        audioSource.Loop = true;
        audioSource.Volume = 0;

        // Restart the sound when a broken ball is revived: until then, it is disabled.
        audioSource.PlayOnAwake = true;
        audioSource.SpatialBlend = 1;
        audioSource.MinDistance = 5;
        audioSource.RouteToEffects();

        // Start at a random position, so that the sounds of several balls aren't synchronous.
        audioSource.Time = Random.Shared.NextSingle() * (audioClip?.Length ?? 0);
        audioSource.Play();
    }

    protected override void Update()
    {
        var speedFraction = MathF.Min(1, rb.Velocity.Length / (2 * gameEntity.MaxSpeed));
        audioSource.Volume = ball.Grounded && gameEntity.Alive ? speedFraction * Volume : 0;
        audioSource.Pitch = MinPitch + (MaxPitch - MinPitch) * speedFraction;
    }
}
