using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>The meshes for the effects that marbles can suffer.</summary>
internal static class EffectMeshes
{
    private const int Beads = 4;

    /// <summary>A thin ring of radius 1 in the x-z plane with beads on it.</summary>
    public static Mesh BeadRing { get; } = MakeBeadRing();

    /// <summary>Splashes on a ball of diameter 1.</summary>
    public static Mesh Stain { get; } = MakeStain();

    private static Mesh MakeBeadRing()
    {
        var bead = MeshShapes.Lathe("Bead", [.. Enumerable.Range(0, 9).Select(i => Turned(MathF.PI * i / 8, 0.13f))], 12);
        var wire = MeshShapes.Lathe("Wire",
            [.. Enumerable.Range(0, 7).Select(i => new Vector2(1, 0) - Turned(MathF.Tau * i / 6 + MathF.PI / 2, 0.022f))], 48);
        var mesh = new MeshJoiner().Add(wire, Vector3.Zero, Quaternion.Identity);
        for (var i = 0; i < Beads; i++)
            mesh.Add(bead, Quaternion.AngleAxis(360f * i / Beads, Vector3.Up) * Vector3.Right, Quaternion.Identity);
        return mesh.Join("Bead Ring");
    }

    /// <summary>A point on a circle. The angle begins at the bottom and goes up the outer side.</summary>
    private static Vector2 Turned(float angle, float radius) => new(MathF.Sin(angle) * radius, -MathF.Cos(angle) * radius);

    private static Mesh MakeStain()
    {
        var mesh = new MeshJoiner();
        mesh.Add(Splash(0.85f, 0.24f, 7), Vector3.Zero, Quaternion.Identity);
        mesh.Add(Splash(0.24f, 0.04f, 3), Vector3.Zero, Quaternion.Euler(80, 30, 0));
        mesh.Add(Splash(0.13f, 0.02f, 3), Vector3.Zero, Quaternion.Euler(88, 160, 0));
        mesh.Add(Splash(0.16f, 0.03f, 3), Vector3.Zero, Quaternion.Euler(78, 250, 0));
        return mesh.Join("Stain");
    }

    /// <summary>A patch around the top of a ball, with an edge that runs out into drops.</summary>
    private static Mesh Splash(float reach, float waves, int drops)
    {
        const int around = 48, rings = 6;
        var vertices = new List<Vector3> { new(0, 0.5f, 0) };
        var triangles = new List<int>();
        for (var ring = 1; ring <= rings; ring++)
            for (var i = 0; i < around; i++)
            {
                var turn = MathF.Tau * i / around;
                var far = (reach + waves * MathF.Sin(drops * turn) + waves * 0.4f * MathF.Sin(2 * turn + 1)) * ring / rings;
                vertices.Add(new Vector3(MathF.Sin(far) * MathF.Cos(turn), MathF.Cos(far), MathF.Sin(far) * MathF.Sin(turn)) * 0.5f);
            }

        for (var i = 0; i < around; i++)
        {
            var next = (i + 1) % around;
            triangles.AddRange([0, 1 + next, 1 + i]);
            for (var ring = 1; ring < rings; ring++)
            {
                var (inner, outer) = (1 + (ring - 1) * around, 1 + ring * around);
                triangles.AddRange([inner + i, inner + next, outer + next, inner + i, outer + next, outer + i]);
            }
        }

        return new Mesh("Splash")
        {
            Vertices = [.. vertices],
            Normals = [.. vertices.Select(vertex => vertex.Normalized)],
            Triangles = [.. triangles],
        };
    }
}
