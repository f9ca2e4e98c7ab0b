using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>Simulates cloth with Verlet integration. The <see cref="MeshFilter"/> on the same object displays it.</summary>
public sealed class ClothSheet : Component
{
    private const int IterationsPerStep = 12;
    private const float Damping = 0.985f;

    /// <summary>In each step, the gust changes by this fraction towards a new random acceleration.</summary>
    private const float GustChange = 0.1f;

    /// <summary>Amplifies the random accelerations. Otherwise, the gusts would be too weak, as successive ones mostly cancel out.</summary>
    private const float RandomFactor = 3;

    /// <summary>Minimum distance between the sheet and the spheres that push it.</summary>
    private const float Skin = 0.04f;

    /// <summary>Beyond this distance from its object, the sheet counts as blown away and is no longer simulated.</summary>
    private const float MaxDistanceFromObject = 300;

    private Vector3[] restPositions = [], positions = [], lastPositions = [];
    private float[] maxDistances = [];

    /// <summary>Pairs of vertices that keep their distance.</summary>
    private (int A, int B, float Length)[] links = [];
    private SeededRandom random = new(1);
    private Vector3 gust;

    /// <summary>Constant acceleration in addition to <see cref="Weight"/>.</summary>
    public Vector3 ExternalAcceleration;

    /// <summary>Approximate maximum strength of the gusts along each axis.</summary>
    public Vector3 RandomAcceleration;

    public Vector3 Weight = new(0, -20, 0);

    /// <summary>The only colliders that push the sheet.</summary>
    public List<SphereCollider> Spheres = [];

    /// <summary>Restarts the simulation with the given mesh as the resting shape.</summary>
    /// <param name="maxDistances">Maximum distance of each vertex from its resting position. 0 pins the vertex.</param>
    public void Hang(Mesh sheet, float[] maxDistances)
    {
        restPositions = sheet.Vertices;
        this.maxDistances = maxDistances;
        random = new SeededRandom(1);

        // Without positions, the next step calls PlaceInWorld, which also sets the lengths of the links.
        positions = [];
        links = [.. FindLinks(sheet).Distinct().Select(link => (link.A, link.B, 0f))];
        GetComponent<MeshFilter>()!.Mesh = WithBack(sheet);
    }

    /// <summary>Initialises the world positions. Called by the first step, because the object may still be moved before.</summary>
    private void PlaceInWorld()
    {
        positions = Array.ConvertAll(restPositions, Transform.TransformPoint);
        lastPositions = [.. positions];
        foreach (ref var link in links.AsSpan()) link.Length = Vector3.Distance(positions[link.A], positions[link.B]);
    }

    /// <summary>Adds a back side: copies of all vertices, and triangles with reversed corner order, so that they face backwards.</summary>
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
    /// Returns the edges of all triangles, shared ones twice. Also links the opposite corners of adjacent triangles, so that the sheet
    /// doesn't crumple.
    /// </summary>
    private static IEnumerable<(int A, int B)> FindLinks(Mesh mesh)
    {
        var oppositeCorners = new Dictionary<(int, int), int>();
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
                if (oppositeCorners.TryGetValue(edge, out var other)) yield return (Math.Min(c, other), Math.Max(c, other));
                else oppositeCorners[edge] = c;
            }
        }
    }

    /// <summary>Moves all vertices freely, and then iteratively corrects them for links, spheres and pinned vertices.</summary>
    protected override void PhysicsStep()
    {
        if (restPositions.Length == 0) return;
        if (positions.Length == 0) PlaceInWorld();

        // Any vertex will do to measure the distance of the whole sheet.
        var isBlownAway = Vector3.Distance(positions[0], Transform.Position) > MaxDistanceFromObject;
        if (isBlownAway) return;

        MoveFreely();
        for (var iteration = 0; iteration < IterationsPerStep; iteration++)
        {
            foreach (var (a, b, length) in links) RestoreLength(a, b, length);
            foreach (var sphere in Spheres)
                if (sphere.IsAlive) PushOut(sphere);
            KeepNearRest();
        }
    }

    /// <summary>Verlet integration: moves each vertex by its previous movement and the acceleration, ignoring all constraints.</summary>
    private void MoveFreely()
    {
        var randomDirection = new Vector3(random.Range(-1, 1), random.Range(-1, 1), random.Range(-1, 1));
        gust = Vector3.Lerp(gust, Vector3.Scale(randomDirection, RandomAcceleration) * RandomFactor, GustChange);
        var move = (Weight + ExternalAcceleration + gust) * (Clock.StepLength * Clock.StepLength);
        for (var i = 0; i < positions.Length; i++)
        {
            var position = positions[i];
            positions[i] += (position - lastPositions[i]) * Damping + move;
            lastPositions[i] = position;
        }
    }

    /// <summary>Moves two linked vertices so that the link has its original length again.</summary>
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

    /// <summary>Keeps each vertex within its maximum distance from its resting position.</summary>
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

        // The mesh has each vertex twice, for the front and the back.
        var localPositions = Array.ConvertAll(positions, Transform.InverseTransformPoint);
        mesh.Vertices = [.. localPositions, .. localPositions];
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
    }
}
