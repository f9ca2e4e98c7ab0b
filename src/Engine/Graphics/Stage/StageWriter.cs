using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Merges the stage (the still geometry of a level) into one mesh. It is sorted from front to back to reduce overdraw.</summary>
internal sealed class StageWriter
{
    /// <summary>The direction in which the camera looks at a level most of the time.</summary>
    public static readonly Vector3 TypicalViewDirection = Vector3.Normalize(new Vector3(-9, -14, 9));

    /// <summary>Parts whose centers lie in the same cube of this size share their batches.</summary>
    private const float ChunkSize = 8;

    /// <summary>The difference in brightness between the darkest and the brightest block of the same colour.</summary>
    private const float BrightnessRange = 0.03f;

    /// <summary>The distance between the points at which <see cref="IsHidden"/> tests large triangles.</summary>
    private const float HiddenTestDistance = 0.3f;
    private const int MaxHiddenTestSteps = 20;

    /// <summary>In triangles. When it is used up, the remaining meshes keep their sharp edges.</summary>
    private readonly Allowance bevelBudget = new(1_000_000);
    private readonly StageGeometry geometry;
    private readonly List<SurfaceVertex> vertices;
    private readonly SolidField field;
    private readonly BlockWriter blocks;
    private readonly CasterWriter casters;
    private readonly Dictionary<(MaterialLook? Look, int Layer, int X, int Y, int Z), Bucket> buckets = [];

    /// <summary>Maps the vertices of the current submesh to their copies on the stage.</summary>
    private readonly Dictionary<int, int> copiedVertices = [];
    private StagePart part = null!;
    private (int X, int Y, int Z) chunk;
    private float partBrightness;

    /// <summary>Collects the triangles of one <see cref="StageBatch"/>. A run is the range of indices that belongs to one part.</summary>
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

    public static StageGeometry Write(List<StagePart> parts, SolidField field, CancellationToken cancellation = default)
    {
        var geometry = new StageGeometry { Parts = parts };
        ReserveMemory(geometry);
        var writer = new StageWriter(geometry, field);

        // From front to back, so that the triangles within each batch are sorted too.
        var sorted = parts.OrderBy(DepthOf).Select(part => (Part: part, Box: ReadBox(part))).ToList();
        FloorTiles.Fit(sorted.Select(item => item.Box).OfType<AlignedBox>());
        foreach (var (part, box) in sorted)
        {
            if (cancellation.IsCancellationRequested) break;
            writer.Add(part, box);
        }

        writer.JoinBuckets();
        geometry.HasRoughEdges = field.Budget.IsUsedUp || writer.bevelBudget.IsUsedUp;
        return geometry;
    }

    /// <summary>Returns the depth for a camera that looks in the <see cref="TypicalViewDirection"/>.</summary>
    private static float DepthOf(StagePart part) => Vector3.Dot(part.Bounds.center, TypicalViewDirection);

    /// <summary>Sets the capacity of large lists. If they grew by doubling, they'd leave as much garbage as the stage has data.</summary>
    private static void ReserveMemory(StageGeometry geometry)
    {
        // Estimates, because bevels and split boxes need more vertices than the meshes have.
        const int verticesPerBox = 64;
        var parts = geometry.Parts;
        geometry.Vertices.Capacity = parts.Sum(part => part.Box != null ? verticesPerBox : part.Mesh.Vertices.Length * 5 / 4);
        geometry.CasterVertices.Capacity = parts.Sum(part => part.CastsShadows ? part.Mesh.Vertices.Length : 0);
        geometry.CasterIndices.Capacity = parts.Sum(part => part.CastsShadows ? part.Mesh.TriangleCount * 3 : 0);
    }

    /// <summary>Returns null if the part isn't an axis-aligned box.</summary>
    private static AlignedBox? ReadBox(StagePart part)
    {
        var box = part.Box != null ? AlignedBox.Read(part.Box, part.ToWorld) : null;
        box?.SetLooks(part.Looks);
        return box;
    }

