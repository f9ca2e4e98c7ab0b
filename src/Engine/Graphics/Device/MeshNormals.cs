using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

internal static class MeshNormals
{
    /// <summary>Returns the normals of a mesh. Computes them if the mesh doesn't have one for each vertex.</summary>
    public static Vector3[] Of(Mesh mesh)
    {
        if (mesh.Normals.Length == mesh.Vertices.Length) return mesh.Normals;

        var copy = new Mesh { Vertices = mesh.Vertices };
        for (var i = 0; i < mesh.SubMeshCount; i++) copy.SetTriangles(mesh.GetTriangles(i), i);
        copy.RecalculateNormals();
        return copy.Normals;
    }
}
