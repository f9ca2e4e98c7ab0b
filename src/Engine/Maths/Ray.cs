namespace Rollendra.Engine.Maths;

/// <summary>A line that begins at a point and never ends.</summary>
public readonly struct Ray(Vector3 origin, Vector3 direction)
{
    public readonly Vector3 origin = origin;

    /// <summary>Always of length 1.</summary>
    public readonly Vector3 direction = direction.Normalized;

    public Vector3 GetPoint(float distance) => origin + direction * distance;
}
