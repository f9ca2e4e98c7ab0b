namespace Rollendra.Engine.Maths;

/// <summary>All points whose dot product with the normal is minus the distance.</summary>
public readonly struct Plane(Vector3 normal, float distance)
{
    public readonly Vector3 normal = normal.Normalized;
    public readonly float distance = distance;

    public Plane(Vector3 normal, Vector3 point) : this(normal, -Vector3.Dot(normal.Normalized, point))
    {
    }

    public float DistanceTo(Vector3 point) => Vector3.Dot(normal, point) + distance;

    /// <summary>Returns false if the ray is parallel to the plane or points away from it.</summary>
    public bool Raycast(Ray ray, out float enter)
    {
        enter = -DistanceTo(ray.origin) / Vector3.Dot(ray.direction, normal);
        if (enter > 0 && float.IsFinite(enter)) return true;

        enter = 0;
        return false;
    }
}
