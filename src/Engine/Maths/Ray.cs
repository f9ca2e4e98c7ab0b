namespace Rollendra.Engine.Maths;

/// <summary>A half-line with an origin and a direction.</summary>
public readonly struct Ray(Vector3 origin, Vector3 direction)
{
    public readonly Vector3 origin = origin;

    /// <summary>Always of length 1.</summary>
    public readonly Vector3 direction = direction.Normalized;

    public Vector3 GetPoint(float distance) => origin + direction * distance;
}
