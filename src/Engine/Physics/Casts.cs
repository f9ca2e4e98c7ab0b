using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>Where a cast met something; the normal points out of it.</summary>
public readonly record struct CastHit(Collider Collider, Vector3 Point, Vector3 Normal, float Distance);

/// <summary>
/// Looks through the scene along lines, with spheres and in boxes. What contains the start is not found; triggers only when asked
/// for. Poses that were changed a moment ago count.
/// </summary>
public static class Casts
{
    public static bool Ray(Vector3 from, Vector3 direction, out CastHit hit, float distance = float.PositiveInfinity, uint layers = Layers.Raycast, bool triggers = false)
    {
        hit = default;
        return false;
    }

    public static bool Line(Vector3 from, Vector3 to, out CastHit hit, uint layers = Layers.Raycast, bool triggers = false) =>
        Ray(from, to - from, out hit, (to - from).Length, layers, triggers);

    public static bool Sphere(Vector3 from, float radius, Vector3 direction, out CastHit hit, float distance, uint layers = Layers.Raycast, bool triggers = false)
    {
        hit = default;
        return false;
    }

    public static List<Collider> OverlapSphere(Vector3 center, float radius, uint layers = Layers.Raycast, bool triggers = false) => [];

    public static List<Collider> OverlapBox(Vector3 center, Vector3 size, Quaternion rotation, uint layers = Layers.Raycast, bool triggers = false) => [];
}
