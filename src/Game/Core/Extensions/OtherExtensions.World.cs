using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

public static partial class OtherExtensions
{
    /// <summary>How hard a collision hits, along the middle of its contacts.</summary>
    public static Vector3 ComputeImpulse(this Collision collision, float mass)
    {
        var normal = Vector3.Zero;

        // Called for each contact in each step: an enumerator would be garbage every time.
        for (var i = 0; i < collision.Contacts.Count; i++) normal += collision.Contacts[i].Normal;
        normal /= collision.Contacts.Count;
        return normal * (Vector3.Dot(normal, collision.RelativeVelocity) * mass);
    }

    /// <summary>Cuts a tall box from below until it is no taller than wide or deep.</summary>
    public static Bounds CreateBoxFromBounds(this Bounds bounds)
    {
        var side = MathF.Max(bounds.Size.x, bounds.Size.z);
        return bounds.Size.y > side ? Bounds.FromMinMax(bounds.Min.SetY(bounds.Max.y - side), bounds.Max) : bounds;
    }
}
