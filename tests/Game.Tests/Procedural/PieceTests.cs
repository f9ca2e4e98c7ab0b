using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Procedural;
using Xunit;

namespace Rollendra.Game.Tests.Procedural;

public sealed class PieceTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    private static T Piece<T>(Action<T>? change = null) where T : ProceduralBase, new()
    {
        var made = new SceneObject(typeof(T).Name);
        made.AddComponent<MeshFilter>();
        made.AddComponent<MeshCollider>();
        var piece = made.AddComponent<T>();
        change?.Invoke(piece);
        piece.Build();
        return piece;
    }

    private static Mesh MeshOf<T>(Action<T>? change = null) where T : ProceduralBase, new() =>
        Piece(change).GetComponent<MeshFilter>()!.SharedMesh!;

    private static readonly BezierCurve bend =
        new([new(Vector3.Zero, default, new Vector3(0, 0, 4.4f)), new(new Vector3(-8, 0, 8), new Vector3(4.4f, 0, 0))]);

    public static TheoryData<string, Mesh> ClosedPieces()
    {
        string[] sides = ["Top", "Bottom", "Front", "Back", "Left", "Right"];
        Options all() => new(sides, sides, true, true);
        return new()
        {
            { "block", MeshOf<ProceduralBlock>() },
            { "sloping block", MeshOf<ProceduralBlock>(block => (block.Slope, block.Skew, block.AbsoluteHeight) = (0.5f, 0.5f, true)) },
            { "fine block", MeshOf<ProceduralBlock>(block => (block.Subdivide, block.Transform.LocalScale) = (2, new Vector3(3, 1, 2))) },
            { "bend", MeshOf<ProceduralBoxCurve>(curve => (curve.Curve, curve.RenderSides) = (bend, all())) },
            { "rolled bend", MeshOf<ProceduralBoxCurve>(curve => (curve.Curve, curve.Rotate, curve.RenderSides) = (bend, 20, all())) },
            { "slope", MeshOf<ProceduralBoxCurve>(curve =>
                (curve.Curve, curve.RenderSides) = (new BezierCurve([new(default), new(new Vector3(0, -3, 9))]), all())) },
            { "gutter", MeshOf<ProceduralEasySlide>(slide => slide.RenderSides = all()) },
            { "cone", MeshOf<ProcedularConeBlock>() },
            { "pyramid", MeshOf<ProcedularConeBlock>(cone => (cone.segments, cone.angleOffset) = (4, 45)) },
            { "smooth cone", MeshOf<ProcedularConeBlock>(cone => cone.smooth = true) },
            { "disc", MeshOf<ProceduralCircularBlock>() },
            { "slice", MeshOf<ProceduralCircularBlock>(disc => (disc.angle, disc.slope) = (270, new Vector2(0.5f, 0))) },
        };
    }

    [Theory]
    [MemberData(nameof(ClosedPieces))]
    public void Solid_pieces_are_closed_and_face_outwards(string name, Mesh mesh)
    {
        var edges = new Dictionary<(Vector3, Vector3), int>();
        var volume = 0f;
        var corners = mesh.Triangles.Select(i => Rounded(mesh.Vertices[i])).ToArray();
        for (var i = 0; i < corners.Length; i += 3)
        {
            var (a, b, c) = (corners[i], corners[i + 1], corners[i + 2]);
            volume += Vector3.Dot(a, Vector3.Cross(b, c)) / 6;
            foreach (var (from, to) in new[] { (a, b), (b, c), (c, a) })
            {
                if (from.Equals(to)) continue;
                edges[(from, to)] = edges.GetValueOrDefault((from, to)) + 1;
                edges[(to, from)] = edges.GetValueOrDefault((to, from)) - 1;
            }
        }

        Assert.True(volume > 0.01f, $"{name} is turned inside out: {volume}");
        Assert.All(edges, edge => Assert.Equal(0, edge.Value));
    }

    private static Vector3 Rounded(Vector3 v) => new(MathF.Round(v.x, 3) + 0f, MathF.Round(v.y, 3) + 0f, MathF.Round(v.z, 3) + 0f);
}
