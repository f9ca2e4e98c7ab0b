using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Measures meshes.</summary>
public static class MeshExtensions
{
    /// <summary>The volume of a closed mesh, whichever way its triangles face.</summary>
    public static float Volume(this Mesh mesh)
    {
        var vertices = mesh.Vertices;
        var triangles = mesh.Triangles;
        var sum = 0f;
        for (var i = 0; i < triangles.Length; i += 3)
            sum += SignedVolumeOfTriangle(vertices[triangles[i]], vertices[triangles[i + 1]], vertices[triangles[i + 2]]);
        return MathF.Abs(sum);
    }

    /// <summary>The volume of the pyramid between the triangle and the origin. Its sign depends on the order of the corners.</summary>
    public static float SignedVolumeOfTriangle(Vector3 p1, Vector3 p2, Vector3 p3) => p1.Dot(p2.Cross(p3)) / 6;
}
