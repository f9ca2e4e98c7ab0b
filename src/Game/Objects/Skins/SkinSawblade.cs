using Rollendra.Engine.Audio;

namespace Rollendra.Game.Objects;

/// <summary>A blade that points in the direction of travel and spins faster the faster the ball rolls.</summary>
public sealed class SkinSawblade : Skin
{
    private const float ReferenceSpeed = 10;
    private const float DegreesPerSecondAtReferenceSpeed = 720;
    private const float VolumeAtReferenceSpeed = 0.1f;

    /// <summary>Smoothing factor of the volume, which changes by this fraction of the difference in each frame.</summary>
    private const float VolumeChange = 0.2f;

    public Transform inner = null!;
    public AudioSource audioSource = null!;

    /// <summary>Last direction of travel, in which the blade keeps pointing when it stops.</summary>
    private Vector3 lol = Vector3.Forward;

    protected override void Update()
    {
        Follow();
        if (Player == null) return;
        var velocity = MeasureVelocity(Player!);
        if (velocity != Vector3.Zero) lol = velocity.Normalized;
        Transform.Rotation = Quaternion.LookRotation(lol);

        var relativeSpeed = velocity.Length / ReferenceSpeed;
        inner.LocalRotation *= Quaternion.AngleAxis(relativeSpeed * Clock.Delta * DegreesPerSecondAtReferenceSpeed, Vector3.Right);
        audioSource.Volume += (relativeSpeed * VolumeAtReferenceSpeed - audioSource.Volume) * VolumeChange;
    }
}
