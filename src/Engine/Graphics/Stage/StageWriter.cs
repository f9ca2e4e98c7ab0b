using System.Numerics;
using Rollendra.Engine.Maths;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Puts everything that stands still into one mesh, sorted so that near things are drawn first and hide the others.</summary>
internal sealed class StageWriter
{
    /// <summary>Levels are seen from here most of the time.</summary>
    public static readonly Vector3 UsualView = Vector3.Normalize(new Vector3(-9, -14, 9));
    private const float ChunkSize = 8;
    private const float TileSize = 2;
    private const float DarkestFoot = 0.86f;
    private const int Top = 3;

    private readonly StageGeometry geometry;
    private readonly List<SurfaceVertex> vertices;
    private readonly SolidField field;
    private readonly BoxCutter cutter;
    private readonly Dictionary<(MaterialLook? Look, int Layer, int X, int Y, int Z), Bucket> buckets = [];
    private readonly Dictionary<int, int> copied = [];
    private readonly int[] brim = new int[8];
    private StagePart part = null!;
    private (int X, int Y, int Z) chunk;
    private float tint;

    private sealed class Bucket
    {
        public readonly List<int> Indices = [];
        public readonly List<(StagePart Part, int Start, int Count)> Runs = [];
        public Bounds Bounds;
        public float Depth;
    }

    private StageWriter(StageGeometry geometry, SolidField field)
    {
        this.geometry = geometry;
        vertices = geometry.Vertices;
        this.field = field;
        cutter = new BoxCutter(field);
    }

    public static StageGeometry Write(List<StagePart> parts, SolidField field)
    {
        var geometry = new StageGeometry { Parts = parts };
        var writer = new StageWriter(geometry, field);
        foreach (var part in parts.OrderBy(part => Vector3.Dot(part.Bounds.center, UsualView))) writer.Add(part);
        writer.Join();
        return geometry;
    }

    private void Add(StagePart added)
    {
        part = added;
        var center = part.Bounds.center;
        chunk = ((int)MathF.Floor(center.x / ChunkSize), (int)MathF.Floor(center.y / ChunkSize), (int)MathF.Floor(center.z / ChunkSize));

        // Each block is a little brighter or darker than the next, the same each time.
        tint = 1 + (HashCode.Combine((int)(center.x * 50), (int)(center.y * 50), (int)(center.z * 50)) & 255) / 255f * 0.03f - 0.015f;
        var aligned = part.Box != null ? AlignedBox.Read(part.Box, part.ToWorld)?.With(part.Looks) : null;
        if (part.IsShown)
        {
            if (aligned != null) AddAligned(aligned);
            else AddMesh();
        }

        if (part.Casts) AddCaster(aligned);
    }

    private void AddAligned(AlignedBox box)
    {
        foreach (var piece in cutter.Cut(box.Min, box.Max)) AddPiece(box, piece);
    }

    private void AddPiece(AlignedBox box, in BoxPiece piece)
    {
        var first = vertices.Count;
        for (var corner = 0; corner < 8; corner++)
            for (var axis = 0; axis < 3; axis++) AddCorner(box, piece.Place(corner, axis), axis * 2 + (corner >> axis & 1));
        AddBrim(box, first);

        for (var face = 0; face < 6; face++)
        {
            if ((piece.Inner >> face & 1) == 1 || box.Looks[face] is not { } look) continue;
            var (i, j) = BoxMesh.Axes(face);
            var at = (face & 1) << face / 2;
            AddFace(box, piece, look, face, first, [at, at | 1 << i, at | 1 << i | 1 << j, at | 1 << j]);
        }

        for (var along = 0; along < 3; along++)
        {
            var (k, j) = ((along + 1) % 3, (along + 2) % 3);
            for (var side = 0; side < 4; side++)
            {
                var (f, g) = (k * 2 + (side & 1), j * 2 + (side >> 1));
                if (!piece.IsOpen(f, g) || Shared(box.Looks[f], box.Looks[g]) is not { } look) continue;
                var at = (side & 1) << k | side >> 1 << j;
                var end = at | 1 << along;
                var isUpper = f == Top || g == Top;
                Quad(look, Edge(at, k, isUpper), Edge(end, k, isUpper), Edge(end, j, isUpper), Edge(at, j, isUpper));
            }
        }

        for (var corner = 0; corner < 8; corner++)
            if (Shared(Shared(Look(corner, 0), Look(corner, 1)), Look(corner, 2)) is { } look)
                Triangle(look, Edge(corner, 0, true), Edge(corner, 1, true), Edge(corner, 2, true));

        int Edge(int corner, int axis, bool isUpper) =>
            isUpper && axis != 1 && (corner & 2) != 0 ? brim[BrimPlace(corner, axis)] : first + corner * 3 + axis;
        MaterialLook? Look(int corner, int axis) => box.Looks[axis * 2 + (corner >> axis & 1)];
    }

