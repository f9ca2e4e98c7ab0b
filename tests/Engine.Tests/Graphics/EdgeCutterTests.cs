/*
 * Checks how EdgeCutter bevels the edges of a mesh and how TexturePinning corrects the texture
 * afterwards. The constructor of EdgeCutter does the work: it moves entries of the array of
 * positions it is given, and offers the strips that fill the cuts. The tests therefore pass a
 * converted copy of the mesh's vertices and then look at that array. The callback isSolid stands
 * for neighbouring objects, and edges that touch solid space must stay uncut.
 */
using Rollendra.Engine.Graphics;
using Xunit;
using Point = Rollendra.Engine.Maths.Vector3;
using Uv = Rollendra.Engine.Maths.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Tests.Graphics;

public class EdgeCutterTests
{
    /// <summary>A ramp of the given length; each face has corners of its own.</summary>
    private static Mesh Ramp(float length)
    {
        // The ramp rises from height 0 at z = 0 to height 1 at z = length, and is 2 wide.
        Point[] corners = [new(0, 0, 0), new(2, 0, 0), new(0, 0, length), new(2, 0, length), new(0, 1, length), new(2, 1, length)];
        int[][] faces = [[0, 1, 3, 2], [0, 4, 5, 1], [2, 3, 5, 4], [0, 2, 4], [1, 5, 3]];
        var vertices = new List<Point>();
        var top = new List<int>();
        var others = new List<int>();
        foreach (var face in faces)
        {
            // Corners are added again for each face, which makes 4 + 4 + 4 + 3 + 3 = 18 vertices.
            // The slope is the second face, so it owns the vertices 4 to 7.
            var first = vertices.Count;
            vertices.AddRange(face.Select(corner => corners[corner]));
            var triangles = face == faces[1] ? top : others;
            // A fan around the first corner: four corners give the triangles 0, 1, 2 and 0, 2, 3.
            for (var i = 1; i + 1 < face.Length; i++) triangles.AddRange([first, first + i, first + i + 1]);
        }

        var mesh = new Mesh { Vertices = [.. vertices] };
        mesh.SetTriangles([.. top], 0);
        mesh.SetTriangles([.. others], 1);
        return mesh;
    }

    [Theory]
    [InlineData("cylinder", false)]
    [InlineData("ramp", false)]
    [InlineData("ramp", true)]
    public void A_body_with_cut_edges_has_no_holes(string body, bool hasNeighbour)
    {
        var mesh = body == "ramp" ? Ramp(length: 6) : MeshShapes.Cylinder;
        var positions = Array.ConvertAll(mesh.Vertices, vertex => (Vector3)vertex);

        // Moves the positions at cut edges. On the side where a neighbour touches the ramp, none are cut.
        var cutter = new EdgeCutter(mesh, positions, isMirrored: false, isSolid: position => hasNeighbour && position.X > 2);

        // Counts the triangles at each edge. The key holds positions instead of indices, because
        // faces that meet have separate vertices at the same place.
        var edges = new Dictionary<(Vector3, Vector3), int>();
        for (var i = 0; i < mesh.Triangles.Length; i += 3) Count(mesh.Triangles[i], mesh.Triangles[i + 1], mesh.Triangles[i + 2]);
        foreach (var strip in cutter.Strips)
        {
            // A strip has four corners and is counted as two triangles that share the diagonal
            // from A to C.
            Count(strip.A, strip.B, strip.C);
            Count(strip.A, strip.C, strip.D);
        }

        // At a hole, an edge has only one triangle.
        Assert.NotEmpty(cutter.Strips);
        Assert.All(edges, edge => Assert.True(edge.Value % 2 == 0, $"{edge.Key} belongs to {edge.Value} triangles."));
        var isCornerInPlace = positions.Any(position => position is { X: 2, Z: 0 });
        if (hasNeighbour) Assert.True(isCornerInPlace);

        void Count(int a, int b, int c)
        {
            Span<int> corners = [a, b, c];
            for (var i = 0; i < 3; i++)
            {
                var from = Rounded(positions[corners[i]]);
                var to = Rounded(positions[corners[(i + 1) % 3]]);
                // A side whose ends have moved together is no edge any more, and would spoil the
                // count.
                if (from == to) continue;
                // Neighbouring triangles run along their common edge in opposite directions, so
                // its ends are put in a fixed order.
                var edge = (from.X, from.Y, from.Z).CompareTo((to.X, to.Y, to.Z)) < 0 ? (from, to) : (to, from);
                edges[edge] = edges.GetValueOrDefault(edge) + 1;
            }
        }
    }

