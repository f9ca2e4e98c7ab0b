using System.Runtime.CompilerServices;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Numeric = System.Numerics.Vector3;

namespace Rollendra.Game.Procedural;

/// <summary>Cuts blocks along a path on the ground, as with a jigsaw, into the piece within the path and the rest.</summary>
public static class MeshSplitter
{
    /// <summary>How far a cut reaches above and below the block's origin, in the local space of the path's object.</summary>
    private const float Reach = 1;
    private const int MaxResolution = 64;

    /// <summary>If the first and last point of an outline are nearer to each other than this, one of them is removed.</summary>
    private const float SamePointDistance = 0.00001f;

    /// <summary>The cost of splitting a triangle and joining its pieces again, in <see cref="BudgetKind.CutSteps"/>.</summary>
    private const int TriangleCost = 100;

    /// <summary>Faces of the cut show the block's second material.</summary>
    private const int CutSubMesh = 1;

    /// <summary>For each block that was cut, the part that has taken its place.</summary>
    private static readonly ConditionalWeakTable<SceneObject, SceneObject> targets = [];

    /// <summary>
    /// The exact polygons of what is left of each cut block. Further cuts need them, because the triangles of the mesh can be too thin to
    /// calculate their planes.
    /// </summary>
    private static readonly ConditionalWeakTable<SceneObject, Solid> solids = [];

    /// <param name="BlockToWorld">Where the block lay when it was first cut.</param>
    private sealed record Solid(List<CutPolygon> Surface, Matrix4x4 BlockToWorld);

    /// <summary>What earlier cuts have left of a block, or the block itself if it is still whole.</summary>
    public static SceneObject GetTarget(SceneObject target) => targets.TryGetValue(target, out var part) && part.IsAlive ? part : target;

    public static void SaveTarget(SceneObject target, SceneObject part) => targets.AddOrUpdate(target, part);

    /// <summary>
    /// Returns whether the caller has to cut its target. It doesn't if its group was copied after a cut: the copy already contains both
    /// parts, while the copied caller still refers to the block in the original group.
    /// </summary>
    /// <param name="group">Set to the target's group if the result is true. Must be a stored field, to be copied with the caller.</param>
    public static bool TryClaim(SceneObject target, ref Transform? group)
    {
        var block = GetTarget(target).Transform;
        if (group is not null && !block.IsChildOf(group)) return false;
        group = block.Parent;
        return true;
    }

    /// <summary>Replaces the target by the parts inside and outside the path. Both are null if it couldn't be cut.</summary>
    /// <param name="gameObject">The object in whose local space the path lies.</param>
    /// <param name="target">The original block, even if it has been cut before.</param>
    public static (SceneObject? Inner, SceneObject? Outer) Split(
        SceneObject gameObject, SceneObject target, BezierCurve path, int resolution)
    {
        var block = GetTarget(target);
        var outline = SampleOutline(path, resolution);
        if (outline.Count < 3 || !block.IsAlive) return default;
        if (block.GetComponent<MeshFilter>()?.SharedMesh is not { } mesh) return default;
        if (block.GetComponent<MeshRenderer>()?.SharedMaterials is not { Length: > CutSubMesh }) return default;

        var budget = LevelBudget.Current;
        budget.Release(gameObject, BudgetKind.CutSteps);

        // The minimum cost of a cut, even if it splits nothing. Triangulating the outline takes cubic time.
        var fillingCost = Math.Pow(outline.Count, 3) / 10;
        var least = (double)mesh.TriangleCount * TriangleCost + fillingCost;
        if (!budget.AllowsOrReports(BudgetKind.CutSteps, least, gameObject.Name)) return default;
        var allowance = new Allowance(budget.Left(BudgetKind.CutSteps));
        allowance.Spend((long)least);
        GroupAsOneTile(block.Transform);
        var parts = Cut(gameObject, block, outline, allowance);
        budget.Reserve(gameObject, BudgetKind.CutSteps, allowance.Spent);
        if (allowance.IsUsedUp)
        {
            budget.ReportLeftOut(BudgetKind.CutSteps, gameObject.Name);
            EngineObject.DestroyNow(parts.Inner);
            EngineObject.DestroyNow(parts.Outer);
            return default;
        }

        if (parts is not ({ } inner, { } outer)) return default;
        outer.Layer = target.Layer;
        SaveTarget(target, outer);

        // Keep the block's place among its siblings: the first renderer in a tile of a SwitchGrid decides which material blinks.
        outer.Transform.SiblingIndex = block.Transform.SiblingIndex;
        inner.Transform.SiblingIndex = block.Transform.SiblingIndex;

        // Other components may still use the block in this frame. But it leaves its group now, so that copies of the group don't get it.
        block.Active = false;
        block.Transform.SetParent(null);
        EngineObject.DestroyLater(block);
        return parts;
    }

