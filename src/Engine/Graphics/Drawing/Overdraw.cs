using System.Numerics;
using System.Runtime.InteropServices;
using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Bounds = Rollendra.Engine.Maths.Bounds;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Limits how many pixels are drawn for a view or a shadow map. Objects that exceed the limit are skipped, because a frame would take
/// seconds. Ordinary levels stay far below it. Coverage is measured in viewports: 2 means the area of the whole viewport, drawn twice.
/// </summary>
internal sealed class Overdraw
{
    /// <summary>The coverage budget of one picture.</summary>
    private const float MaxCoverage = 400;

    /// <summary>One object may take at most this fraction of the remaining budget, so that large objects are skipped first.</summary>
    private const float MaxFractionPerObject = 0.25f;

    /// <summary>Up to this coverage, a rough estimate from the surface area is enough. Above it, the triangles are examined.</summary>
    private const float MaxRoughCoverage = 2;

    /// <summary>An object with a special shader costs its coverage times the factor, plus the extra for its draw calls.</summary>
    private const float SpecialShaderFactor = 8;
    private const float SpecialShaderExtra = 0.1f;

    /// <summary>Width that is added to each triangle, as a fraction of its length, since even a triangle without area takes time.</summary>
    private const float MinWidthFraction = 0.005f;

    /// <summary>The coverage of a large mesh is estimated from at least this many triangles.</summary>
    private const int MinSamples = 128;

    /// <summary>The estimate uses at least one in this many triangles.</summary>
    private const int MaxStride = 16;

    /// <summary>Selects the triangles for the estimates. It is random, so that levels can't hide large triangles from them.</summary>
    private static readonly int sampleSeed = Random.Shared.Next();

    /// <summary>The id of the last scene with a warning. Each scene gets only one.</summary>
    private static int warnedSceneId;

    private Matrix4x4 toClip;
    private Vector3 depthAxis;

    /// <summary>The coverage of one square unit at depth 1.</summary>
    private float coveragePerArea;

    private float coverageLeft;

    /// <summary>Whether an object was skipped in this picture.</summary>
    public bool IsExceeded { get; private set; }

    public void Begin(in Frustum view)
    {
        toClip = view.ToClip;

        // The fourth coordinate in clip space is the depth. Projection divides the other ones by it.
        depthAxis = ClipAxis(3);

        // The area of a square unit in clip space, as a fraction of the viewport, which is 2 wide and 2 high.
        coveragePerArea = ClipAxis(0).Length() * ClipAxis(1).Length() / 4;
        coverageLeft = MaxCoverage;
        IsExceeded = false;
    }

    /// <summary>Subtracts an effect from the budget, as if it filled its bounds. It costs one full viewport at most.</summary>
    /// <returns>False if the budget is exceeded and the effect must be skipped.</returns>
    public bool TryAdd(in Bounds bounds)
    {
        var size = bounds.Size;
        var surface = 2 * ((double)size.x * size.y + (double)size.y * size.z + (double)size.z * size.x);

        // Unlike Math.Min, MinNumber returns 1 if the estimate is NaN.
        return TrySpend(bounds, double.MinNumber(EstimateFromArea(bounds, surface), 1));
    }

    /// <summary>Subtracts an object's coverage from the budget.</summary>
    /// <param name="hasSpecialShader">Special shaders draw both sides of each triangle, and draw them again for the glow.</param>
    /// <returns>False if the budget is exceeded and the object must be skipped.</returns>
    public bool TryAdd(in Bounds bounds, Mesh mesh, in Matrix4x4 toWorld, bool hasSpecialShader = false)
    {
        var coverage = EstimateCoverage(bounds, mesh, toWorld);
        return TrySpend(bounds, hasSpecialShader ? coverage * SpecialShaderFactor + SpecialShaderExtra : coverage);
    }

    /// <summary>Like the overload above, for a part of the stage (a level's static geometry).</summary>
    public bool TryAdd(StageBatch batch, StageGeometry stage)
    {
        var coverage = EstimateFromArea(batch.Bounds, batch.Area);
        if (coverage <= MaxRoughCoverage) return TrySpend(batch.Bounds, coverage);

        var indices = CollectionsMarshal.AsSpan(stage.Indices).Slice(batch.Start, batch.Count);
        var vertices = CollectionsMarshal.AsSpan(stage.Vertices);
        coverage = EstimateFromTriangles<SurfaceVertex>(vertices, indices, static vertex => vertex.Position, toClip);
        return TrySpend(batch.Bounds, coverage);
    }

