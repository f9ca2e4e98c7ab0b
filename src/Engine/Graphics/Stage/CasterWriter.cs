using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Collects the simplified geometry that throws the shadows of the stage (everything in a level that stands still).</summary>
internal sealed class CasterWriter(StageGeometry geometry)
{
    private bool isTwoSided;

    public void Write(StagePart part, AlignedBox? box)
    {
        var first = geometry.CasterVertices.Count;
        var start = geometry.CasterIndices.Count;
        isTwoSided = part.ShadowCasting == ShadowCastingMode.TwoSided;
        if (box != null)
        {
            for (var corner = 0; corner < 8; corner++)
                geometry.CasterVertices.Add(new Vector3(
                    (corner & 1) == 0 ? box.Min.X : box.Max.X,
                    (corner & 2) == 0 ? box.Min.Y : box.Max.Y,
                    (corner & 4) == 0 ? box.Min.Z : box.Max.Z));
            for (var face = 0; face < 6; face++) AddFace(first, face);
        }
        else
        {
            var turned = part.ToWorld.GetDeterminant() < 0;
            foreach (var vertex in part.Mesh.Vertices) geometry.CasterVertices.Add(Vector3.Transform(vertex, part.ToWorld));
            for (var i = 0; i < part.Mesh.SubMeshCount; i++)
            {
                var triangles = part.Mesh.GetTriangles(i);
                for (var at = 0; at + 2 < triangles.Length; at += 3)
                    Add(first + triangles[at], first + triangles[at + 1], first + triangles[at + 2], turned);
            }
        }

        part.CasterRun = (start, geometry.CasterIndices.Count - start);
    }

    private void AddFace(int first, int face)
    {
        var (i, j) = BoxMesh.Axes(face);
        var corner = first + ((face & 1) << face / 2);
        var isLow = (face & 1) == 0;
        Add(corner, corner + (1 << i), corner + (1 << i) + (1 << j), isLow);
        Add(corner, corner + (1 << i) + (1 << j), corner + (1 << j), isLow);
    }

    /// <summary>Only faces that look at the light throw shadows, unless the renderer asks for both.</summary>
    private void Add(int a, int b, int c, bool turned)
    {
        if (!turned || isTwoSided) geometry.CasterIndices.AddRange([a, b, c]);
        if (turned || isTwoSided) geometry.CasterIndices.AddRange([a, c, b]);
    }
}
