using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>
/// A piece of track whose mesh follows from its parameters. Pieces with equal parameters share one mesh, which nobody may change
/// afterwards.
/// </summary>
public abstract class ProceduralBase : Component
{
    /// <summary>How much the texture coordinates grow per unit of length, at a scale of 1.</summary>
    protected const float UvPerUnit = 0.25f;

    private const float SnapStep = 0.001f;
    private const float SnapReach = 0.0001f;

    /// <summary>Meshes up to this size are free, so that a level keeps its floor even if its budget is used up.</summary>
    private const int MaxFreeTriangles = 12;

    /// <summary>
    /// For each type of piece, when a mesh last exceeded the budget. The size of a mesh is only known after building it, which takes time,
    /// so no more pieces of that type are built in the same frame.
    /// </summary>
    private static readonly Dictionary<Type, (WeakReference Budget, long Frame)> lastRefusals = [];

    private byte[]? builtKey;

    protected abstract Mesh generateMesh();

    /// <summary>All values that the mesh depends on, always in the same order.</summary>
    protected abstract IEnumerable<object> GetMeshParams();

    /// <summary>Passes a new mesh to the components that draw the piece and collide with it.</summary>
    protected abstract void setMesh(Mesh mesh);

    /// <summary>Updates the piece's mesh if its parameters have changed.</summary>
    public void Build()
    {
        var key = Fingerprint.GetObjectsBytes([GetType().Name, .. GetMeshParams()]);
        var mesh = FindOrMake(key);
        if (mesh is null)
        {
            // The mesh exceeds the level's budget. A piece that was built before keeps its old mesh. A new piece gets an empty one:
            // otherwise, a copy would show the mesh of its original without a share of the budget.
            if (builtKey is null) ShowAndCollide(new Mesh());
            return;
        }

        // Skip setMesh() if nothing has changed. This happens often, because loading the scale of a parent calls Build() for all pieces
        // below it.
        if (Fingerprint.Comparer.Equals(builtKey, key) && GetComponent<MeshFilter>()?.SharedMesh == mesh) return;
        setMesh(mesh);
        builtKey = key;
    }

    /// <summary>Returns the mesh from the cache or builds it. Returns null if it exceeds the level's budget.</summary>
    private Mesh? FindOrMake(byte[] key)
    {
        var budget = LevelBudget.Current;
        var mesh = MeshCache.Find(key);
        if (mesh is null && WasTypeRefusedThisFrame(budget))
        {
            budget.ReportLeftOut(BudgetKind.Triangles, SceneObject.Name);
            return null;
        }

        mesh ??= MeshCache.Add(key, snapVertices(generateMesh()));
        if (mesh.TriangleCount <= MaxFreeTriangles)
        {
            budget.Release(this, BudgetKind.Triangles);
            return mesh;
        }

        if (budget.TryChangeReservation(this, BudgetKind.Triangles, mesh.TriangleCount, SceneObject.Name)) return mesh;
        lastRefusals[GetType()] = (new WeakReference(budget), Clock.Frame);
        return null;
    }

    private bool WasTypeRefusedThisFrame(LevelBudget budget) =>
        lastRefusals.TryGetValue(GetType(), out var last) && last.Budget.Target == budget && last.Frame == Clock.Frame;

    protected override void Start() => Build();

    /// <summary>Uses the same mesh to draw the piece and to collide with it, as most pieces do.</summary>
    protected void ShowAndCollide(Mesh mesh)
    {
        if (GetComponent<MeshFilter>() is { } filter) filter.SharedMesh = mesh;
        if (GetComponent<Engine.Physics.MeshCollider>() is { } collider) collider.Mesh = mesh;
    }

    /// <summary>Removes rounding errors from the coordinates, so that pieces meet without a gap.</summary>
    private static Mesh snapVertices(Mesh mesh)
    {
        mesh.Vertices = Array.ConvertAll(mesh.Vertices, vertex => vertex.Snap(SnapStep, SnapReach));
        return mesh;
    }

    /// <summary>Builds a mesh over a grid of w by h points.</summary>
    /// <param name="smoothW">Whether neighbouring cells along the width share vertices and look like one bent surface.</param>
    /// <param name="wrapW">Joins the last column to the first. Ignored if <paramref name="smoothW"/> is false.</param>
    /// <param name="adjustNormals">Averages the normals where columns or rows are joined, so that no edge is visible there.</param>
    public static Mesh GenerateGrid(
        Func<int, int, VertexResult> getVertex, int w, int h, bool smoothW, bool smoothH, bool wrapW, bool wrapH,
        bool clockWise, bool adjustNormals) =>
        new GridMesh(getVertex, w, h, wrapW && smoothW, wrapH && smoothH, clockWise).Build(smoothW, smoothH, adjustNormals);

    /// <summary>Shows the meshes as one, with a submesh for each, and returns them so that they can be combined further.</summary>
    public Mesh[] Combine(Mesh[] meshes)
    {
        SceneObject.GetOrAddComponent<MeshFilter>().SharedMesh = MeshParts.AsSubMeshes(meshes);
        return [.. meshes];
    }
}
