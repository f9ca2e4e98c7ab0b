namespace Rollendra.Engine.Physics;

/// <summary>Keeps the solver's world and the scene's colliders and bodies together.</summary>
internal static class PhysicsScene
{
    /// <summary>The same calls then give the same numbers in every run; set before the first collider wakes.</summary>
    public static bool Repeatable { get; set; }

    /// <summary>One step of the solver, then trigger messages, then collision messages.</summary>
    public static void Step() { }

    public static void Clear() { }
}
