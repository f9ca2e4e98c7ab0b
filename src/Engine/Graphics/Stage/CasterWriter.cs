using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Writes the simplified geometry that casts the shadows of the stage (the still geometry of a level).</summary>
internal sealed class CasterWriter(StageGeometry geometry)
{
    private bool isTwoSided;

    /// <param name="box">Casts the shadow instead of the part's mesh. Null if the part isn't an axis-aligned box.</param>
    public void Write(StagePart part, AlignedBox? box)
    {
        var firstIndex = geometry.CasterIndices.Count;
        isTwoSided = part.ShadowCasting == ShadowCastingMode.TwoSided;
        if (box != null) AddBox(box, part);
        else AddMesh(part);
        part.CasterRun = (firstIndex, geometry.CasterIndices.Count - firstIndex);
    }

    /// <summary>Adds the six faces of a box, which share its eight corners.</summary>
    private void AddBox(AlignedBox box, StagePart part)
    {
        var firstVertex = geometry.CasterVertices.Count;
        for (var corner = 0; corner < 8; corner++) geometry.CasterVertices.Add(part.Miter(BoxPiece.CornerOf(box.Min, box.Max, corner)));
        for (var face = 0; face < 6; face++)
        {
            // The number of a corner has one bit for each axis, set if the corner lies at the upper end.
            var isUpperFace = (face & 1) == 1;
            var (firstAxis, secondAxis) = BoxMesh.Axes(face);
            var lowest = firstVertex + (isUpperFace ? 1 << face / 2 : 0);
            var alongFirst = lowest + (1 << firstAxis);
            var alongSecond = lowest + (1 << secondAxis);
            var opposite = alongFirst + (1 << secondAxis);

            // With this order of corners, upper faces look outwards and lower faces inwards.
            AddTriangle(lowest, alongFirst, opposite, isReversed: !isUpperFace);
            AddTriangle(lowest, opposite, alongSecond, isReversed: !isUpperFace);
        }
    }

    private void AddMesh(StagePart part)
    {
        var firstVertex = geometry.CasterVertices.Count;
        var isMirrored = part.ToWorld.GetDeterminant() < 0;
        foreach (var vertex in part.Mesh.Vertices) geometry.CasterVertices.Add(part.Miter(Vector3.Transform(vertex, part.ToWorld)));
        for (var i = 0; i < part.Mesh.SubMeshCount; i++)
        {
            var triangles = part.Mesh.GetTriangles(i);
            for (var k = 0; k + 2 < triangles.Length; k += 3)
                AddTriangle(firstVertex + triangles[k], firstVertex + triangles[k + 1], firstVertex + triangles[k + 2], isMirrored);
        }
    }

    /// <summary>
    /// Adds a triangle that faces outwards. Only triangles that face the light cast shadows, so two-sided renderers also get one that faces
    /// inwards.
    /// </summary>
    /// <param name="isReversed">Whether the triangle faces inwards if its corners are in the given order.</param>
    private void AddTriangle(int a, int b, int c, bool isReversed)
    {
        if (!isReversed || isTwoSided) geometry.CasterIndices.AddRange([a, b, c]);
        if (isReversed || isTwoSided) geometry.CasterIndices.AddRange([a, c, b]);
    }
}
