using System.Numerics;
using System.Runtime.InteropServices;
using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Bounds = Rollendra.Engine.Maths.Bounds;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Counts how often a view or a shadow map is painted over, and leaves things out before a frame takes seconds. Ordinary levels
/// stay far below this limit.
/// </summary>
internal sealed class Overdraw
{
    private const float MaxScreens = 400;

    /// <summary>No thing may take more than this fraction of the screens left, so that large things are dropped first.</summary>
    private const float MaxFraction = 0.25f;

    /// <summary>In screens. Things that can't cover more are judged by their area alone, all others by where their triangles are.</summary>
    private const float Modest = 2;

    /// <summary>What a thing with a shader of its own counts: so many times more than others, and in screens, this much more.</summary>
    private const float CostlyTimes = 8;
    private const float CostlyCall = 0.1f;

    /// <summary>The least width that a triangle counts with, as a fraction of its length: even a mere line takes time to draw.</summary>
    private const float Sliver = 0.005f;

    /// <summary>Large meshes are judged by a sample: this many triangles or more, and at least one in <see cref="MaxStride"/>.</summary>
    private const int MinSamples = 128;
    private const int MaxStride = 16;

    /// <summary>Picks the triangles of the sample, differently at each start, so that no level can hide large ones between them.</summary>
    private static readonly int sampleSeed = Random.Shared.Next();

    /// <summary>The id of the last scene in which something was left out. Each scene gets only one warning.</summary>
    private static int warnedIn;

    private Matrix4x4 toClip;
    private Vector3 depthAxis;

    /// <summary>How many screens a square unit covers at a depth of 1.</summary>
    private float zoom;

    /// <summary>How many more screens may be painted over.</summary>
    private float screensLeft;

    /// <summary>Whether something was left out of this picture.</summary>
    public bool IsExceeded { get; private set; }

    public void Begin(in Frustum seen)
    {
        toClip = seen.ToClip;
        depthAxis = ClipAxis(3);

        // A screen is 2 wide and 2 high in clip space.
        zoom = ClipAxis(0).Length() * ClipAxis(1).Length() / 4;
        screensLeft = MaxScreens;
        IsExceeded = false;
    }

    /// <summary>For effects, which are taken to fill their bounds once.</summary>
    /// <returns>False if it is too much and must be left out.</returns>
    public bool TryAdd(in Bounds bounds)
    {
        var size = bounds.Size;
        var surface = 2 * ((double)size.x * size.y + (double)size.y * size.z + (double)size.z * size.x);
        return TryAddScreens(bounds, double.MinNumber(EstimateFromArea(bounds, surface), 1));
    }

    /// <param name="isCostly">Whether it has a shader of its own: both sides are then drawn, twice, with a call for each thing.</param>
    /// <returns>False if it is too much and must be left out.</returns>
    public bool TryAdd(in Bounds bounds, Mesh mesh, in Matrix4x4 toWorld, bool isCostly = false)
    {
        var screens = EstimateScreens(bounds, mesh, toWorld);
        return TryAddScreens(bounds, isCostly ? screens * CostlyTimes + CostlyCall : screens);
    }

    /// <returns>False if it is too much and must be left out.</returns>
    public bool TryAdd(StageBatch batch, StageGeometry stage)
    {
        var screens = EstimateFromArea(batch.Bounds, batch.Area);
        if (screens <= Modest) return TryAddScreens(batch.Bounds, screens);

        var corners = CollectionsMarshal.AsSpan(stage.Indices).Slice(batch.Start, batch.Count);
        var vertices = CollectionsMarshal.AsSpan(stage.Vertices);
        screens = EstimateFromTriangles<SurfaceVertex>(vertices, corners, static vertex => vertex.Position, toClip);
        return TryAddScreens(batch.Bounds, screens);
    }

    private double EstimateScreens(in Bounds bounds, Mesh mesh, in Matrix4x4 toWorld)
    {
        var squaredStretch = MathF.Max(toWorld.X.LengthSquared(), MathF.Max(toWorld.Y.LengthSquared(), toWorld.Z.LengthSquared()));
        var screens = EstimateFromArea(bounds, mesh.Area * squaredStretch);
        if (screens <= Modest) return screens;

        screens = 0;
        var meshToClip = toWorld * toClip;
        for (var part = 0; part < mesh.SubMeshCount; part++)
            screens += EstimateFromTriangles<Maths.Vector3>(mesh.Vertices, mesh.GetTriangles(part), static vertex => vertex, meshToClip);
        return screens;
    }

