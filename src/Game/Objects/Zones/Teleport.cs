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

    protected override void OnTriggerEnter(Collider other)
    {
        if (other.IsTrigger || Destination == null || other.GetComponent<GameEntity>() is not { } ball) return;

        var exit = Destination!.Transform;
        Play(ball);
        Show(ball, false);
        ball.Transform.Position = exit.Position;

        // A wait of its own would end when the teleport is hidden, and the ball be gone for good.
        Routines.After(null, Wait.Seconds(Delay), () => Release(ball, exit));
    }

    private void Release(GameEntity ball, Transform exit)
    {
        if (ball == null) return;

        // Whoever brought the ball back in the meantime has put it somewhere else.
        var isHidden = !ball.SceneObject.Active;
        Show(ball, true);
        if (!isHidden) return;
        ball.GetComponent<Rigidbody>()!.Velocity = exit.Rotation * ExitForce;
        Play(ball);
    }

    /// <summary>The skin is an object of its own, beside the ball.</summary>
    private static void Show(GameEntity ball, bool on)
    {
        ball.SceneObject.Active = on;
        if (ball.Skin != null) ball.Skin!.SceneObject.Active = on;
    }

    private void Play(GameEntity ball)
    {
        if (sound != null) Utils.PlayEffect(sound!, ball.Transform.Position, Volume);
    }
}
