using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Puts everything that stands still into one mesh, sorted so that near things are drawn first and hide the others.</summary>
internal sealed class StageWriter
{
    /// <summary>The direction in which the camera looks at a level most of the time.</summary>
    public static readonly Vector3 TypicalViewDirection = Vector3.Normalize(new Vector3(-9, -14, 9));
    private const float ChunkSize = 8;

    /// <summary>How much brighter than the darkest block the brightest is, if both have the same colour.</summary>
    private const float BrightnessRange = 0.03f;

    /// <summary>In triangles. When it is used up, all further meshes keep sharp edges.</summary>
    private readonly Allowance edgeCutting = new(1_000_000);
    private readonly StageGeometry geometry;
    private readonly List<SurfaceVertex> vertices;
    private readonly SolidField field;
    private readonly BlockWriter blocks;
    private readonly CasterWriter casters;
    private readonly Dictionary<(MaterialLook? Look, int Layer, int X, int Y, int Z), Bucket> buckets = [];

    /// <summary>Which vertex of the stage each vertex of the current mesh part has become.</summary>
    private readonly Dictionary<int, int> copied = [];
    private StagePart part = null!;
    private (int X, int Y, int Z) chunk;
    private float partBrightness;

    private sealed class Bucket
    {
        public readonly List<int> Indices = [];
        public readonly List<(StagePart Part, int Start)> Runs = [];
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
        ReserveMemory(geometry);
        var writer = new StageWriter(geometry, field);
        foreach (var part in parts.OrderBy(part => Vector3.Dot(part.Bounds.center, TypicalViewDirection)))
            if (!unwanted.IsCancellationRequested) writer.Add(part);
        writer.JoinBuckets();
        geometry.IsRough = field.Work.IsUsedUp || writer.edgeCutting.IsUsedUp;
        return geometry;
    }

    /// <summary>Lists that grow by doubling would leave as much garbage as a large stage takes.</summary>
    private static void ReserveMemory(StageGeometry geometry)
    {
        // Estimates: cut edges and divided boxes need more vertices than the meshes have.
        const int verticesOfBox = 64;
        var parts = geometry.Parts;
        geometry.Vertices.Capacity = parts.Sum(part => part.Box != null ? verticesOfBox : part.Mesh.Vertices.Length * 5 / 4);
        geometry.CasterVertices.Capacity = parts.Sum(part => part.Casts ? part.Mesh.Vertices.Length : 0);
        geometry.CasterIndices.Capacity = parts.Sum(part => part.Casts ? part.Mesh.TriangleCount * 3 : 0);
    }

    /// <summary>Adds one part: what is drawn of it, and what throws its shadow.</summary>
    private void Add(StagePart added)
    {
        part = added;
        var center = part.Bounds.center;
        chunk = ((int)MathF.Floor(center.x / ChunkSize), (int)MathF.Floor(center.y / ChunkSize), (int)MathF.Floor(center.z / ChunkSize));
        partBrightness = BrightnessAt(center);
        var box = part.Box != null ? AlignedBox.Read(part.Box, part.ToWorld) : null;
        box?.SetLooks(part.Looks);
        if (part.IsShown)
        {
            if (box != null) blocks.Write(box);
            else AddMesh();
        }

        if (part.Casts) casters.Write(part, box);
    }

    /// <summary>Each block is a little brighter or darker than the next, the same each time.</summary>
    private static float BrightnessAt(Maths.Vector3 center)
    {
        // The large primes of a common hash for three coordinates.
        var hash = unchecked((int)(center.x * 50) * 73856093 ^ (int)(center.y * 50) * 19349663 ^ (int)(center.z * 50) * 83492791);
        var fraction = (hash >> 8 & 255) / 255f;
        return 1 + fraction * BrightnessRange - BrightnessRange / 2;
    }

