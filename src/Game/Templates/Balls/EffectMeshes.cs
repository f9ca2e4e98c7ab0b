using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>Meshes for the status effects of marbles.</summary>
internal static class EffectMeshes
{
    private const int Beads = 4;

    /// <summary>A thin ring of radius 1 in the x-z plane with beads on it.</summary>
    public static Mesh BeadRing { get; } = MakeBeadRing();

    /// <summary>Slime splashes that lie on the surface of a ball of diameter 1.</summary>
    public static Mesh Stain { get; } = MakeStain();

    private static Mesh MakeBeadRing()
    {
        const int beadSteps = 8, wireSteps = 6;
        const float beadRadius = 0.13f, wireRadius = 0.022f;

        var beadProfile = Enumerable.Range(0, beadSteps + 1).Select(i => PointOnCircle(MathF.PI * i / beadSteps, beadRadius));

        // The wire's cross section: a circle around (1, 0). It begins and ends at the point closest to the centre of the ring.
        var wireProfile = Enumerable.Range(0, wireSteps + 1)
            .Select(i => new Vector2(1, 0) - PointOnCircle(MathF.Tau * i / wireSteps + MathF.PI / 2, wireRadius));
        var bead = MeshShapes.Lathe("Bead", [.. beadProfile], 12);
        var wire = MeshShapes.Lathe("Wire", [.. wireProfile], 48);
        var mesh = new MeshJoiner().Add(wire, Vector3.Zero, Quaternion.Identity);
        for (var i = 0; i < Beads; i++)
            mesh.Add(bead, Quaternion.AngleAxis(360f * i / Beads, Vector3.Up) * Vector3.Right, Quaternion.Identity);
        return mesh.Join("Bead Ring");
    }

    /// <summary>Returns a point on a circle around the origin. Angle 0 is the bottom, and a quarter turn is the point at +x.</summary>
    private static Vector2 PointOnCircle(float angle, float radius) => new(MathF.Sin(angle) * radius, -MathF.Cos(angle) * radius);

    private static Mesh MakeStain()
    {
        // Each splash covers the top of the ball. Rotating it about the ball's centre moves it to the side.
        var mesh = new MeshJoiner();
        mesh.Add(MakeSplash(size: 0.85f, dropLength: 0.24f, drops: 7), Vector3.Zero, Quaternion.Identity);
        mesh.Add(MakeSplash(size: 0.24f, dropLength: 0.04f, drops: 3), Vector3.Zero, Quaternion.Euler(80, 30, 0));
        mesh.Add(MakeSplash(size: 0.13f, dropLength: 0.02f, drops: 3), Vector3.Zero, Quaternion.Euler(88, 160, 0));
        mesh.Add(MakeSplash(size: 0.16f, dropLength: 0.03f, drops: 3), Vector3.Zero, Quaternion.Euler(78, 250, 0));
        return mesh.Join("Stain");
    }

    /// <summary>Makes a splash that covers the top of the ball and has drops along its edge.</summary>
    /// <param name="size">Angle from the top of the ball to the edge, in radians. <paramref name="dropLength"/> is added to it.</param>
    private static Mesh MakeSplash(float size, float dropLength, int drops)
    {
        const int around = 48, rings = 6;
        const float ballRadius = 0.5f;
        var vertices = new List<Vector3> { new(0, ballRadius, 0) };
        var triangles = new List<int>();
        for (var ring = 1; ring <= rings; ring++)
            for (var i = 0; i < around; i++)
            {
                // The first wave makes the drops, and the second one makes them uneven.
                var angle = MathF.Tau * i / around;
                var edge = size + dropLength * MathF.Sin(drops * angle) + dropLength * 0.4f * MathF.Sin(2 * angle + 1);
                var fromTop = edge * ring / rings;
                var direction = new Vector3(
                    MathF.Sin(fromTop) * MathF.Cos(angle), MathF.Cos(fromTop), MathF.Sin(fromTop) * MathF.Sin(angle));
                vertices.Add(direction * ballRadius);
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
