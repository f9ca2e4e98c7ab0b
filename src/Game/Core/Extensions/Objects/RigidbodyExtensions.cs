using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>Prevents a body from moving or rotating. Each call replaces the constraints of earlier calls.</summary>
public static class RigidbodyExtensions
{
    public static void FreezeAll(this Rigidbody rb) => rb.Constraints = BodyConstraints.FreezeAll;
    public static void FreezePosition(this Rigidbody rb) => rb.Constraints = BodyConstraints.FreezePosition;
    public static void FreezeRotation(this Rigidbody rb) => rb.Constraints = BodyConstraints.FreezeRotation;
    public static void FreezeAllExcept(this Rigidbody rb, BodyConstraints except) => rb.Constraints = BodyConstraints.FreezeAll & ~except;
}
