using Numerics = System.Numerics;

namespace Rollendra.Game.Editor.MeshWorld;

/// <summary>A vertex of a mesh-world file: position, normal and texture coordinates. The file contains the values in this order.</summary>
public readonly record struct Vertex(float X, float Y, float Z, float NX, float NY, float NZ, float U, float V)
{
    /// <summary>Length of one game unit in the units of the file.</summary>
    public const float Scale = 50;

    /// <summary>Converts from glTF's coordinates to the file's: scales the position and mirrors z.</summary>
    public Vertex Converted() => new(X * Scale, Y * Scale, Z * -Scale, NX, NY, -NZ, U, V);
}

/// <summary>A sequence of triangles whose vertices are stored one after another in the file's vertex list.</summary>
public readonly record struct Strip(int triangleCount, int vertexOffset);

/// <summary>The part of a mesh that uses one material.</summary>
public readonly record struct Geom(Numerics.Vector4 diffuse, Numerics.Vector4 emissive, string? texture, List<Strip> strips)
{
    // These values are required by the format, but are the same for all materials.
    public Numerics.Vector4 ambient => Numerics.Vector4.Zero;

    public Numerics.Vector4 specular => new(0.25f);

    public float power => 1;

    public int hasReflection => 1;
}

public readonly record struct Mesh(string? name, List<Geom> geoms);
