using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Puts everything that stands still into one mesh, sorted so that near things are drawn first and hide the others.</summary>
internal sealed class StageWriter
{
    /// <summary>The direction in which the camera looks at a level most of the time.</summary>
    public static readonly Vector3 UsualView = Vector3.Normalize(new Vector3(-9, -14, 9));
    private const float ChunkSize = 8;

    /// <summary>In triangles. When it is used up, all further meshes keep sharp edges.</summary>
    private readonly Allowance edgeCutting = new(1_000_000);
    private readonly StageGeometry geometry;
    private readonly List<SurfaceVertex> vertices;
    private readonly SolidField field;
    private readonly BlockWriter blocks;
    private readonly CasterWriter casters;
    private readonly Dictionary<(MaterialLook? Look, int Layer, int X, int Y, int Z), Bucket> buckets = [];
    private readonly Dictionary<int, int> copied = [];
    private StagePart part = null!;
    private (int X, int Y, int Z) chunk;
    private float tint;

    private sealed class Bucket
    {
        public readonly List<int> Indices = [];
        public readonly List<(StagePart Part, int Start, int Count)> Runs = [];
        public Bounds Bounds;
        public float Depth;
        public double Area;
    }

    private StageWriter(StageGeometry geometry, SolidField field)
    {
        this.geometry = geometry;
        vertices = geometry.Vertices;
        this.field = field;
        blocks = new BlockWriter(this, field);
        casters = new CasterWriter(geometry);
    }

    public List<SurfaceVertex> Vertices => vertices;

    public static StageGeometry Write(List<StagePart> parts, SolidField field, CancellationToken unwanted = default)
    {
        var geometry = new StageGeometry { Parts = parts };
        MakeRoom(geometry);
        var writer = new StageWriter(geometry, field);
        foreach (var part in parts.OrderBy(part => Vector3.Dot(part.Bounds.center, UsualView)))
            if (!unwanted.IsCancellationRequested) writer.Add(part);
        writer.Join();
        geometry.IsRough = field.Work.IsUsedUp || writer.edgeCutting.IsUsedUp;
        return geometry;
    }

    /// <summary>Reserves memory, because lists that grow by doubling would leave as much garbage as a large stage takes.</summary>
    private static void MakeRoom(StageGeometry geometry)
    {
        var parts = geometry.Parts;
        geometry.Vertices.Capacity = parts.Sum(part => part.Box != null ? 64 : part.Mesh.Vertices.Length * 5 / 4);
        geometry.CasterVertices.Capacity = parts.Sum(part => part.Casts ? part.Mesh.Vertices.Length : 0);
        geometry.CasterIndices.Capacity = parts.Sum(part => part.Casts ? part.Mesh.TriangleCount * 3 : 0);
    }

    private void Add(StagePart added)
    {
        part = added;
        var center = part.Bounds.center;
        chunk = ((int)MathF.Floor(center.x / ChunkSize), (int)MathF.Floor(center.y / ChunkSize), (int)MathF.Floor(center.z / ChunkSize));

        // Each block is a little brighter or darker than the next, the same each time.
        var dice = unchecked((int)(center.x * 50) * 73856093 ^ (int)(center.y * 50) * 19349663 ^ (int)(center.z * 50) * 83492791);
        tint = 1 + (dice >> 8 & 255) / 255f * 0.03f - 0.015f;
        var aligned = part.Box != null ? AlignedBox.Read(part.Box, part.ToWorld)?.With(part.Looks) : null;
        if (part.IsShown)
        {
            if (aligned != null) blocks.Write(aligned);
            else AddMesh();
        }

        if (part.Casts) casters.Write(part, aligned);
    }

    private void AddMesh()
    {
        var normals = MeshNormals.Of(part.Mesh);
        var pose = new PoseForNormals(part.ToWorld);
        var places = Array.ConvertAll(part.Mesh.Vertices, vertex => Vector3.Transform(vertex, part.ToWorld));
        var count = part.Mesh.TriangleCount;
        var strips = count > SolidMesh.MostTriangles || !edgeCutting.Spend(count) ? []
            : new EdgeCutter(part.Mesh, places, pose.IsMirrored, place => field.IsSolid(place, part)).Strips;
        for (var i = 0; i < part.Mesh.SubMeshCount && i < part.Looks.Length; i++)
        {
            copied.Clear();
            var look = part.Looks[i];
            var triangles = part.Mesh.GetTriangles(i);
            var tiling = look.IsPlain ? new TileFit(part.Mesh, triangles, pose.Stretch) : TileFit.None;
            for (var at = 0; at + 2 < triangles.Length; at += 3)
            {
                var a = triangles[at];
                var b = triangles[at + 1];
                var c = triangles[at + 2];
                if (IsHidden(places[a], places[b], places[c], pose.IsMirrored)) continue;
                Triangle(look, Copy(a), Copy(b), Copy(c), pose.IsMirrored);
            }

            foreach (var strip in strips)
                if (strip.Part == i)
                    Quad(look, Bent(strip.A, strip.D, strip.A), Bent(strip.B, strip.C, strip.B), Bent(strip.C, strip.B, strip.B),
                        Bent(strip.D, strip.A, strip.A));

            int Copy(int index)
            {
                if (copied.TryGetValue(index, out var known)) return known;
                vertices.Add(Vertex(places[index], pose.Turn(normals[index]), look, 1, UvOf(index)));
                return copied[index] = vertices.Count - 1;
            }

            // A corner of a strip. Corners on the neighbouring face take their texture coordinates from this face, so that the neighbour's
            // pattern doesn't run into the strip.
            int Bent(int index, int opposite, int pattern)
            {
                var normal = pose.Turn(normals[index]);
                var other = pose.Turn(normals[opposite]);
                var isFar = Vector3.Dot(normal, UsualView) > 0 && Vector3.Dot(other, UsualView) < 0;
                if (index == pattern && !isFar) return Copy(index);
                vertices.Add(Vertex(places[index], isFar ? Vector3.Normalize(normal + other) : normal, look, 1, UvOf(pattern)));
                return vertices.Count - 1;
            }

            Vector2 UvOf(int index) => index < part.Mesh.Uv.Length ? tiling.Apply(part.Mesh.Uv[index]) : new Vector2(0.5f);
        }
    }