    /// <summary>Adds the visible geometry of a part, and the simplified geometry that casts its shadow.</summary>
    private void Add(StagePart addedPart, AlignedBox? box)
    {
        part = addedPart;
        var center = part.Bounds.center;
        chunk = ((int)MathF.Floor(center.x / ChunkSize), (int)MathF.Floor(center.y / ChunkSize), (int)MathF.Floor(center.z / ChunkSize));
        partBrightness = BrightnessAt(center);
        if (part.IsShown)
        {
            var firstVertex = vertices.Count;
            if (box != null) blocks.Write(box, part);
            else AddMesh();
            if (part.MiteredEnds.Length > 0) MiterVertices(firstVertex);
        }

        if (part.CastsShadows) casters.Write(part, box);
    }

    /// <summary>Moves the vertices at the mitred ends of the current part.</summary>
    /// <param name="first">The index of the part's first vertex.</param>
    private void MiterVertices(int first)
    {
        for (var i = first; i < vertices.Count; i++) vertices[i] = vertices[i] with { Position = part.Miter(vertices[i].Position) };
    }

    /// <summary>Returns a pseudorandom brightness near 1, so that neighbouring blocks of the same colour can be told apart.</summary>
    private static float BrightnessAt(Maths.Vector3 center)
    {
        // A common spatial hash with three large primes. It gives a block the same brightness each time.
        var hash = unchecked((int)(center.x * 50) * 73856093 ^ (int)(center.y * 50) * 19349663 ^ (int)(center.z * 50) * 83492791);
        var fraction = (hash >> 8 & 255) / 255f;
        return 1 + fraction * BrightnessRange - BrightnessRange / 2;
    }

    /// <summary>Adds a part that isn't a box.</summary>
    private void AddMesh()
    {
        var normals = MeshNormals.Of(part.Mesh);
        var pose = new PoseForNormals(part.ToWorld);
        var positions = Array.ConvertAll(part.Mesh.Vertices, vertex => Vector3.Transform(vertex, part.ToWorld));
        var oldPositions = positions.ToArray();
        var bevels = BevelEdges(positions, pose.IsMirrored);
        var uv = TexturePinning.Adjust(part.Mesh, oldPositions, positions);
        for (var subMesh = 0; subMesh < part.Mesh.SubMeshCount && subMesh < part.Looks.Length; subMesh++)
            AddSubMesh(subMesh, oldPositions, positions, normals, uv, pose, bevels);
    }