    /// <summary>
    /// Adds the lower points of the strips round the top: they look like the top, not like the face that begins there. On the far sides
    /// they don't turn away as much as their faces, or single dark pixels would run along each edge.
    /// </summary>
    private void AddBrim(AlignedBox box, int first)
    {
        foreach (var axis in (ReadOnlySpan<int>)[0, 2])
            foreach (var corner in (ReadOnlySpan<int>)[2, 3, 6, 7])
            {
                var place = first + corner * 3 + axis;
                var isPlain = box.Looks[Top] is { IsPlain: true };
                brim[BrimPlace(corner, axis)] = isPlain ? vertices.Count : place;
                if (!isPlain) continue;
                AddCorner(box, vertices[place].Position, axis * 2 + (corner >> axis & 1), Top);
                if (UsualView[axis] * BoxPiece.Outwards(corner, axis) <= 0) continue;
                vertices[^1] = vertices[^1] with { Normal = Vector3.Normalize(vertices[^1].Normal + Vector3.UnitY) };
            }
    }

    private static int BrimPlace(int corner, int axis) => (corner & 1) + (corner >> 1 & 2) + axis * 2;

    /// <summary>What the strip between two faces is drawn with; none where one of them is missing.</summary>
    private static MaterialLook? Shared(MaterialLook? a, MaterialLook? b) => a == null || b == null ? null : a.IsPlain ? a : b.IsPlain ? b : a;

    /// <param name="corners">In a ring.</param>
    private void AddFace(AlignedBox box, in BoxPiece piece, MaterialLook look, int face, int first, ReadOnlySpan<int> corners)
    {
        Span<int> ring = stackalloc int[12];
        var (count, notch) = (0, 0);
        for (var i = 0; i < 4; i++)
        {
            var corner = corners[i];
            if (!piece.IsInner(corner, face / 2))
            {
                ring[count++] = first + corner * 3 + face / 2;
                continue;
            }

            notch = count + 1;
            AddNotch(box, piece, look, face, corner, BitOperations.Log2((uint)(corner ^ corners[(i + 3) % 4])));
            for (var k = 3; k > 0; k--) ring[count++] = vertices.Count - k;
        }

        // From the innermost point of a notch the whole face can be seen.
        for (var i = 1; i + 1 < count; i++) Triangle(look, ring[notch], ring[(notch + i) % count], ring[(notch + i + 1) % count]);
    }

    /// <summary>Leads the cuts of two edges together in an inner corner. Its last three points belong to the ring of the face.</summary>
    /// <param name="before">The axis along which the ring comes to the corner.</param>
    private void AddNotch(AlignedBox box, in BoxPiece piece, MaterialLook look, int face, int corner, int before)
    {
        var after = 3 - face / 2 - before;
        var (low, a, b) = (piece.Corner(corner), piece.Corner(corner), piece.Corner(corner));
        low[face / 2] -= BoxPiece.Outwards(corner, face / 2) * piece.CutAlong(face / 2);
        a[before] -= BoxPiece.Outwards(corner, before) * piece.CutAlong(before);
        b[after] -= BoxPiece.Outwards(corner, after) * piece.CutAlong(after);
        var start = vertices.Count;
        foreach (var axis in (ReadOnlySpan<int>)[before, after]) AddCorner(box, low, axis * 2 + (corner >> axis & 1), face);
        AddCorner(box, a, face);
        AddCorner(box, a + b - piece.Corner(corner), face);
        AddCorner(box, b, face);
        Triangle(look, start, start + 2, start + 3);
        Triangle(look, start + 1, start + 3, start + 4);
    }