    /// <summary>A <see cref="SwitchGrid"/> treats each child as a tile, so the parts of one tile need a group of their own.</summary>
    private static void GroupAsOneTile(Transform block)
    {
        if (block.Parent is not { } floor || floor.GetComponent<SwitchGrid>() is null) return;

        var tile = new SceneObject(block.Name, floor).Transform;
        tile.SiblingIndex = block.SiblingIndex;
        block.SetParent(tile, keepWorld: false);
    }

    /// <summary>Makes the two parts, and leaves the block as it is. Both are null if the block can't be cut.</summary>
    private static (SceneObject? Inner, SceneObject? Outer) Cut(
        SceneObject gameObject, SceneObject block, List<Vector2> outline, Allowance allowance)
    {
        // Block and path are moved to the same height, so that the cut always goes all the way through.
        var blockToWorld = FlattenedToWorld(block.Transform);
        var pathToWorld = FlattenedToWorld(gameObject.Transform, keepScale: true);
        if (!Matrix4x4.Invert(blockToWorld, out var worldToBlock)) return default;
        if (solids.TryGetValue(block, out var solid) && solid.BlockToWorld != blockToWorld)
        {
            // The block's group has moved since the last cut, so the path is moved to where the stored polygons are.
            pathToWorld *= worldToBlock * solid.BlockToWorld;
            blockToWorld = solid.BlockToWorld;
            Matrix4x4.Invert(blockToWorld, out worldToBlock);
        }

        var surface = solid?.Surface ?? GetPolygons(block.GetComponent<MeshFilter>()!.SharedMesh!, blockToWorld);
        var knife = Extend(outline, pathToWorld);
        if (surface.Count == 0 || knife.Count == 0) return default;

        var (insideKnife, outsideKnife) = new SolidTree(knife, allowance).Divide(surface, flushIsInside: true);
        var cutFaces = new SolidTree(surface, allowance).Divide(knife, flushIsInside: false).Inside;
        if (allowance.IsUsedUp) return default;

        var inner = CreatePart(block, [.. insideKnife, .. cutFaces], worldToBlock, allowance);
        var outerSurface = outsideKnife.Concat(cutFaces.Select(face => face.Flipped())).ToList();
        var outer = CreatePart(block, outerSurface, worldToBlock, allowance);
        solids.Add(outer, new Solid(outerSurface, blockToWorld));
        return (inner, outer);
    }

    /// <summary>The corners of the path, seen from above.</summary>
    private static List<Vector2> SampleOutline(BezierCurve path, int resolution)
    {
        var samples = path.ApproximatePoints(Math.Clamp(resolution, 1, MaxResolution), true);
        var points = samples.Distinct().Select(point => point.FromXZ()).ToList();
        var endsAtStart = points.Count > 1 && Vector2.Distance(points[0], points[^1]) < SamePointDistance;
        if (endsAtStart) points.RemoveAt(0);
        return points;
    }