    /// <summary>Another sheet continues this one at its end, like the next piece of a gutter.</summary>
    [Fact]
    public void A_thin_sheet_keeps_its_shape_where_another_one_continues_it()
    {
        const float length = 6, thickness = 0.06f;
        var mesh = Ramp(length);
        // Flattens the ramp to a height of 0.06. The mesh keeps its old vertices; just the
        // positions are thin.
        var positions = Array.ConvertAll(mesh.Vertices, vertex => (Vector3)vertex * new Vector3(1, thickness, 1));

        _ = new EdgeCutter(mesh, positions, isMirrored: false, isSolid: IsInOtherSheet);

        Assert.Contains(positions, position => position is { Y: thickness, Z: length });

        // The other sheet starts at z = 6, where this one ends, and has the same width and
        // thickness as that end.
        static bool IsInOtherSheet(Vector3 position) => position is { X: > 0 and < 2, Y: > 0 and < thickness, Z: > length };
    }

    [Fact]
    public void A_bevel_narrows_to_nothing_where_another_object_touches_one_end_of_the_edge()
    {
        var mesh = Ramp(length: 6);
        var positions = Array.ConvertAll(mesh.Vertices, vertex => (Vector3)vertex);

        // The tall end at z = 6 lies in solid space, while the low end at z = 0 is free. The bevel
        // must shrink from one to the other.
        _ = new EdgeCutter(mesh, positions, isMirrored: false, isSolid: position => position.Z > 5);

        // The corners of the sloping top.
        Assert.Contains(new Vector3(2, 1, 6), positions);
        // The slope's own vertices are 4 to 7. Its free corner at the low end must have moved.
        Assert.DoesNotContain(new Vector3(2, 0, 0), positions[4..8]);
    }

    [Fact]
    public void The_texture_stays_in_place_where_corners_move()
    {
        var mesh = Ramp(length: 6);
        mesh.Uv = Array.ConvertAll(mesh.Vertices, TextureAt);
        var oldPositions = Array.ConvertAll(mesh.Vertices, vertex => (Vector3)vertex);
        var positions = oldPositions.ToArray();
        _ = new EdgeCutter(mesh, positions, isMirrored: false, isSolid: _ => false);
        // Without this, the test would also pass if no corner had moved.
        Assert.NotEqual(oldPositions, positions);

        var uv = TexturePinning.Adjust(mesh, oldPositions, positions);
        Assert.All(uv.Zip(positions), vertex => Assert.True(Uv.Distance(vertex.First, TextureAt(vertex.Second)) < 0.001f));

        // The texture follows the position linearly, so the right value is known for a moved
        // corner too: one that moves from x = 2 to x = 1.9 at y = 0 must go from u = 2 to 1.9.
        static Uv TextureAt(Point position) => new(position.x + position.y, position.z);
    }

    /// <summary>
    /// Rounding to thousandths lets corners match despite small errors of calculation. Adding 0
    /// turns a negative zero into a positive one.
    /// </summary>
    private static Vector3 Rounded(Vector3 position) =>
        new(MathF.Round(position.X, 3) + 0f, MathF.Round(position.Y, 3) + 0f, MathF.Round(position.Z, 3) + 0f);
}