    /// <summary>Adds a part that isn't a box: its triangles, and the strips along its edges.</summary>
    private void AddMesh()
    {
        var normals = MeshNormals.Of(part.Mesh);
        var pose = new PoseForNormals(part.ToWorld);
        var positions = Array.ConvertAll(part.Mesh.Vertices, vertex => Vector3.Transform(vertex, part.ToWorld));
        var strips = CutEdges(positions, pose.IsMirrored);
        for (var i = 0; i < part.Mesh.SubMeshCount && i < part.Looks.Length; i++)
        {
            copied.Clear();
            var look = part.Looks[i];
            var triangles = part.Mesh.GetTriangles(i);
            var tiling = look.IsPlain ? new TileFit(part.Mesh, triangles, pose.Stretch) : TileFit.None;
            for (var first = 0; first + 2 < triangles.Length; first += 3)
            {
                var a = triangles[first];
                var b = triangles[first + 1];
                var c = triangles[first + 2];
                if (IsHidden(positions[a], positions[b], positions[c], pose.IsMirrored)) continue;
                AddTriangle(look, Copy(a), Copy(b), Copy(c), pose.IsMirrored);
            }

            foreach (var strip in strips)
            {
                if (strip.Part != i) continue;
                var a = AddStripCorner(strip.A, strip.D, strip.A);
                var b = AddStripCorner(strip.B, strip.C, strip.B);
                var c = AddStripCorner(strip.C, strip.B, strip.B);
                var d = AddStripCorner(strip.D, strip.A, strip.A);
                AddQuad(look, a, b, c, d);
            }

            int Copy(int index)
            {
                if (copied.TryGetValue(index, out var copy)) return copy;
                vertices.Add(MakeVertex(positions[index], pose.ToWorld(normals[index]), look, 1, UvOf(index)));
                return copied[index] = vertices.Count - 1;
            }

            // Opposite is the corner on the other side of the strip. Corners on the neighbouring face take their texture coordinates from
            // this face, so that the neighbour's pattern doesn't run into the strip.
            int AddStripCorner(int index, int opposite, int uvSource)
            {
                var normal = pose.ToWorld(normals[index]);
                var oppositeNormal = pose.ToWorld(normals[opposite]);
                var isFar = Vector3.Dot(normal, TypicalViewDirection) > 0 && Vector3.Dot(oppositeNormal, TypicalViewDirection) < 0;
                if (index == uvSource && !isFar) return Copy(index);
                var drawnNormal = isFar ? Vector3.Normalize(normal + oppositeNormal) : normal;
                vertices.Add(MakeVertex(positions[index], drawnNormal, look, 1, UvOf(uvSource)));
                return vertices.Count - 1;
            }

            Vector2 UvOf(int index) => index < part.Mesh.Uv.Length ? tiling.Apply(part.Mesh.Uv[index]) : new Vector2(0.5f);
        }
    }

    /// <summary>Moves the mesh's corners back from its edges, and returns the strips that close the gaps.</summary>
    private List<EdgeCutter.Strip> CutEdges(Vector3[] positions, bool isMirrored)
    {
        var count = part.Mesh.TriangleCount;
        if (count > SolidMesh.MaxTriangles || !edgeCutting.Spend(count)) return [];
        return new EdgeCutter(part.Mesh, positions, isMirrored, position => field.IsSolid(position, part)).Strips;
    }

    /// <summary>Whether something else covers a vertical triangle. If it were drawn, single pixels of its upper edge would show.</summary>
    private bool IsHidden(Vector3 a, Vector3 b, Vector3 c, bool isMirrored)
    {
        var normal = Vector3.Normalize(Vector3.Cross(b - a, c - a)) * (isMirrored ? -1 : 1);
        var isVertical = MathF.Abs(normal.Y) < 0.1f;
        if (!isVertical) return false;
        var beforeMiddle = (a + b + c) / 3 + normal * 0.05f;

        // A wall between two others and the floor is covered at all its corners but still visible, so the middles of the sides count too.
        foreach (var position in (ReadOnlySpan<Vector3>)[a, b, c, (a + b) / 2, (b + c) / 2, (c + a) / 2])
        {
            var justInFront = Vector3.Lerp(position, beforeMiddle, 0.1f);
            if (!field.IsSolid(justInFront, part)) return false;
        }

        return true;
    }

