using Jitter2.Dynamics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A crate, shard or other thing that falls and tumbles; the library solves its contacts.</summary>
public sealed class LooseBody : MovingBody
{
    internal LooseBody(RigidBody body, int id) : base(body, id)
    {
    }

    internal override void ApplyForces(float time)
    {
        if (Body.IsActive) base.ApplyForces(time);
    }
}
