using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Collects the simplified geometry that throws the shadows of the stage (everything in a level that stands still).</summary>
internal sealed class CasterWriter(StageGeometry geometry)
{
    private bool isTwoSided;

    /// <param name="box">The part's box if it is one along the axes; otherwise null, and the part's mesh throws the shadow.</param>
    public void Write(StagePart part, AlignedBox? box)
    {
        var firstIndex = geometry.CasterIndices.Count;
        isTwoSided = part.ShadowCasting == ShadowCastingMode.TwoSided;
        if (box != null) AddBox(box);
        else AddMesh(part);
        part.CasterRun = (firstIndex, geometry.CasterIndices.Count - firstIndex);
    }

    /// <summary>Adds the six faces of a box, which share its eight corners.</summary>
    private void AddBox(AlignedBox box)
    {
        var firstVertex = geometry.CasterVertices.Count;
        for (var corner = 0; corner < 8; corner++) geometry.CasterVertices.Add(BoxPiece.CornerOf(box.Min, box.Max, corner));
        for (var face = 0; face < 6; face++)
        {
            // A corner's number has one bit for each axis, so this is how far the next corner along an axis is away.
            var (first, second) = BoxMesh.Axes(face);
            var (alongFirst, alongSecond) = (1 << first, 1 << second);
            var isLower = (face & 1) == 0;
            var lowest = firstVertex + ((face & 1) << face / 2);
            var opposite = lowest + alongFirst + alongSecond;
            AddTriangle(lowest, lowest + alongFirst, opposite, isLower);
            AddTriangle(lowest, opposite, lowest + alongSecond, isLower);
        }
    }

    private void AddMesh(StagePart part)
    {
        var firstVertex = geometry.CasterVertices.Count;
        var isMirrored = part.ToWorld.GetDeterminant() < 0;
        foreach (var vertex in part.Mesh.Vertices) geometry.CasterVertices.Add(Vector3.Transform(vertex, part.ToWorld));
        for (var i = 0; i < part.Mesh.SubMeshCount; i++)
        {
            var triangles = part.Mesh.GetTriangles(i);
            for (var k = 0; k + 2 < triangles.Length; k += 3)
                AddTriangle(firstVertex + triangles[k], firstVertex + triangles[k + 1], firstVertex + triangles[k + 2], isMirrored);
        }
    }

    /// <summary>Only faces that look at the light throw shadows, unless the renderer asks for both.</summary>
    /// <param name="isReversed">Whether the triangle would face inwards with its corners in this order.</param>
    private void AddTriangle(int a, int b, int c, bool isReversed)
    {
        if (!isReversed || isTwoSided) geometry.CasterIndices.AddRange([a, b, c]);
        if (isReversed || isTwoSided) geometry.CasterIndices.AddRange([a, c, b]);
    }
}
