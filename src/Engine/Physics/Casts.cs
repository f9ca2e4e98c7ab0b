using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>
/// Ray casts, sphere casts and overlap tests. Ray and sphere casts ignore colliders that they start in. Colliders that have just been moved
/// are found at their new pose.
/// </summary>
public static class Casts
{
    public static bool Ray(Vector3 from, Vector3 direction, out CastHit hit, float distance = float.PositiveInfinity,
        uint layers = BuiltInLayers.Raycast, bool triggers = false)
    {
        hit = default;
        var unitDirection = direction.Normalized;
        if (!CanCast(from, unitDirection, distance)) return false;
        return PhysicsScene.Casts.Ray(from, unitDirection, MathF.Min(distance, MaxCastLength), layers, triggers, out hit);
    }

    public static bool Line(Vector3 from, Vector3 to, out CastHit hit, uint layers = BuiltInLayers.Raycast, bool triggers = false) =>
        Ray(from, to - from, out hit, (to - from).Length, layers, triggers);

    /// <summary>
    /// Finds the first collider that a moving sphere hits. Ignores what it touches at the start, so that a wall beside it doesn't hide the
    /// floor.
    /// </summary>
    public static bool Sphere(Vector3 from, float radius, Vector3 direction, out CastHit hit, float distance,
        uint layers = BuiltInLayers.Raycast, bool triggers = false)
    {
        hit = default;
        var unitDirection = direction.Normalized;
        if (!CanCast(from, unitDirection, distance) || radius < 0 || float.IsNaN(radius)) return false;
        return PhysicsScene.Casts.Sphere(from, radius, unitDirection * MathF.Min(distance, MaxCastLength), layers, triggers, out hit);
    }

    /// <param name="into">Cleared and filled with the results, so that frequent callers can reuse a list.</param>
    public static List<Collider> OverlapSphere(
        Vector3 center, float radius, uint layers = BuiltInLayers.Raycast, bool triggers = false, List<Collider>? into = null)
    {
        into ??= [];
        into.Clear();
        if (!center.IsFinite || !(radius > 0) || !float.IsFinite(radius)) return into;
        return PhysicsScene.Casts.Overlap(reusedSphere.Resize(radius), center, Quaternion.Identity, layers, triggers, into);
    }

    public static List<Collider> OverlapBox(Vector3 center, Vector3 size, Quaternion rotation, uint layers = BuiltInLayers.Raycast,
        bool triggers = false)
    {
        if (!center.IsFinite || !size.IsFinite) return [];
        return PhysicsScene.Casts.Overlap(new BoxShape(System.Numerics.Vector3.Abs(size * 0.5f)), center, rotation, layers, triggers, []);
    }

    private static bool CanCast(Vector3 from, Vector3 unitDirection, float distance) =>
        from.IsFinite && unitDirection.IsFinite && !unitDirection.Equals(Vector3.Zero) && distance > 0;

    /// <summary>Longer casts are shortened, because rounding errors would make them inexact.</summary>
    private const float MaxCastLength = 100_000;

    /// <summary>Resized for each test to avoid allocations.</summary>
    private static readonly BallShape reusedSphere = new(1);
}