    private double EstimateCoverage(in Bounds bounds, Mesh mesh, in Matrix4x4 toWorld)
    {
        var squaredScale = MathF.Max(toWorld.X.LengthSquared(), MathF.Max(toWorld.Y.LengthSquared(), toWorld.Z.LengthSquared()));
        var coverage = EstimateFromArea(bounds, mesh.Area * squaredScale);
        if (coverage <= MaxRoughCoverage) return coverage;

        // The rough estimate may be far too high for objects that reach close to the camera, so look at the triangles.
        coverage = 0;
        var meshToClip = toWorld * toClip;
        for (var part = 0; part < mesh.SubMeshCount; part++)
        {
            coverage += EstimateFromTriangles<Maths.Vector3>(
                mesh.Vertices, mesh.GetTriangles(part), static vertex => (Vector3)vertex, meshToClip);
        }

        return coverage;
    }

    /// <summary>Returns a triangle's area, plus a little for its length; see <see cref="MinWidthFraction"/>.</summary>
    public static double Area(Vector3 a, Vector3 b, Vector3 c) =>
        Vector3.Cross(b - a, c - a).Length() / 2 + MinWidthFraction * MathF.Max((b - a).LengthSquared(), (c - a).LengthSquared());

    /// <summary>Returns the direction in world space in which a clip space coordinate grows: 0 for x, 1 for y, 3 for the depth.</summary>
    private Vector3 ClipAxis(int column) => new(toClip[0, column], toClip[1, column], toClip[2, column]);

    /// <summary>
    /// Returns the coverage of an object with this surface area, as if all of it were at the nearest point of its bounds. On average, a
    /// quarter of an object's surface is visible.
    /// </summary>
    private double EstimateFromArea(in Bounds bounds, double area)
    {
        var nearestDepth = Vector3.Dot(depthAxis, bounds.center) + toClip.M44 - Vector3.Dot(Vector3.Abs(depthAxis), bounds.extents);
        return nearestDepth > 0 ? area / 4 * coveragePerArea / nearestDepth / nearestDepth : double.PositiveInfinity;
    }

    /// <summary>Estimates the coverage of a mesh from a sample: one random triangle from each group of consecutive ones.</summary>
    /// <param name="indices">Three for each triangle. In broken meshes, some are invalid.</param>
    private static double EstimateFromTriangles<T>(
        ReadOnlySpan<T> vertices, ReadOnlySpan<int> indices, Func<T, Vector3> positionOf, in Matrix4x4 toClip)
    {
        var stride = Math.Clamp(indices.Length / 3 / MinSamples, 1, MaxStride);
        var random = (uint)sampleSeed;
        var coverage = 0.0;
        Span<Vector4> inClip = stackalloc Vector4[3];
        for (var first = 0; (first + stride) * 3 <= indices.Length; first += stride)
        {
            // A linear congruential generator is fast, and random enough here.
            random = random * 1664525 + 1013904223;
            var triangle = first + (int)(random >> 16) % stride;
            for (var i = 0; i < 3; i++)
            {
                var index = indices[triangle * 3 + i];
                inClip[i] = (uint)index < vertices.Length ? Vector4.Transform(positionOf(vertices[index]), toClip) : default;
            }

            coverage += CoveredFraction(inClip[0], inClip[1], inClip[2]);
        }

        // On average, half of the triangles face away from the camera and aren't drawn.
        return coverage * stride / 2;
    }

    /// <summary>Returns the fraction of the viewport that a triangle covers. Its corners are in clip space.</summary>
    private static double CoveredFraction(Vector4 a, Vector4 b, Vector4 c)
    {
        // A triangle is invisible if all its corners lie beyond the same side of the viewport, or behind the camera (W is the depth).
        var leastBeyond = Vector4.Min(Beyond(a), Vector4.Min(Beyond(b), Beyond(c)));
        var isBeside = Vector4.GreaterThanAny(leastBeyond, Vector4.Zero);
        var isBehind = a.W <= 0 && b.W <= 0 && c.W <= 0;
        if (isBeside || isBehind) return 0;

        // If the triangle reaches behind the camera, it may cover everything.
        if (a.W <= 0 || b.W <= 0 || c.W <= 0) return 1;

        // The viewport has an area of 4, since both coordinates go from -1 to 1. Unlike Math.Min, MinNumber returns 1 for NaN.
        return double.MinNumber(Area(InViewport(a), InViewport(b), InViewport(c)) / 4, 1);

        // Returns how far a corner lies beyond the right, left, upper and lower side. Negative if it lies inside.
        static Vector4 Beyond(Vector4 position) => new Vector4(position.X, -position.X, position.Y, -position.Y) - new Vector4(position.W);
        static Vector3 InViewport(Vector4 position) => new(position.X / position.W, position.Y / position.W, 0);
    }

    private bool TrySpend(in Bounds bounds, double coverage)
    {
        if (coverage <= coverageLeft * MaxFractionPerObject)
        {
            coverageLeft -= (float)coverage;
            return true;
        }

        IsExceeded = true;
        if (warnedSceneId != SceneManager.Active.Id)
            EngineLog.Warning($"Too much lies before the camera or a light; what is at {bounds.center} is left out there.");
        warnedSceneId = SceneManager.Active.Id;
        return false;
    }
}
