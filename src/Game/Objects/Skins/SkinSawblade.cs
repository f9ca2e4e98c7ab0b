using Rollendra.Engine.Audio;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A blade that stands in the direction of travel and turns with the speed.</summary>
public sealed class SkinSawblade : Skin
{
    private const float FastestReplay = 25;

    public Transform inner = null!;
    public AudioSource audioSource = null!;

    /// <summary>The last direction of travel: a blade at rest goes on looking there.</summary>
    private Vector3 lol = Vector3.Forward;
    private Vector3 lastPlace;

    protected override void OnAttached() => lastPlace = Player!.Transform.Position;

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

    /// <summary>The marble of a replay has no body to ask, and may be wound on faster than any ball rolls.</summary>
    private Vector3 Velocity(GameEntity ball)
    {
        if (ball.GetComponent<Rigidbody>() is { } body) return body.Velocity;

        var moved = ball.Transform.Position - lastPlace;
        lastPlace = ball.Transform.Position;
        return Clock.Delta > 0 ? moved.Normalized * MathF.Min(moved.Length / Clock.Delta, FastestReplay) : Vector3.Zero;
    }
}