    private void AddCorner(AlignedBox box, Vector3 position, int face) => AddCorner(box, position, face, face);

    /// <param name="facing">The face whose direction the point has.</param>
    /// <param name="face">The face that it looks like.</param>
    private void AddCorner(AlignedBox box, Vector3 position, int facing, int face)
    {
        var height = (position.Y - box.Min.Y) / MathF.Max(box.Max.Y - box.Min.Y, 0.01f);
        var foot = facing switch { Top => 1, 2 => DarkestFoot, _ => DarkestFoot + (1 - DarkestFoot) * height };
        var normal = Vector3.Zero;
        normal[facing / 2] = (facing & 1) * 2 - 1;
        var look = box.Looks[face];
        vertices.Add(Vertex(position, normal, look, foot, look is { IsPlain: true } ? Tile(box, position, face) : box.UvAt(face, position)));
    }

    /// <summary>Tiles lie on one grid for the whole level, so that their seams go on from block to block; small blocks have none.</summary>
    private static Vector2 Tile(AlignedBox box, Vector3 position, int face)
    {
        var size = box.Max - box.Min;
        var isTiled = face == Top && size.X > TileSize - 0.01f && size.Z > TileSize - 0.01f;
        return isTiled ? new Vector2(position.X, position.Z) / TileSize : new Vector2(0.5f);
    }

    private void AddMesh()
    {
        var normals = MeshNormals.Of(part.Mesh);
        var pose = new PoseForNormals(part.ToWorld);
        var places = Array.ConvertAll(part.Mesh.Vertices, vertex => Vector3.Transform(vertex, part.ToWorld));
        var strips = part.Mesh.Triangles.Length / 3 > SolidMesh.MostTriangles ? []
            : new EdgeCutter(part.Mesh, places, pose.IsMirrored, place => field.IsSolid(place, part)).Strips;
        for (var i = 0; i < part.Mesh.SubMeshCount && i < part.Looks.Length; i++)
        {
            copied.Clear();
            var look = part.Looks[i];
            var triangles = part.Mesh.GetTriangles(i);
            var tiling = look.IsPlain ? new TileFit(part.Mesh, triangles, pose.Stretch) : TileFit.None;
            for (var at = 0; at + 2 < triangles.Length; at += 3)
            {
                var (a, b, c) = (triangles[at], triangles[at + 1], triangles[at + 2]);
                if (IsHidden(places[a], places[b], places[c], pose.IsMirrored)) continue;
                Triangle(look, Copy(a), Copy(b), Copy(c), pose.IsMirrored);
            }

            foreach (var strip in strips)
                if (strip.Part == i)
                    Quad(look, Bent(strip.A, strip.D, strip.A), Bent(strip.B, strip.C, strip.B), Bent(strip.C, strip.B, strip.B), Bent(strip.D, strip.A, strip.A));

            int Copy(int index)
            {
                if (copied.TryGetValue(index, out var known)) return known;
                vertices.Add(Vertex(places[index], pose.Turn(normals[index]), look, 1, UvOf(index)));
                return copied[index] = vertices.Count - 1;
            }

            // The face around the corner has a pattern of its own, which must not run into this one.
            int Bent(int index, int opposite, int pattern)
            {
                var (normal, other) = (pose.Turn(normals[index]), pose.Turn(normals[opposite]));
                var isFar = Vector3.Dot(normal, UsualView) > 0 && Vector3.Dot(other, UsualView) < 0;
                if (index == pattern && !isFar) return Copy(index);
                vertices.Add(Vertex(places[index], isFar ? Vector3.Normalize(normal + other) : normal, look, 1, UvOf(pattern)));
                return vertices.Count - 1;
            }

            Vector2 UvOf(int index) => index < part.Mesh.Uv.Length ? tiling.Apply(part.Mesh.Uv[index]) : new Vector2(0.5f);
        }
    }

