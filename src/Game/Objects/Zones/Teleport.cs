using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Swallows balls and releases them somewhere else.</summary>
public sealed class Teleport : Component
{
    /// <summary>Where balls come out, and which way.</summary>
    public SceneObject? Destination;

    /// <summary>For how many seconds they are gone.</summary>
    public float Delay;

    /// <summary>Their speed afterwards, in the destination's own directions.</summary>
    public Vector3 ExitForce;

    protected override void OnTriggerEnter(Collider other)
    {
        if (other.IsTrigger || Destination == null || other.GetComponent<GameEntity>() is null) return;

        var (ball, exit) = (other.SceneObject, Destination!.Transform);
        ball.Active = false;
        ball.Transform.Position = exit.Position;
        After(Wait.Seconds(Delay), () => Release(ball, exit));
    }

    private void Release(SceneObject ball, Transform exit)
    {
        if (ball == null) return;
        ball.Active = true;
        ball.GetComponent<Rigidbody>()!.Velocity = exit.Rotation * ExitForce;
    }
}
