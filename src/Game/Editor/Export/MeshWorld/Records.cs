using Numerics = System.Numerics;

namespace Rollendra.Game.Editor.MeshWorld;

/// <summary>A corner of a triangle, in the order in which the file holds its values.</summary>
public readonly record struct Vertex(float X, float Y, float Z, float NX, float NY, float NZ, float U, float V)
{
    /// <summary>How many units of the file make one unit of the game.</summary>
    public const float Scale = 50;

    /// <summary>From glTF's space to the file's.</summary>
    public Vertex Converted() => new(X * Scale, Y * Scale, Z * -Scale, NX, NY, -NZ, U, V);
}

/// <summary>Triangles whose vertices follow each other in the file's vertex list.</summary>
public readonly record struct Strip(int triangleCount, int vertexOffset);

/// <summary>The triangles of a mesh that look alike.</summary>
public readonly record struct Geom(Numerics.Vector4 diffuse, Numerics.Vector4 emissive, string? texture, List<Strip> strips)
{
    // The format requires these values, but they are the same in every file.
    public Numerics.Vector4 ambient => Numerics.Vector4.Zero;

    public Numerics.Vector4 specular => new(0.25f);

    public float power => 1;

    public int hasReflection => 1;
}

/// <summary>A named part of the world.</summary>
public readonly record struct Mesh(string? name, List<Geom> geoms);
