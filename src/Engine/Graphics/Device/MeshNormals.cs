using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>A mesh's own normals, or new ones if it doesn't have one for each vertex.</summary>
internal static class MeshNormals
{
    public static Vector3[] Of(Mesh mesh)
    {
        if (mesh.Normals.Length == mesh.Vertices.Length) return mesh.Normals;

        var copy = new Mesh { Vertices = mesh.Vertices };
        for (var i = 0; i < mesh.SubMeshCount; i++) copy.SetTriangles(mesh.GetTriangles(i), i);
        copy.RecalculateNormals();
        return copy.Normals;
    }
}
