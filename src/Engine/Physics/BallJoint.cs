using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>Ties the body on the same object to another body at one point, like a limb. Only works while neither is kinematic.</summary>
public sealed class BallJoint : Component
{
    [Stored] private Rigidbody? connected;

    /// <summary>The position of the joint in the object's local space.</summary>
    public Vector3 Anchor;

    /// <summary>How far the limb can bend, in degrees, from the pose in which the joint took effect.</summary>
    public float Bend = 60;

    private (LooseBody Own, LooseBody Other)? tied;

    public Rigidbody? Connected
    {
        get => connected;
        set
        {
            connected = value;
            tied = null;
            MarkBodiesAsJointed();
        }
    }

    protected override void OnEnable()
    {
        PhysicsScene.Add(this);
        MarkBodiesAsJointed();
    }

    protected override void OnDisable()
    {
        PhysicsScene.Remove(this);
        if (tied is { } pair) PhysicsScene.Untie(pair.Own, pair.Other);
        tied = null;
    }

    /// <summary>Otherwise, a limb with a single sphere collider would become a marble.</summary>
    private void MarkBodiesAsJointed()
    {
        foreach (var body in new[] { GetComponent<Rigidbody>(), connected })
        {
            if (body == null) continue;
            body.IsJointed = true;
            PhysicsScene.QueueBuild(body);
        }
    }

    /// <summary>Ties the two bodies in the solver once both are there, and again when the solver has replaced one of them.</summary>
    internal void Refresh(PhysicsWorld world)
    {
        if (GetComponent<Rigidbody>()?.SolverBody is not LooseBody own || connected?.SolverBody is not LooseBody other)
        {
            tied = null;
            return;
        }

        if (tied == (own, other)) return;
        tied = (own, other);
        world.Tie(own, other, Transform.TransformPoint(Anchor), Bend);
    }
}