    /// <summary>A triangle's area, and a little more for its length; see <see cref="Sliver"/>.</summary>
    public static double Area(Vector3 a, Vector3 b, Vector3 c) =>
        Vector3.Cross(b - a, c - a).Length() / 2 + Sliver * MathF.Max((b - a).LengthSquared(), (c - a).LengthSquared());

    /// <summary>The direction in the world along which x (0), y (1) or the depth (3) grows in clip space.</summary>
    private Vector3 ClipAxis(int column) => new(toClip[0, column], toClip[1, column], toClip[2, column]);

    /// <summary>
    /// How many screens a surface covers if all of it lies at the nearest point of its bounds. On average, a body shows a quarter of its
    /// surface.
    /// </summary>
    private double EstimateFromArea(in Bounds bounds, double area)
    {
        var nearestDepth = Vector3.Dot(depthAxis, bounds.center) + toClip.M44 - Vector3.Dot(Vector3.Abs(depthAxis), bounds.extents);
        return nearestDepth > 0 ? area / 4 * zoom / nearestDepth / nearestDepth : double.PositiveInfinity;
    }

    /// <summary>How many screens a mesh covers, judged by a sample: one random triangle out of every few that follow each other.</summary>
    /// <param name="corners">The indices of the triangles' corners. In broken meshes, some have no vertex.</param>
    private static double EstimateFromTriangles<T>(
        ReadOnlySpan<T> vertices, ReadOnlySpan<int> corners, Func<T, Vector3> positionOf, in Matrix4x4 toClip)
    {
        var stride = Math.Clamp(corners.Length / 3 / MinSamples, 1, MaxStride);
        var random = (uint)sampleSeed;
        var screens = 0.0;
        Span<Vector4> inClip = stackalloc Vector4[3];
        for (var first = 0; (first + stride) * 3 <= corners.Length; first += stride)
        {
            // A linear congruential generator: quick, and random enough to pick triangles.
            random = random * 1664525 + 1013904223;
            var triangle = first + (int)(random >> 16) % stride;
            for (var i = 0; i < 3; i++)
            {
                var corner = corners[triangle * 3 + i];
                inClip[i] = (uint)corner < vertices.Length ? Vector4.Transform(positionOf(vertices[corner]), toClip) : default;
            }

            screens += CoveredFraction(inClip[0], inClip[1], inClip[2]);
        }

        // On average, half of the triangles face away from the view and aren't drawn.
        return screens * stride / 2;
    }

    /// <summary>The fraction of the screen that a triangle covers. Its corners are in clip space.</summary>
    private static double CoveredFraction(Vector4 a, Vector4 b, Vector4 c)
    {
        // A triangle is out of sight if all its corners lie beyond the same side of the screen, or behind the camera (W is the depth).
        var leastBeyond = Vector4.Min(Beyond(a), Vector4.Min(Beyond(b), Beyond(c)));
        var isBeside = Vector4.GreaterThanAny(leastBeyond, Vector4.Zero);
        var isBehind = a.W <= 0 && b.W <= 0 && c.W <= 0;
        if (isBeside || isBehind) return 0;

        // If the triangle reaches behind the camera, it may cover everything.
        if (a.W <= 0 || b.W <= 0 || c.W <= 0) return 1;
        return double.MinNumber(Area(OnScreen(a), OnScreen(b), OnScreen(c)) / 4, 1);

        // How far a corner lies beyond the right, left, upper and lower side.
        static Vector4 Beyond(Vector4 position) => new Vector4(position.X, -position.X, position.Y, -position.Y) - new Vector4(position.W);
        static Vector3 OnScreen(Vector4 position) => new(position.X / position.W, position.Y / position.W, 0);
    }

    /// <summary>Takes screens from what is left for this picture.</summary>
    /// <returns>False if they are too many, and the thing must be left out.</returns>
    private bool TryAddScreens(in Bounds bounds, double screens)
    {
        if (screens <= screensLeft * MaxFraction)
        {
            screensLeft -= (float)screens;
            return true;
        }

        IsExceeded = true;
        if (warnedIn != SceneManager.Active.Id)
            EngineLog.Warning($"Too much lies before the camera or a light; what is at {bounds.center} is left out there.");
        warnedIn = SceneManager.Active.Id;
        return false;
    }
}