    /// <summary>Adds the triangles of a submesh, and the bevels that have its material.</summary>
    /// <param name="unbevelledPositions">In world space, as <paramref name="worldPositions"/>.</param>
    private void AddSubMesh(
        int subMesh,
        Vector3[] unbevelledPositions,
        Vector3[] worldPositions,
        Maths.Vector3[] localNormals,
        Maths.Vector2[] uv,
        PoseForNormals pose,
        List<EdgeCutter.Strip> bevels)
    {
        copiedVertices.Clear();
        var look = part.Looks[subMesh];
        var triangles = part.Mesh.GetTriangles(subMesh);
        var tiling = look.IsPlain ? new TileFit(part.Mesh, subMesh, pose.Scale) : TileFit.None;
        for (var first = 0; first + 2 < triangles.Length; first += 3)
        {
            var a = triangles[first];
            var b = triangles[first + 1];
            var c = triangles[first + 2];
            if (IsHidden(worldPositions[a], worldPositions[b], worldPositions[c], pose.IsMirrored)) continue;

            // A bevel can turn a very narrow triangle over, which then shows from behind.
            if (Vector3.Dot(NormalIn(unbevelledPositions), NormalIn(worldPositions)) < 0) continue;
            AddTriangle(look, CopyVertex(a), CopyVertex(b), CopyVertex(c), pose.IsMirrored);

            Vector3 NormalIn(Vector3[] positions) => Vector3.Cross(positions[b] - positions[a], positions[c] - positions[a]);
        }

        // A and B lie on this submesh's face, C opposite B and D opposite A on the other face. All four get the texture coordinates of this
        // face, so that the texture of the other one doesn't run into the bevel. At corners, C and D are the same, and only A is certain to
        // lie on this face.
        foreach (var bevel in bevels)
        {
            if (bevel.SubMesh != subMesh) continue;
            var a = AddBevelVertex(bevel.A, opposite: bevel.D, uvSource: bevel.A);
            var uvSourceOfEnd = bevel.C == bevel.D ? bevel.A : bevel.B;
            var b = AddBevelVertex(bevel.B, opposite: bevel.C, uvSource: uvSourceOfEnd);
            var c = AddBevelVertex(bevel.C, opposite: bevel.B, uvSource: uvSourceOfEnd);
            var d = AddBevelVertex(bevel.D, opposite: bevel.A, uvSource: bevel.A);
            AddQuad(look, a, b, c, d);
        }

        int CopyVertex(int index)
        {
            if (copiedVertices.TryGetValue(index, out var copy)) return copy;
            vertices.Add(MakeVertex(worldPositions[index], pose.ToWorld(localNormals[index]), look, 1, UvOf(index)));
            return copiedVertices[index] = vertices.Count - 1;
        }

        int AddBevelVertex(int index, int opposite, int uvSource)
        {
            // If only this face usually looks away from the camera, the mean normal of both faces avoids dark pixels along the edge.
            var normal = pose.ToWorld(localNormals[index]);
            var oppositeNormal = pose.ToWorld(localNormals[opposite]);
            var onlyThisFacesAway = Vector3.Dot(normal, TypicalViewDirection) > 0 && Vector3.Dot(oppositeNormal, TypicalViewDirection) < 0;
            if (index == uvSource && !onlyThisFacesAway) return CopyVertex(index);
            var drawnNormal = onlyThisFacesAway ? Vector3.Normalize(normal + oppositeNormal) : normal;
            vertices.Add(MakeVertex(worldPositions[index], drawnNormal, look, 1, UvOf(uvSource)));
            return vertices.Count - 1;
        }

        Vector2 UvOf(int index) => index < uv.Length ? tiling.Apply(uv[index]) : new Vector2(0.5f);
    }

    /// <summary>Moves the mesh's vertices away from its edges, and returns the strips that close the gaps.</summary>
    private List<EdgeCutter.Strip> BevelEdges(Vector3[] positions, bool isMirrored)
    {
        var count = part.Mesh.TriangleCount;
        if (part.HasSharpEdges || count > SolidMesh.MaxTriangles || !bevelBudget.Spend(count)) return [];
        return new EdgeCutter(part.Mesh, positions, isMirrored, IsSolid).Strips;

        bool IsSolid(Vector3 position) => part.IsContinuedAt(position) || field.IsSolid(position, part);
    }

    /// <summary>Whether another object covers a vertical triangle. If it were drawn, single pixels of its upper edge would show.</summary>
    private bool IsHidden(Vector3 a, Vector3 b, Vector3 c, bool isMirrored)
    {
        var normal = Vector3.Normalize(Vector3.Cross(b - a, c - a)) * (isMirrored ? -1 : 1);
        var isVertical = MathF.Abs(normal.Y) < 0.1f;
        if (!isVertical) return false;

        // Tests points all over the triangle. Two blocks may cover its corners and sides, with a visible gap in between.
        var longestSide = MathF.Max(Vector3.Distance(a, b), MathF.Max(Vector3.Distance(b, c), Vector3.Distance(c, a)));
        var steps = Math.Clamp((int)(longestSide / HiddenTestDistance), 2, MaxHiddenTestSteps);
        var inFrontOfCenter = (a + b + c) / 3 + normal * 0.05f;
        for (var towardsB = 0; towardsB <= steps; towardsB++)
            for (var towardsC = 0; towardsB + towardsC <= steps; towardsC++)
            {
                var position = a + ((b - a) * towardsB + (c - a) * towardsC) / steps;

                // Moves the point slightly in front of the triangle, and away from its border.
                var testedPoint = Vector3.Lerp(position, inFrontOfCenter, 0.1f);
                if (!field.IsSolid(testedPoint, part, onlyLasting: true)) return false;
            }

        return true;
    }

