/*
 * Does whole-number arithmetic on 3D grid cells and converts them to float vectors.
 */
namespace Rollendra.Engine.Maths;

/// <summary>A cell of a 3D grid.</summary>
public record struct Vector3Int(int x, int y, int z)
{
    public static Vector3Int operator +(Vector3Int a, Vector3Int b) => new(a.x + b.x, a.y + b.y, a.z + b.z);
    public static Vector3Int operator -(Vector3Int a, Vector3Int b) => new(a.x - b.x, a.y - b.y, a.z - b.z);
    /// <summary>
    /// Floats hold all whole numbers only up to 16777216, so larger coordinates may be rounded.
    /// </summary>
    public static implicit operator Vector3(Vector3Int v) => new(v.x, v.y, v.z);
}
