using System.Numerics;
using Jitter2.Dynamics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>One thing that can be touched: a block, a mesh, a crate or a ball.</summary>
public abstract class Collider
{
    internal readonly RigidBody Body;

    private protected Collider(RigidBody body, int id)
    {
        Body = body;
        Id = id;
        body.Tag = this;
    }

    /// <summary>Counts up from the first collider of a world, so it orders pairs the same way in every run.</summary>
    public int Id { get; }

    public string Name { get; init; } = "";

    /// <summary>One bit for each layer the collider lies on; casts choose by it.</summary>
    public uint Layer { get; set; } = 1;

    public Surface Surface { get; set; } = new();

    public bool Removed { get; internal set; }

    public Vector3 Position => Body.Data.Position;

    public Quaternion Orientation => Body.Data.Orientation;

    /// <summary>Told once when another collider is met, in each later step of the contact, and once when it is over.</summary>
    public event Action<ContactReport>? Touched;

    internal void Tell(in ContactReport report) => Touched?.Invoke(report);

    internal bool Listens => Touched != null;

    /// <summary>The velocity before the solver acted in this inner step.</summary>
    internal virtual Vector3 VelocityBefore => Body.Data.Velocity;

    /// <summary>How fast the collider's material moves at a point of the world.</summary>
    internal Vector3 VelocityAt(Vector3 point)
    {
        ref var data = ref Body.Data;
        return (Vector3)data.Velocity + Vector3.Cross(data.AngularVelocity, point - (Vector3)data.Position);
    }
}