    /// <summary>Whether something else covers a vertical triangle. If it were drawn, single pixels of its upper edge would show.</summary>
    private bool IsHidden(Vector3 a, Vector3 b, Vector3 c, bool isMirrored)
    {
        var normal = Vector3.Normalize(Vector3.Cross(b - a, c - a)) * (isMirrored ? -1 : 1);
        if (!(MathF.Abs(normal.Y) < 0.1f)) return false;
        var middle = (a + b + c) / 3 + normal * 0.05f;

        // A wall between two others and the floor is covered at all its corners but still visible, so the middles of the sides count too.
        foreach (var place in (ReadOnlySpan<Vector3>)[a, b, c, (a + b) / 2, (b + c) / 2, (c + a) / 2])
            if (!field.IsSolid(Vector3.Lerp(place, middle, 0.1f), part)) return false;
        return true;
    }

    public SurfaceVertex Vertex(Vector3 position, Vector3 normal, MaterialLook? look, float brightness, Vector2 uv) => new()
    {
        Position = position,
        Normal = normal,
        Shadowed = part.Shadowed ? (sbyte)127 : (sbyte)0,
        Material = (ushort)(look?.Row ?? 0),
        Tint = (byte)Math.Clamp(brightness * tint * 128, 0, 255),
        Uv = uv,
    };

    public void Quad(MaterialLook look, int a, int b, int c, int d)
    {
        Triangle(look, a, b, c);
        Triangle(look, a, c, d);
    }

    /// <summary>Turned so that it faces the way its normals point; triangles without an area are left out.</summary>
    public void Triangle(MaterialLook look, int a, int b, int c)
    {
        var va = vertices[a];
        var vb = vertices[b];
        var vc = vertices[c];
        var facing = Vector3.Cross(vb.Position - va.Position, vc.Position - va.Position);
        if (facing.LengthSquared() < 1e-12f) return;
        Triangle(look, a, b, c, Vector3.Dot(facing, va.Normal + vb.Normal + vc.Normal) < 0);
    }

    private void Triangle(MaterialLook look, int a, int b, int c, bool turned)
    {
        var bucket = BucketOf(look);
        bucket.Area += Overdraw.Area(vertices[a].Position, vertices[b].Position, vertices[c].Position);
        bucket.Indices.Add(a);
        bucket.Indices.Add(turned ? c : b);
        bucket.Indices.Add(turned ? b : c);
    }

    private Bucket BucketOf(MaterialLook look)
    {
        var key = (look.IsPlain ? null : look, part.Layer, chunk.X, chunk.Y, chunk.Z);
        if (!buckets.TryGetValue(key, out var bucket))
            buckets[key] = bucket = new Bucket { Bounds = part.Bounds, Depth = Vector3.Dot(part.Bounds.center, UsualView) };
        if (bucket.Runs.Count > 0 && bucket.Runs[^1].Part == part) return bucket;

        bucket.Bounds.Encapsulate(part.Bounds);
        bucket.Runs.Add((part, bucket.Indices.Count, 0));
        return bucket;
    }

    /// <summary>Plain batches come first and one behind the other, so that neighbours can be drawn in one go.</summary>
    private void Join()
    {
        geometry.Indices.Capacity = buckets.Values.Sum(bucket => bucket.Indices.Count);
        foreach (var (key, bucket) in buckets.OrderBy(pair => pair.Key.Look == null ? 0 : 1 + pair.Key.Look.Row)
            .ThenBy(pair => pair.Value.Depth))
        {
            var start = geometry.Indices.Count;
            geometry.Indices.AddRange(bucket.Indices);
            geometry.Batches.Add(new StageBatch(key.Look, key.Layer, bucket.Bounds, start, bucket.Indices.Count, bucket.Area));
            for (var i = 0; i < bucket.Runs.Count; i++)
            {
                var (owner, from, _) = bucket.Runs[i];
                var to = i + 1 < bucket.Runs.Count ? bucket.Runs[i + 1].Start : bucket.Indices.Count;
                owner.Runs.Add((start + from, to - from));
                if (key.Look == null) owner.PlainRun = (start + from, to - from);
            }
        }
    }
}
