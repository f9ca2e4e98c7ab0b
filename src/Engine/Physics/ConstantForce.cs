using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>Applies a force to the body on the same object in every step. The force is given in world space.</summary>
public sealed class ConstantForce : Component
{
    public Vector3 Force;

    protected override void OnEnable() => PhysicsScene.Add(this);

    protected override void OnDisable() => PhysicsScene.Remove(this);

    internal void Apply()
    {
        if (!Force.IsFinite)
        {
            EngineLog.Error("was given a force that is not finite.", this);
            Force = Vector3.Zero;
        }

        GetComponent<Rigidbody>()?.AddForce(Force);
    }
}
