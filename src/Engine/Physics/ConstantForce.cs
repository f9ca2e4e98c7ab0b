using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>Pulls the body beside it in every step, in the space of the world.</summary>
public sealed class ConstantForce : Component
{
    public Vector3 Force;

    protected override void OnEnable() => PhysicsScene.Add(this);

    protected override void OnDisable() => PhysicsScene.Remove(this);

    internal void Pull()
    {
        if (!Force.IsFinite)
        {
            EngineLog.Error("was given a force that is not finite.", this);
            Force = Vector3.Zero;
        }

        GetComponent<Rigidbody>()?.AddForce(Force);
    }
}
