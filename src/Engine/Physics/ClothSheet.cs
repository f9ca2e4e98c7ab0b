using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>A sheet that hangs and blows like cloth. The <see cref="MeshFilter"/> on the same object shows it.</summary>
public sealed class ClothSheet : Component
{
    private const int Rounds = 12;
    private const float Damping = 0.985f;

    /// <summary>The distance that the sheet keeps from the spheres that push it.</summary>
    private const float Skin = 0.04f;

    /// <summary>A sheet whose first corner is farther than this from its object has blown away and is no longer simulated.</summary>
    private const float Lost = 300;

    private Vector3[] rest = [], places = [], before = [];
    private float[] reach = [];
    private (int A, int B, float Length)[] threads = [];
    private SeededRandom random = new(1);
    private Vector3 gust;

    /// <summary>A constant acceleration in addition to the sheet's own weight.</summary>
    public Vector3 ExternalAcceleration;

    /// <summary>Roughly how strong the gusts get along each axis.</summary>
    public Vector3 RandomAcceleration;

    public Vector3 Weight = new(0, -20, 0);

    /// <summary>The spheres that push the sheet away.</summary>
    public List<SphereCollider> Spheres = [];

    /// <summary>Starts over with the given mesh as the sheet in its resting shape.</summary>
    /// <param name="maxDistances">How far each vertex may get from its place in the mesh; 0 pins it.</param>
    public void Hang(Mesh sheet, float[] maxDistances)
    {
        rest = sheet.Vertices;
        reach = maxDistances;
        places = [];
        random = new SeededRandom(1);
        threads = [.. FindThreads(sheet).Distinct().Select(thread => (thread.A, thread.B, 0f))];
        GetComponent<MeshFilter>()!.Mesh = WithBack(sheet);
    }

    /// <summary>
    /// Puts the sheet into the world. This waits for the first step, because the object and its parents may still be moved before.
    /// </summary>
    private void Spread()
    {
        places = Array.ConvertAll(rest, Transform.TransformPoint);
        before = [.. places];
        foreach (ref var thread in threads.AsSpan()) thread.Length = Vector3.Distance(places[thread.A], places[thread.B]);
    }

    /// <summary>Cloth is seen from both sides.</summary>
    private static Mesh WithBack(Mesh sheet)
    {
        var triangles = sheet.Triangles;
        var count = sheet.Vertices.Length;
        var back = new int[triangles.Length];
        for (var i = 0; i < back.Length; i++) back[i] = triangles[back.Length - 1 - i] + count;
        return new Mesh
        {
            Vertices = [.. sheet.Vertices, .. sheet.Vertices],
            Normals = [.. sheet.Normals, .. sheet.Normals.Select(normal => -normal)],
            Uv = [.. sheet.Uv, .. sheet.Uv],
            Triangles = [.. triangles, .. back],
            Bounds = sheet.Bounds,
        };
    }

    /// <summary>
    /// The edges of all triangles and, so that the sheet doesn't crumple, the line across each pair of adjacent triangles.
    /// </summary>
    private static IEnumerable<(int A, int B)> FindThreads(Mesh mesh)
    {
        var opposite = new Dictionary<(int, int), int>();
        var triangles = mesh.Triangles;
        for (var i = 0; i + 2 < triangles.Length; i += 3)
        {
            for (var k = 0; k < 3; k++)
            {
                var a = triangles[i + k];
                var b = triangles[i + (k + 1) % 3];
                var c = triangles[i + (k + 2) % 3];
                var edge = (Math.Min(a, b), Math.Max(a, b));
                yield return edge;
                if (opposite.TryGetValue(edge, out var other)) yield return (Math.Min(c, other), Math.Max(c, other));
                else opposite[edge] = c;
            }
        }
    }

    protected override void PhysicsStep()
    {
        if (rest.Length == 0) return;
        if (places.Length == 0) Spread();
        if (Vector3.Distance(places[0], Transform.Position) > Lost) return;
        Blow();
        for (var round = 0; round < Rounds; round++)
        {
            foreach (var (a, b, length) in threads) Tighten(a, b, length);
            foreach (var sphere in Spheres)
                if (sphere.IsAlive) PushOut(sphere);
            Hold();
        }
    }

    private void Blow()
    {
        var wish = new Vector3(random.Range(-1, 1), random.Range(-1, 1), random.Range(-1, 1));
        gust = Vector3.Lerp(gust, Vector3.Scale(wish, RandomAcceleration) * 3, 0.1f);
        var push = (Weight + ExternalAcceleration + gust) * (Clock.StepLength * Clock.StepLength);
        for (var i = 0; i < places.Length; i++)
        {
            var last = places[i];
            places[i] += (last - before[i]) * Damping + push;
            before[i] = last;
        }
    }

    private void Tighten(int a, int b, float length)
    {
        var way = places[b] - places[a];
        var distance = way.Length;
        if (distance < 1e-6f) return;
        var move = way * ((distance - length) / distance / 2);
        places[a] += move;
        places[b] -= move;
    }

    private void PushOut(SphereCollider sphere)
    {
        var bounds = sphere.Bounds;
        var (center, radius) = (bounds.center, bounds.extents.x + Skin);
        for (var i = 0; i < places.Length; i++)
        {
            var way = places[i] - center;
            if (way.LengthSquared < radius * radius) places[i] = center + way.Normalized * radius;
        }
    }

    private void Hold()
    {
        for (var i = 0; i < places.Length; i++)
        {
            if (reach[i] == float.MaxValue) continue;
            var home = Transform.TransformPoint(rest[i]);
            var way = places[i] - home;
            if (way.Length > reach[i]) places[i] = home + way.Normalized * reach[i];
        }
    }

    protected override void Update()
    {
        if (places.Length == 0) return;
        var mesh = GetComponent<MeshFilter>()!.Mesh;
        var shown = Array.ConvertAll(places, Transform.InverseTransformPoint);
        mesh.Vertices = [.. shown, .. shown];
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
    }
}