    public SurfaceVertex MakeVertex(Vector3 position, Vector3 normal, MaterialLook? look, float brightness, Vector2 uv) => new()
    {
        Position = position,
        Normal = normal,
        Shadowed = part.Shadowed ? SurfaceVertex.GetsShadows : (sbyte)0,
        Material = (ushort)(look?.Row ?? 0),
        Tint = (byte)Math.Clamp(brightness * partBrightness * SurfaceVertex.Untinted, 0, 255),
        Uv = uv,
    };

    public void AddQuad(MaterialLook look, int a, int b, int c, int d)
    {
        AddTriangle(look, a, b, c);
        AddTriangle(look, a, c, d);
    }

    /// <summary>
    /// Adds a triangle, with its corners in the order that makes it face the way its normals point. Triangles without an area are left out.
    /// </summary>
    public void AddTriangle(MaterialLook look, int a, int b, int c)
    {
        var va = vertices[a];
        var vb = vertices[b];
        var vc = vertices[c];
        var facing = Vector3.Cross(vb.Position - va.Position, vc.Position - va.Position);
        if (facing.LengthSquared() < 1e-12f) return;
        var isTurned = Vector3.Dot(facing, va.Normal + vb.Normal + vc.Normal) < 0;
        AddTriangle(look, a, b, c, isTurned);
    }

    private void AddTriangle(MaterialLook look, int a, int b, int c, bool isTurned)
    {
        var bucket = PrepareBucket(look);
        bucket.Area += Overdraw.Area(vertices[a].Position, vertices[b].Position, vertices[c].Position);
        bucket.Indices.Add(a);
        bucket.Indices.Add(isTurned ? c : b);
        bucket.Indices.Add(isTurned ? b : c);
    }

    /// <summary>The bucket for the current part's triangles. Begins a run for the part there, unless it has one already.</summary>
    private Bucket PrepareBucket(MaterialLook look)
    {
        var key = (look.IsPlain ? null : look, part.Layer, chunk.X, chunk.Y, chunk.Z);
        if (!buckets.TryGetValue(key, out var bucket))
            buckets[key] = bucket = new Bucket { Bounds = part.Bounds, Depth = Vector3.Dot(part.Bounds.center, TypicalViewDirection) };
        var hasRun = bucket.Runs.Count > 0 && bucket.Runs[^1].Part == part;
        if (hasRun) return bucket;

        bucket.Bounds.Encapsulate(part.Bounds);
        bucket.Runs.Add((part, bucket.Indices.Count));
        return bucket;
    }

    /// <summary>
    /// Joins all buckets into one list of indices, and tells each part where its triangles are in it. Plain batches come first and one
    /// behind the other, so that neighbours can be drawn in one go.
    /// </summary>
    private void JoinBuckets()
    {
        geometry.Indices.Capacity = buckets.Values.Sum(bucket => bucket.Indices.Count);
        var sorted = buckets.OrderBy(pair => pair.Key.Look == null ? 0 : 1 + pair.Key.Look.Row).ThenBy(pair => pair.Value.Depth);
        foreach (var (key, bucket) in sorted)
        {
            var start = geometry.Indices.Count;
            geometry.Indices.AddRange(bucket.Indices);
            geometry.Batches.Add(new StageBatch(key.Look, key.Layer, bucket.Bounds, start, bucket.Indices.Count, bucket.Area));
            for (var i = 0; i < bucket.Runs.Count; i++)
            {
                // Each run ends where the next one begins.
                var (owner, from) = bucket.Runs[i];
                var to = i + 1 < bucket.Runs.Count ? bucket.Runs[i + 1].Start : bucket.Indices.Count;
                owner.Runs.Add((start + from, to - from));
                if (key.Look == null) owner.PlainRun = (start + from, to - from);
            }
        }
    }
}
