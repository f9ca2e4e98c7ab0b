using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>
/// A picture on the track. An author projects it once onto what lies below; the level keeps the result, so that nothing is projected
/// while it loads.
/// </summary>
public sealed class Decal : RebuiltPiece
{
    /// <summary>Whether the picture follows the surface below. Otherwise it is flat.</summary>
    private bool project;

    [BuilderField][field: Stored] public Vector2 Uvs { get; set => Change(ref field, value); } = Vector2.One;

    /// <summary>The number of cells along x and z when the picture is projected.</summary>
    [BuilderField][field: Stored] public Vector2 Resolution { get; set => Change(ref field, value); } = new(16, 16);

    /// <summary>The distance kept from the surface.</summary>
    [BuilderField][field: Stored] public float Offset { get; set => Change(ref field, value); } = 0.01f;

    /// <summary>The positions of the mesh's vertices after the last change.</summary>
    [BuilderField][field: Stored] public Vector3[] Cache { get; set; } = [];

    public override void OnLoaded()
    {
        Loaded = true;
        LoadBuild();
    }

    private void LoadBuild()
    {
        if (CachedCells is { } cells) BuildFromCache(cells);
        else Build();
    }

    private void BuildFromCache(Vector2 cells)
    {
        if (LevelBudget.Current.TryChangeReservation(this, BudgetKind.Triangles, 2 * cells.x * cells.y))
            Show(Patch.Build(cells, Uvs, (_, index) => Cache[index]));
    }

    /// <summary>The number of cells for which the cache was made; null if it fits no grid.</summary>
    private Vector2? CachedCells
    {
        get
        {
            // A picture that isn't projected is a single cell, with four corners.
            var cells = Cache.Length == 4 ? Vector2.One : Steps.LimitRays(Resolution);
            var pointCount = ((int)cells.x + 1) * ((int)cells.y + 1);
            return Cache.Length == pointCount ? cells : null;
        }
    }

    [BuilderAction]
    public void Project()
    {
        project = true;
        Build();
    }

    [BuilderAction]
    public void Reset()
    {
        project = false;
        Build();
    }

    public override void Build()
    {
        var cells = project ? Steps.LimitRays(Resolution) : Vector2.One;
        var mesh = Patch.Build(cells, Uvs, GetPosition);
        Show(mesh);
        Cache = [.. mesh.Vertices];
    }

    private void Show(Mesh mesh) => GetComponent<MeshFilter>()!.Mesh = mesh;

    /// <param name="placeInSquare">From 0 to 1 along both sides.</param>
    private Vector3 GetPosition(Vector2 placeInSquare, int index)
    {
        var point = new Vector3(placeInSquare.x, Patch.Lift, placeInSquare.y);
        return project && Patch.TryFindSurfaceBelow(Transform, point, out var hit)
            ? Transform.InverseTransformPoint(hit.Point + hit.Normal * Offset)
            : point;
    }
}
