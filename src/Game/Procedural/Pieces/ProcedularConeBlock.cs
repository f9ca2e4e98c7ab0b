using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>A cone with its tip at the top, or a pyramid where it has few sides.</summary>
public sealed class ProcedularConeBlock : ProceduralBase
{
    /// <summary>Width, height and length.</summary>
    public Vector3 size = new(2, 1, 2);

    /// <summary>Rotates the base, in degrees.</summary>
    public float angleOffset;

    /// <summary>A factor for the width and length of the base.</summary>
    public float lenMod = 1;

    public int segments = 36;

    /// <summary>Shades the sides as one round surface.</summary>
    public bool smooth;

    public Options RenderSides = Choices.Create(["Top", "Bottom"], "Top", "Bottom");

    protected override IEnumerable<object> GetMeshParams() => ["cone", size, angleOffset, lenMod, segments, smooth, RenderSides];

    /// <summary>A ring of points at the bottom, joined to one point in the middle of the top, and a lid below.</summary>
    protected override Mesh generateMesh()
    {
        var tip = new Vector3(size.x / 2, 0, size.z / 2);
        var baseRing = new Vector3[Steps.LimitAlong(segments)];
        for (var i = 0; i < baseRing.Length; i++)
        {
            var (sin, cos) = MathF.SinCos(2 * MathF.PI / baseRing.Length * i + angleOffset * MathF.PI / 180);
            baseRing[i] = tip + new Vector3(lenMod * cos * size.x / 2, -size.y, lenMod * sin * size.z / 2);
        }

        // "Top" stands for the whole wall up to the tip.
        var parts = new List<Mesh>();
        if (RenderSides.HasOption("Top")) parts.Add(GetMesh(smooth, baseRing, tip));
        if (RenderSides.HasOption("Bottom")) parts.Add(GetMesh(smooth: true, [.. baseRing.Reverse()], tip + Vector3.Down * size.y));
        return MeshParts.Merge(parts);
    }

    /// <summary>Builds a fan of triangles from a centre point to a ring of points.</summary>
    private static Mesh GetMesh(bool smooth, Vector3[] verts, Vector3 centerpoint)
    {
        var vertices = new List<Vector3>();
        var triangles = new List<int>();
        if (smooth)
        {
            // The triangles share their vertices. The last triangle ends at a copy of the ring's first point.
            vertices.AddRange([centerpoint, .. verts, verts[0]]);
            for (var i = 0; i < verts.Length; i++) triangles.AddRange(0, i + 2, i + 1);
        }
        else
        {
            for (var i = 0; i < verts.Length; i++)
            {
                triangles.AddRange(3 * i, 3 * i + 1, 3 * i + 2);
                vertices.AddRange(centerpoint, verts[(i + 1) % verts.Length], verts[i]);
            }
        }

        var fan = new Mesh { Vertices = [.. vertices], Triangles = [.. triangles] };
        fan.RecalculateNormals();
        if (!smooth) return fan;

        // The ring's first point and its copy belong to one triangle each. With normals of their own, they'd show as a crease.
        var normals = fan.Normals;
        normals[1] = normals[^1] = (normals[1] + normals[^1]).Normalized;
        fan.Normals = normals;
        return fan;
    }

    protected override void setMesh(Mesh mesh) => ShowAndCollide(mesh);
}