    /// <summary>The matrix to world space, as if the object and its group stood at height 0 and weren't scaled vertically.</summary>
    /// <param name="keepScale">Keeps the vertical scale of the object itself.</param>
    private static Matrix4x4 FlattenedToWorld(Transform transform, bool keepScale = false)
    {
        var scale = transform.LocalScale;
        var position = transform.LocalPosition;
        var group = transform.Parent?.ToWorld ?? Matrix4x4.Identity;

        // M42 is the group's height, and the second row its vertical axis.
        group.M42 = 0;
        var verticalScale = new Vector3(group.M21, group.M22, group.M23).Length;
        if (verticalScale > 0) group = Matrix4x4.CreateScale(1, 1 / verticalScale, 1) * group;
        return Matrix4x4.CreateScale(keepScale ? scale : scale.SetY(1))
            * Matrix4x4.CreateFromQuaternion(transform.LocalRotation)
            * Matrix4x4.CreateTranslation(position.SetY(0))
            * group;
    }

    /// <summary>The triangles of a mesh, moved into another space.</summary>
    private static List<CutPolygon> GetPolygons(Mesh mesh, Matrix4x4 toTarget)
    {
        var corners = new CutCorner[mesh.Vertices.Length];
        var normalsToTarget = MatrixForNormals(toTarget);
        for (var i = 0; i < corners.Length; i++)
            corners[i] = new CutCorner(
                Numeric.Transform(mesh.Vertices[i], toTarget),
                ((Vector3)Numeric.TransformNormal(mesh.Normals[i], normalsToTarget)).Normalized,
                i < mesh.Uv.Length ? mesh.Uv[i] : default);

        // Mirroring reverses the winding order of the triangles.
        var (second, third) = IsMirroring(toTarget) ? (2, 1) : (1, 2);
        var polygons = new List<CutPolygon>();
        for (var subMesh = 0; subMesh < mesh.SubMeshCount; subMesh++)
        {
            var triangles = mesh.GetTriangles(subMesh);
            for (var i = 0; i + 2 < triangles.Length; i += 3)
            {
                var a = corners[triangles[i]];
                var b = corners[triangles[i + second]];
                var c = corners[triangles[i + third]];
                if (CutPolygon.Create([a, b, c], subMesh) is { } polygon) polygons.Add(polygon);
            }
        }

        return polygons;
    }

    /// <summary>Where a matrix scales unevenly, normals need its inverse transpose to stay perpendicular to their surface.</summary>
    private static Matrix4x4 MatrixForNormals(Matrix4x4 matrix) =>
        Matrix4x4.Invert(matrix, out var inverse) ? Matrix4x4.Transpose(inverse) : matrix;

    private static bool IsMirroring(Matrix4x4 matrix) => matrix.GetDeterminant() < 0;

    /// <summary>Extrudes the path vertically into a solid body.</summary>
    private static List<CutPolygon> Extend(List<Vector2> outline, Matrix4x4 toWorld)
    {
        var (points, triangles) = Triangulator.Fill(outline, clockWise: true);
        var top = Array.ConvertAll(points, point => point.ToXZ() + Vector3.Up * Reach);
        var bottom = Array.ConvertAll(points, point => point.ToXZ() - Vector3.Up * Reach);
        var faces = new List<Vector3[]>();
        for (var i = 0; i < triangles.Length; i += 3)
        {
            var a = triangles[i];
            var b = triangles[i + 1];
            var c = triangles[i + 2];
            faces.Add([top[a], top[b], top[c]]);
            faces.Add([bottom[a], bottom[c], bottom[b]]);
        }

        for (var i = 0; i < points.Length; i++)
        {
            var next = (i + 1) % points.Length;
            faces.Add([top[i], bottom[i], bottom[next], top[next]]);
        }

        // Otherwise the faces of a mirrored path would point inwards, which swaps inside and outside.
        if (IsMirroring(toWorld)) faces.ForEach(Array.Reverse);
        return [.. faces.Select(face => CreateCutFace(face, toWorld)).OfType<CutPolygon>()];
    }

