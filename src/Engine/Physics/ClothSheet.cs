using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>A sheet that hangs and blows like cloth. The <see cref="MeshFilter"/> on the same object shows it.</summary>
public sealed class ClothSheet : Component
{
    private const int RoundsPerStep = 12;
    private const float Damping = 0.985f;

    /// <summary>
    /// In each step, the gust gets closer to a random acceleration by this fraction. The random accelerations mostly cancel each other out,
    /// so they have to be stronger than the gust.
    /// </summary>
    private const float GustChange = 0.1f;
    private const float GustStrength = 3;

    /// <summary>The distance that the sheet keeps from the spheres that push it.</summary>
    private const float Skin = 0.04f;

    /// <summary>A sheet whose first corner is farther than this from its object has blown away and is no longer simulated.</summary>
    private const float BlownAway = 300;

    private Vector3[] restPositions = [], positions = [], lastPositions = [];
    private float[] maxDistances = [];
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
        restPositions = sheet.Vertices;
        this.maxDistances = maxDistances;
        positions = [];
        random = new SeededRandom(1);

        // Their lengths are measured once the sheet is in the world.
        threads = [.. FindThreads(sheet).Distinct().Select(thread => (thread.A, thread.B, 0f))];
        GetComponent<MeshFilter>()!.Mesh = WithBack(sheet);
    }

    /// <summary>
    /// Puts the sheet into the world. This waits for the first step, because the object and its parents may still be moved before.
    /// </summary>
    private void PlaceInWorld()
    {
        positions = Array.ConvertAll(restPositions, Transform.TransformPoint);
        lastPositions = [.. positions];
        foreach (ref var thread in threads.AsSpan()) thread.Length = Vector3.Distance(positions[thread.A], positions[thread.B]);
    }

    /// <summary>
    /// Cloth is seen from both sides. The back has the same triangles with their corners in reverse order, which makes them face backwards.
    /// </summary>
    private static Mesh WithBack(Mesh sheet)
    {
        var triangles = sheet.Triangles;
        var frontCount = sheet.Vertices.Length;
        var back = new int[triangles.Length];
        for (var i = 0; i < back.Length; i++) back[i] = triangles[back.Length - 1 - i] + frontCount;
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
        var cornerAcross = new Dictionary<(int, int), int>();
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
                if (cornerAcross.TryGetValue(edge, out var other)) yield return (Math.Min(c, other), Math.Max(c, other));
                else cornerAcross[edge] = c;
            }
        }
    }

    /// <summary>
    /// Lets all points fall and blow freely, and then pulls them back until threads, spheres and fixed points are respected.
    /// </summary>
    protected override void PhysicsStep()
    {
        if (restPositions.Length == 0) return;
        if (positions.Length == 0) PlaceInWorld();
        if (Vector3.Distance(positions[0], Transform.Position) > BlownAway) return;
        MoveFreely();
        for (var round = 0; round < RoundsPerStep; round++)
        {
            foreach (var (a, b, length) in threads) RestoreLength(a, b, length);
            foreach (var sphere in Spheres)
                if (sphere.IsAlive) PushOut(sphere);
            KeepNearRest();
        }
    }

    /// <summary>Moves each vertex on by its last movement and by the acceleration, as if no threads held it.</summary>
    private void MoveFreely()
    {
        var randomDirection = new Vector3(random.Range(-1, 1), random.Range(-1, 1), random.Range(-1, 1));
        gust = Vector3.Lerp(gust, Vector3.Scale(randomDirection, RandomAcceleration) * GustStrength, GustChange);
        var move = (Weight + ExternalAcceleration + gust) * (Clock.StepLength * Clock.StepLength);
        for (var i = 0; i < positions.Length; i++)
        {
            var position = positions[i];
            positions[i] += (position - lastPositions[i]) * Damping + move;
            lastPositions[i] = position;
        }
    }

    /// <summary>Moves the ends of a thread until it has its length again.</summary>
    private void RestoreLength(int a, int b, float length)
    {
        var offset = positions[b] - positions[a];
        var distance = offset.Length;
        if (distance < 1e-6f) return;
        var move = offset * ((distance - length) / distance / 2);
        positions[a] += move;
        positions[b] -= move;
    }

    /// <summary>Moves the vertices inside a sphere to its surface.</summary>
    private void PushOut(SphereCollider sphere)
    {
        var bounds = sphere.Bounds;
        var (center, radius) = (bounds.center, bounds.extents.x + Skin);
        for (var i = 0; i < positions.Length; i++)
        {
            var offset = positions[i] - center;
            if (offset.LengthSquared < radius * radius) positions[i] = center + offset.Normalized * radius;
        }
    }

    /// <summary>Keeps each vertex within its greatest distance from its place in the resting sheet.</summary>
    private void KeepNearRest()
    {
        for (var i = 0; i < positions.Length; i++)
        {
            var hangsFree = maxDistances[i] == float.MaxValue;
            if (hangsFree) continue;
            var restPosition = Transform.TransformPoint(restPositions[i]);
            var offset = positions[i] - restPosition;
            if (offset.Length > maxDistances[i]) positions[i] = restPosition + offset.Normalized * maxDistances[i];
        }
    }

    protected override void Update()
    {
        if (positions.Length == 0) return;
        var mesh = GetComponent<MeshFilter>()!.Mesh;
        var localPositions = Array.ConvertAll(positions, Transform.InverseTransformPoint);
        mesh.Vertices = [.. localPositions, .. localPositions];
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
    }
}
