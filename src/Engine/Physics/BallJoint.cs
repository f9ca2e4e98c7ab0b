using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>Ties the body beside it to another one at a point, like a limb. It holds while forces move both.</summary>
public sealed class BallJoint : Component
{
    [Stored] private Rigidbody? connected;

    /// <summary>The point in the space of this object.</summary>
    public Vector3 Anchor;

    /// <summary>In degrees: how far it bends from the pose in which both were let go.</summary>
    public float Bend = 60;

    private (LooseBody Own, LooseBody Other)? tied;

    public Rigidbody? Connected
    {
        get => connected;
        set
        {
            connected = value;
            tied = null;
            Announce();
        }
    }

    protected override void OnEnable()
    {
        PhysicsScene.Add(this);
        Announce();
    }

    protected override void OnDisable()
    {
        PhysicsScene.Remove(this);
        if (tied is var (own, other)) PhysicsScene.Untie(own, other);
        tied = null;
    }

    /// <summary>Limbs are no marbles, not even round ones.</summary>
    private void Announce()
    {
        foreach (var body in new[] { GetComponent<Rigidbody>(), connected })
        {
            if (body == null) continue;
            body.IsJointed = true;
            PhysicsScene.Note(body);
        }
    }

    /// <summary>Ties the bodies when both move freely, and again when the solver has made new ones of them.</summary>
    internal void Refresh(PhysicsWorld world)
    {
        if (GetComponent<Rigidbody>()?.Solved is not LooseBody own || connected?.Solved is not LooseBody other) tied = null;
        else if (tied != (own, other))
        {
            tied = (own, other);
            world.Tie(own, other, Transform.TransformPoint(Anchor), Bend);
        }
    }
}
