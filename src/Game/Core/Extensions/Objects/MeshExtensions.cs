using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Calculates the volume of meshes.</summary>
public static class MeshExtensions
{
    /// <summary>Returns the volume of a closed mesh. Its triangles may face inwards or outwards.</summary>
    public static float Volume(this Mesh mesh)
    {
        var vertices = mesh.Vertices;
        var triangles = mesh.Triangles;
        var sum = 0f;
        for (var i = 0; i < triangles.Length; i += 3)
            sum += SignedVolumeOfTriangle(vertices[triangles[i]], vertices[triangles[i + 1]], vertices[triangles[i + 2]]);
        return MathF.Abs(sum);
    }

    /// <summary>Volume of the tetrahedron between the triangle and the origin. The sign depends on the winding order.</summary>
    public static float SignedVolumeOfTriangle(Vector3 p1, Vector3 p2, Vector3 p3) => p1.Dot(p2.Cross(p3)) / 6;
}