    /// <summary>Null if the points lie in one line.</summary>
    private static CutPolygon? CreateCutFace(Vector3[] points, Matrix4x4 toWorld)
    {
        var corners = Array.ConvertAll(points, point =>
            new CutCorner(Numeric.Transform(point, toWorld), default, new Vector2(point.x + point.z, point.y)));
        if (CutPolygon.Create(corners, CutSubMesh) is not { } polygon) return null;
        return polygon with { Corners = Array.ConvertAll(corners, corner => corner with { Normal = polygon.Plane.normal }) };
    }

    /// <summary>Makes a part with the block's parent, pose and materials, so that it moves with the group and can be cut again.</summary>
    private static SceneObject CreatePart(SceneObject source, List<CutPolygon> surface, Matrix4x4 worldToBlock, Allowance allowance)
    {
        var pose = source.Transform;
        var renderer = source.GetComponent<MeshRenderer>()!;
        var root = new SceneObject(source.Name, pose.Parent);
        root.Transform.LocalPosition = pose.LocalPosition;
        root.Transform.LocalRotation = pose.LocalRotation;
        root.Transform.LocalScale = pose.LocalScale;
        var mesh = BuildMesh(surface, worldToBlock, renderer.SharedMaterials.Length, allowance);
        var sourceMesh = source.GetComponent<MeshFilter>()!.SharedMesh!;
        mesh.CutFrom = sourceMesh.CutFrom ?? sourceMesh;
        LevelBudget.Current.Reserve(root, BudgetKind.Triangles, mesh.TriangleCount);
        root.AddComponent<MeshFilter>().SharedMesh = mesh;
        var newRenderer = root.AddComponent<MeshRenderer>();
        newRenderer.SharedMaterials = renderer.SharedMaterials;
        newRenderer.KeepsMoving = renderer.KeepsMoving;
        root.AddComponent<MeshCollider>().Mesh = mesh;
        return root;
    }

    /// <summary>Fills the polygons with triangles, in the block's own space.</summary>
    private static Mesh BuildMesh(List<CutPolygon> surface, Matrix4x4 worldToBlock, int subMeshCount, Allowance allowance)
    {
        var vertices = new List<Vector3>();
        var normals = new List<Vector3>();
        var uv = new List<Vector2>();
        var triangles = Enumerable.Range(0, subMeshCount).Select(_ => new List<int>()).ToArray();
        var normalsToBlock = MatrixForNormals(worldToBlock);
        var index = new CornerIndex(surface, allowance);
        foreach (var original in surface)
        {
            // Removes T-junctions with the neighbouring polygons.
            var polygon = original.WithCornersOnEdges(index);
            var first = vertices.Count;
            var count = polygon.Corners.Length;

            // A polygon with added corners on its edges is filled from its middle: from a corner, some triangles would have no area.
            var fillsFromMiddle = count != original.Corners.Length;
            foreach (var corner in fillsFromMiddle ? [.. polygon.Corners, polygon.Middle] : polygon.Corners)
            {
                vertices.Add(Numeric.Transform(corner.Position, worldToBlock));
                normals.Add(((Vector3)Numeric.TransformNormal(corner.Normal, normalsToBlock)).Normalized);
                uv.Add(corner.Uv);
            }

            // If the block has more submeshes than materials, the last material is used for the rest.
            var subMesh = triangles[Math.Min(original.SubMesh, subMeshCount - 1)];
            if (fillsFromMiddle)
            {
                var middle = first + count;
                for (var i = 0; i < count; i++) subMesh.AddRange(middle, first + i, first + (i + 1) % count);
            }
            else
                for (var i = 1; i + 1 < count; i++) subMesh.AddRange(first, first + i, first + i + 1);
        }

        // A mirrored block needs the opposite winding order.
        if (IsMirroring(worldToBlock)) Array.ForEach(triangles, static corners => corners.Reverse());
        var mesh = new Mesh("Part") { Vertices = [.. vertices], Normals = [.. normals], Uv = [.. uv] };
        for (var i = 0; i < subMeshCount; i++) mesh.SetTriangles([.. triangles[i]], i);
        mesh.RecalculateBounds();
        return mesh;
    }
}
