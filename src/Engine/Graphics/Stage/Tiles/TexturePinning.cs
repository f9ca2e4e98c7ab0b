using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Keeps the texture of a mesh in place when vertices move within their faces. Otherwise, it would be distorted there.</summary>
internal static class TexturePinning
{
    /// <summary>Returns the texture coordinates that the vertices need at their new positions.</summary>
    public static Maths.Vector2[] Adjust(Mesh mesh, Vector3[] oldPositions, Vector3[] newPositions)
    {
        if (mesh.Uv.Length != mesh.Vertices.Length) return mesh.Uv;
        var result = mesh.Uv.ToArray();

        // The largest triangle of a vertex tells most exactly how the texture lies on the face.
        var largestAreas = new float[result.Length];
        var triangles = mesh.Triangles;
        for (var i = 0; i + 2 < triangles.Length; i += 3)
            for (var corner = 0; corner < 3; corner++)
            {
                var a = triangles[i + corner];
                var shift = newPositions[a] - oldPositions[a];
                if (shift == Vector3.Zero) continue;

                var b = triangles[i + (corner + 1) % 3];
                var c = triangles[i + (corner + 2) % 3];
                var toB = oldPositions[b] - oldPositions[a];
                var toC = oldPositions[c] - oldPositions[a];
                var normal = Vector3.Cross(toB, toC);
                var area = normal.Length();
                if (area <= largestAreas[a]) continue;
                largestAreas[a] = area;

                // Solves shift = alongB * toB + alongC * toC in the plane of the triangle.
                var alongB = Vector3.Dot(Vector3.Cross(shift, toC), normal) / (area * area);
                var alongC = Vector3.Dot(Vector3.Cross(toB, shift), normal) / (area * area);
                Vector2 uv = mesh.Uv[a], uvB = mesh.Uv[b], uvC = mesh.Uv[c];
                result[a] = uv + (uvB - uv) * alongB + (uvC - uv) * alongC;
            }

        return result;
    }
}