    /// <summary>Whether an upright end lies against something else: drawn, its upper edge would show in single pixels.</summary>
    private bool IsHidden(Vector3 a, Vector3 b, Vector3 c, bool isMirrored)
    {
        var normal = Vector3.Normalize(Vector3.Cross(b - a, c - a)) * (isMirrored ? -1 : 1);
        if (!(MathF.Abs(normal.Y) < 0.1f)) return false;
        var middle = (a + b + c) / 3 + normal * 0.05f;
        foreach (var corner in (ReadOnlySpan<Vector3>)[a, b, c])
            if (!field.IsSolid(Vector3.Lerp(corner, middle, 0.1f), part)) return false;
        return true;
    }

    private SurfaceVertex Vertex(Vector3 position, Vector3 normal, MaterialLook? look, float brightness, Vector2 uv) => new()
    {
        Position = position,
        Normal = normal,
        Shadowed = part.Shadowed ? (sbyte)127 : (sbyte)0,
        Material = (ushort)(look?.Row ?? 0),
        Tint = (byte)Math.Clamp(brightness * tint * 128, 0, 255),
        Uv = uv,
    };

    private void AddCaster(AlignedBox? box)
    {
        var first = geometry.CasterVertices.Count;
        var start = geometry.CasterIndices.Count;
        if (box != null)
        {
            for (var corner = 0; corner < 8; corner++)
                geometry.CasterVertices.Add(new Vector3(
                    (corner & 1) == 0 ? box.Min.X : box.Max.X, (corner & 2) == 0 ? box.Min.Y : box.Max.Y, (corner & 4) == 0 ? box.Min.Z : box.Max.Z));
            for (var face = 0; face < 6; face++) AddCasterFace(first, face);
        }
        else
        {
            var turned = part.ToWorld.GetDeterminant() < 0;
            foreach (var vertex in part.Mesh.Vertices) geometry.CasterVertices.Add(Vector3.Transform(vertex, part.ToWorld));
            for (var i = 0; i < part.Mesh.SubMeshCount; i++)
            {
                var triangles = part.Mesh.GetTriangles(i);
                for (var at = 0; at + 2 < triangles.Length; at += 3)
                    AddCaster(first + triangles[at], first + triangles[at + 1], first + triangles[at + 2], turned);
            }
        }

        part.CasterRun = (start, geometry.CasterIndices.Count - start);
    }

    private void AddCasterFace(int first, int face)
    {
        var (i, j) = BoxMesh.Axes(face);
        var corner = first + ((face & 1) << face / 2);
        var isLow = (face & 1) == 0;
        AddCaster(corner, corner + (1 << i), corner + (1 << i) + (1 << j), isLow);
        AddCaster(corner, corner + (1 << i) + (1 << j), corner + (1 << j), isLow);
    }

    /// <summary>Only faces that look at the light throw shadows, unless the renderer asks for both.</summary>
    private void AddCaster(int a, int b, int c, bool turned)
    {
        var isBoth = part.ShadowCasting == ShadowCastingMode.TwoSided;
        if (!turned || isBoth) geometry.CasterIndices.AddRange([a, b, c]);
        if (turned || isBoth) geometry.CasterIndices.AddRange([a, c, b]);
    }

    private void Quad(MaterialLook look, int a, int b, int c, int d)
    {
        Triangle(look, a, b, c);
        Triangle(look, a, c, d);
    }

    /// <summary>Turned so that it faces the way its normals point; triangles without an area are left out.</summary>
    private void Triangle(MaterialLook look, int a, int b, int c)
    {
        var (va, vb, vc) = (vertices[a], vertices[b], vertices[c]);
        var facing = Vector3.Cross(vb.Position - va.Position, vc.Position - va.Position);
        if (facing.LengthSquared() < 1e-12f) return;
        Triangle(look, a, b, c, Vector3.Dot(facing, va.Normal + vb.Normal + vc.Normal) < 0);
    }

    private void Triangle(MaterialLook look, int a, int b, int c, bool turned)
    {
        var bucket = BucketOf(look);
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
        foreach (var (key, bucket) in buckets.OrderBy(pair => pair.Key.Look == null ? 0 : 1 + pair.Key.Look.Row).ThenBy(pair => pair.Value.Depth))
        {
            var start = geometry.Indices.Count;
            geometry.Indices.AddRange(bucket.Indices);
            geometry.Batches.Add(new StageBatch(key.Look, key.Layer, bucket.Bounds, start, bucket.Indices.Count));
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
