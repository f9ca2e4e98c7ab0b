using Rollendra.Engine.Audio;

namespace Rollendra.Game.Objects;

/// <summary>A blade that points in the direction of travel and spins faster the faster the ball rolls.</summary>
public sealed class SkinSawblade : Skin
{
    public Transform inner = null!;
    public AudioSource audioSource = null!;

    /// <summary>The last direction of travel: a blade at rest goes on looking there.</summary>
    private Vector3 lol = Vector3.Forward;

    protected override void Update()
    {
        Follow();
        if (Player == null) return;
        var velocity = Velocity(Player!);
        if (velocity != Vector3.Zero) lol = velocity.Normalized;
        Transform.Rotation = Quaternion.LookRotation(lol);

        var speed = velocity.Length / 10;
        inner.LocalRotation *= Quaternion.AngleAxis(speed * Clock.Delta * 720, Vector3.Right);
        audioSource.Volume += (speed * 0.1f - audioSource.Volume) * 0.2f;
    }
}
