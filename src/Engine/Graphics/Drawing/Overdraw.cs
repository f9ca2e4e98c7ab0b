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
    private const float MostScreens = 400;

    /// <summary>No thing may take more than this fraction of the screens left, so that large things are dropped first.</summary>
    private const float LargestShare = 0.25f;

    /// <summary>In screens. Things that can't cover more are judged by their area alone, all others by where their triangles are.</summary>
    private const float Modest = 2;

    private const float CostlyTimes = 8;
    private const float CostlyCall = 0.1f;

    /// <summary>The least width that a triangle counts with, as a fraction of its length: even a mere line takes time to draw.</summary>
    private const float Sliver = 0.005f;

    /// <summary>Large meshes are judged by a sample: this many triangles or more, and at least one in <see cref="WidestStride"/>.</summary>
    private const int FewestSamples = 128;
    private const int WidestStride = 16;

    /// <summary>Picks the triangles of the sample, differently at each start, so that no level can hide large ones between them.</summary>
    private static readonly int lot = Random.Shared.Next();

    private static int reportedIn;

    private Matrix4x4 toClip;
    private Vector3 depthAxis;

    /// <summary>How many screens a square unit covers at a depth of 1.</summary>
    private float zoom;
    private float left;

    /// <summary>Something was left out of this picture.</summary>
    public bool IsExceeded { get; private set; }

    public void Begin(in Frustum seen)
    {
        toClip = seen.ToClip;
        depthAxis = Axis(3);
        zoom = Axis(0).Length() * Axis(1).Length() / 4;
        left = MostScreens;
        IsExceeded = false;
    }

    /// <summary>For effects, which are taken to fill their bounds once.</summary>
    public bool Allows(in Bounds bounds)
    {
        var size = bounds.Size;
        var surface = 2 * ((double)size.x * size.y + (double)size.y * size.z + (double)size.z * size.x);
        return Take(bounds, double.MinNumber(Guess(bounds, surface), 1));
    }

    /// <param name="isCostly">Whether it has a shader of its own: both sides are then drawn, twice, with a call for each thing.</param>
    public bool Allows(in Bounds bounds, Mesh mesh, in Matrix4x4 toWorld, bool isCostly = false)
    {
        var screens = Screens(bounds, mesh, toWorld);
        return Take(bounds, isCostly ? screens * CostlyTimes + CostlyCall : screens);
    }

    private double Screens(in Bounds bounds, Mesh mesh, in Matrix4x4 toWorld)
    {
        var stretch = MathF.Max(toWorld.X.LengthSquared(), MathF.Max(toWorld.Y.LengthSquared(), toWorld.Z.LengthSquared()));
        var screens = Guess(bounds, mesh.Area * stretch);
        if (screens <= Modest) return screens;

        screens = 0;
        for (var part = 0; part < mesh.SubMeshCount; part++)
            screens += Count<Maths.Vector3>(mesh.Vertices, mesh.GetTriangles(part), static place => place, toWorld * toClip);
        return screens;
    }

    public bool Allows(StageBatch batch, StageGeometry stage)
    {
        var screens = Guess(batch.Bounds, batch.Area);
        if (screens <= Modest) return Take(batch.Bounds, screens);

        var corners = CollectionsMarshal.AsSpan(stage.Indices).Slice(batch.Start, batch.Count);
        var vertices = CollectionsMarshal.AsSpan(stage.Vertices);
        return Take(batch.Bounds, Count<SurfaceVertex>(vertices, corners, static vertex => vertex.Position, toClip));
    }

    /// <summary>A triangle's area, and a little more for its length; see <see cref="Sliver"/>.</summary>
    public static double Area(Vector3 a, Vector3 b, Vector3 c) =>
        Vector3.Cross(b - a, c - a).Length() / 2 + Sliver * MathF.Max((b - a).LengthSquared(), (c - a).LengthSquared());

    private Vector3 Axis(int column) => new(toClip[0, column], toClip[1, column], toClip[2, column]);

    /// <summary>
    /// How many screens a surface covers if all of it lies at the nearest point of its bounds. On average, a body shows a quarter of its
    /// surface.
    /// </summary>
    private double Guess(in Bounds bounds, double area)
    {
        var depth = Vector3.Dot(depthAxis, bounds.center) + toClip.M44 - Vector3.Dot(Vector3.Abs(depthAxis), bounds.extents);
        return depth > 0 ? area / 4 * zoom / depth / depth : double.PositiveInfinity;
    }

    private static double Count<T>(ReadOnlySpan<T> vertices, ReadOnlySpan<int> corners, Func<T, Vector3> place, in Matrix4x4 toClip)
    {
        var stride = Math.Clamp(corners.Length / 3 / FewestSamples, 1, WidestStride);
        var dice = (uint)lot;
        var screens = 0.0;
        Span<Vector4> seen = stackalloc Vector4[3];
        for (var first = 0; (first + stride) * 3 <= corners.Length; first += stride)
        {
            dice = dice * 1664525 + 1013904223;
            var at = (first + (int)(dice >> 16) % stride) * 3;
            for (var i = 0; i < 3; i++)
                seen[i] = (uint)corners[at + i] < vertices.Length ? Vector4.Transform(place(vertices[corners[at + i]]), toClip) : default;
            screens += Share(seen[0], seen[1], seen[2]);
        }

        // On average, half of the triangles face away from the view and aren't drawn.
        return screens * stride / 2;
    }

    /// <summary>The fraction of the screen that a triangle covers. Its corners are in clip space.</summary>
    private static double Share(Vector4 a, Vector4 b, Vector4 c)
    {
        var beyond = Vector4.Min(Beyond(a), Vector4.Min(Beyond(b), Beyond(c)));
        if (Vector4.GreaterThanAny(beyond, Vector4.Zero) || (a.W <= 0 && b.W <= 0 && c.W <= 0)) return 0;
        if (a.W <= 0 || b.W <= 0 || c.W <= 0) return 1;
        return double.MinNumber(Area(OnScreen(a), OnScreen(b), OnScreen(c)) / 4, 1);

        static Vector4 Beyond(Vector4 place) => new Vector4(place.X, -place.X, place.Y, -place.Y) - new Vector4(place.W);
        static Vector3 OnScreen(Vector4 place) => new(place.X / place.W, place.Y / place.W, 0);
    }

    private bool Take(in Bounds bounds, double screens)
    {
        if (screens <= left * LargestShare)
        {
            left -= (float)screens;
            return true;
        }

        IsExceeded = true;
        if (reportedIn != SceneManager.Active.Id)
            EngineLog.Warning($"Too much lies before the camera or a light; what is at {bounds.center} is left out there.");
        reportedIn = SceneManager.Active.Id;
        return false;
    }
}
