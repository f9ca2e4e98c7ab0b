using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>
/// Connects the rigidbody on the same object to another one with a ball joint, like a limb. Has no effect while one of them is kinematic.
/// </summary>
public sealed class BallJoint : Component
{
    [Stored] private Rigidbody? connected;

    /// <summary>The position of the joint in the object's local space.</summary>
    public Vector3 Anchor;

    /// <summary>Maximum angle in degrees between the initial and the current pose of the joint.</summary>
    public float Bend = 60;

    /// <summary>The solver's bodies that were connected last. Null if the solver's joint has to be created.</summary>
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

    /// <summary>
    /// Marks both bodies as jointed and queues them to be rebuilt. A jointed body has to be a <see cref="LooseBody"/>, because a
    /// <see cref="Ball"/> doesn't support joints.
    /// </summary>
    private void MarkBodiesAsJointed()
    {
        foreach (var body in new[] { GetComponent<Rigidbody>(), connected })
        {
            if (body == null) continue;
            body.IsJointed = true;
            PhysicsScene.QueueBuild(body);
        }
    }

    /// <summary>Creates the solver's joint as soon as both bodies exist, and again if one of them was replaced.</summary>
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
