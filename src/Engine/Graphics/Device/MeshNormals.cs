using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>Normals that can be drawn: of length one, and there for every corner.</summary>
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
