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

    /// <summary>In triangles. Pieces of this size or less are free, so a level keeps its floor even if the budget is used up.</summary>
    private const int PlainBox = 12;

    /// <summary>
    /// The size of a mesh is only known once it is made. After a mesh that didn't fit the budget, no more pieces of its type are tried in
    /// the same frame.
    /// </summary>
    private static readonly Dictionary<Type, (WeakReference Budget, long Frame)> refusals = [];

    private byte[]? built;

    protected abstract Mesh generateMesh();

    /// <summary>All values that the mesh depends on, always in the same order.</summary>
    protected abstract IEnumerable<object> GetMeshParams();

    /// <summary>Puts the mesh on the piece.</summary>
    protected abstract void setMesh(Mesh mesh);

    /// <summary>Gives the piece the mesh for its present parameters, unless it already has it.</summary>
    public void Build()
    {
        var key = Fingerprint.GetObjectsBytes([GetType().Name, .. GetMeshParams()]);
        var mesh = FindOrMake(key);
        if (mesh is null)
        {
            // A copy still has the mesh of its original, for which there is no room either.
            if (built is null) ShowAndCollide(new Mesh());
            return;
        }

        // Loading a parent's scale calls Build on every piece below it, and most of them have nothing to do.
        if (Fingerprint.Comparer.Equals(built, key) && GetComponent<MeshFilter>()?.SharedMesh == mesh) return;
        setMesh(mesh);
        built = key;
    }

    /// <summary>Null if the level has no room for the piece. A piece that is being edited then keeps its old mesh.</summary>
    private Mesh? FindOrMake(byte[] key)
    {
        var budget = LevelBudget.Current;
        var mesh = MeshCache.Find(key);
        if (mesh is null && WasRefusedInThisFrame(budget))
        {
            budget.ReportLeftOut(BudgetKind.Triangles, SceneObject.Name);
            return null;
        }

        mesh ??= MeshCache.Add(key, snapVertices(generateMesh()));
        if (mesh.TriangleCount <= PlainBox)
        {
            budget.GiveBack(this, BudgetKind.Triangles);
            return mesh;
        }

        if (budget.TryReserveOrKeep(this, BudgetKind.Triangles, mesh.TriangleCount, SceneObject.Name)) return mesh;
        refusals[GetType()] = (new WeakReference(budget), Clock.Frame);
        return null;
    }

    private bool WasRefusedInThisFrame(LevelBudget budget) =>
        refusals.TryGetValue(GetType(), out var last) && last.Budget.Target == budget && last.Frame == Clock.Frame;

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

    /// <summary>A mesh over a grid of w by h points.</summary>
    /// <param name="smoothW">Shares corners along the width; otherwise each strip is flat.</param>
    /// <param name="wrapW">Joins the last column to the first, where the width is smooth.</param>
    /// <param name="adjustNormals">Gives both sides of a joined seam the same normals, so that the seam isn't visible.</param>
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
