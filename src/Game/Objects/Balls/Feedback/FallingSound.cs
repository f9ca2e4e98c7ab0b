/*
 * Fades a looping sound in while the ball is off the ground, and cuts it off on landing or
 * revival. Update starts the tween and the source only if they aren't playing, and the tween
 * drives Volume, whose setter mixes in the vertical speed. StopSound uses what Start has set up,
 * and resets tween, volume and source for the next flight.
 */
using Rollendra.Engine.Audio;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>Plays the sound of wind while a ball is in the air.</summary>
public sealed class FallingSound : Component
{
    private const float FullVolume = 0.25f;

    public AudioSource audioSource = null!;

    /// <summary>Vertical speed at which the wind is loudest.</summary>
    public float SpeedThreshold = 20;
    public float VolumeTransitionTime = 0.5f;
    /// <summary>
    /// With this ease, short hops stay nearly silent: halfway through the transition, the value is
    /// only a sixteenth of FullVolume.
    /// </summary>
    public Ease VolumeTransitionEase = Ease.InQuart;

    private Rigidbody rb = null!;
    private Ball ball = null!;
    private Tween transition = null!;
    private float volume;

    public bool EnableSound
    {
        get => audioSource.Enabled;
        set => audioSource.Enabled = value;
    }

    /// <summary>Volume at full speed. The actual volume also depends on the ball's vertical speed.</summary>
    private float Volume
    {
        get => volume;
        set
        {
            volume = value;
            // Rising counts like falling, and the factor stops at 1. At a vertical speed of 10 and
            // a threshold of 20, a value of 0.25 gives 0.125.
            audioSource.Volume = MathF.Min(1, MathF.Abs(rb.Velocity.y) / SpeedThreshold) * value;
        }
    }

    protected override void Start()
    {
        rb = GetComponent<Rigidbody>()!;
        ball = GetComponent<Ball>()!;
        GetComponent<GameEntity>()!.OnEntityRevived += StopSound;
        audioSource.Loop = true;
        audioSource.SpatialBlend = 1;
        audioSource.RouteToEffects();
        transition = Tween.To(() => Volume, value => Volume = value, FullVolume, VolumeTransitionTime)
            .Eased(VolumeTransitionEase).Keep().Paused().OwnedBy(this);
    }

    protected override void Update()
    {
        if (ball.Grounded)
        {
            StopSound();
            return;
        }

        if (!transition.IsPlaying) transition.PlayForward();
        if (!audioSource.IsPlaying) audioSource.Play();
    }

    public void StopSound()
    {
        transition.Rewind();
        Volume = 0;
        audioSource.Stop();
    }
}