    public SurfaceVertex MakeVertex(Vector3 position, Vector3 normal, MaterialLook? look, float brightness, Vector2 uv) => new()
    {
        Position = position,
        Normal = normal,
        Shadowed = part.ReceivesShadows ? SurfaceVertex.GetsShadows : (sbyte)0,
        Material = (ushort)(look?.Index ?? 0),
        Tint = (byte)Math.Clamp(brightness * partBrightness * SurfaceVertex.Untinted, 0, 255),
        Inset = SurfaceVertex.PackSetback(part.Setback),
        Uv = uv,
    };

    public void AddQuad(MaterialLook look, int a, int b, int c, int d)
    {
        AddTriangle(look, a, b, c);
        AddTriangle(look, a, c, d);
    }

    /// <summary>Adds a triangle, and orders its corners so that it faces the direction of its normals. Ignores empty triangles.</summary>
    public void AddTriangle(MaterialLook look, int a, int b, int c)
    {
        var va = vertices[a];
        var vb = vertices[b];
        var vc = vertices[c];
        var faceNormal = Vector3.Cross(vb.Position - va.Position, vc.Position - va.Position);
        if (faceNormal.LengthSquared() < 1e-12f) return;
        var isReversed = Vector3.Dot(faceNormal, va.Normal + vb.Normal + vc.Normal) < 0;
        AddTriangle(look, a, b, c, isReversed);
    }

    private void AddTriangle(MaterialLook look, int a, int b, int c, bool isReversed)
    {
        var bucket = PrepareBucket(look);
        bucket.Area += Overdraw.Area(vertices[a].Position, vertices[b].Position, vertices[c].Position);
        bucket.Indices.Add(a);
        bucket.Indices.Add(isReversed ? c : b);
        bucket.Indices.Add(isReversed ? b : c);
    }

    /// <summary>Returns the bucket for a material of the current part. Begins a new run if the bucket has none for this part.</summary>
    private Bucket PrepareBucket(MaterialLook look)
    {
        var key = (look.IsPlain ? null : look, part.Layer, chunk.X, chunk.Y, chunk.Z);
        if (!buckets.TryGetValue(key, out var bucket))
            buckets[key] = bucket = new Bucket { Bounds = part.Bounds, Depth = DepthOf(part) };
        var hasRun = bucket.Runs.Count > 0 && bucket.Runs[^1].Part == part;
        if (hasRun) return bucket;

        bucket.Bounds.Encapsulate(part.Bounds);
        bucket.Runs.Add((part, bucket.Indices.Count));
        return bucket;
    }

    /// <summary>
    /// Turns the buckets into batches that share one list of indices, and stores in each part where its triangles lie in this list. Buckets
    /// of plain materials, which have no look, come first and without gaps between them, so that several can share a draw call.
    /// </summary>
    private void JoinBuckets()
    {
        geometry.Indices.Capacity = buckets.Values.Sum(bucket => bucket.Indices.Count);
        var sorted = buckets.OrderBy(pair => pair.Key.Look?.Index ?? -1).ThenBy(pair => pair.Value.Depth);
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
                var run = (start + from, to - from);
                owner.Runs.Add(run);

                // All plain materials of a part are in the same bucket, so there is only one such run.
                if (key.Look == null) owner.PlainRun = run;
            }
        }
    }
}
