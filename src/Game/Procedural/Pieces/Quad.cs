using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>A flat square without thickness that can drape itself over what lies below.</summary>
public sealed class Quad : RebuiltPiece
{
    /// <summary>The cost of a draped cell, in triangles: its own two, and as much again for casting rays to the ground.</summary>
    private const int DrapedCell = 4;

    [BuilderField][field: Stored] public Vector2 Uvs { get; set => Change(ref field, value); } = Vector2.One;

    /// <summary>Whether the square is draped over what lies below it.</summary>
    [BuilderField][field: Stored] public bool Project { get; set => Change(ref field, value); }

    /// <summary>The number of cells along x and z if <see cref="Project"/> is set.</summary>
    [BuilderField][field: Stored] public Vector2 Resolution { get; set => Change(ref field, value); } = new(16, 16);

    public override void OnLoaded()
    {
        base.OnLoaded();

        // Draped again when the whole level is loaded: until then the ground may be missing, and parents aren't in their places yet.
        if (GetComponent<AutoBindFragment>() is { } fragment) fragment.OnLoadedEvent += Drape;
    }

    private void Drape()
    {
        if (Project && IsAlive) Build();
    }

    public override void Build()
    {
        var cells = Project ? Steps.LimitRays(Resolution) : Vector2.One;
        if (LevelBudget.Current.TryChangeReservation(this, BudgetKind.Triangles, cells.x * cells.y * (Project ? DrapedCell : 2)))
            GetComponent<MeshFilter>()!.Mesh = Patch.Build(cells, Uvs, GetPosition);
    }

    /// <param name="placeInSquare">From 0 to 1 along both sides.</param>
    private Vector3 GetPosition(Vector2 placeInSquare, int index)
    {
        var point = new Vector3(placeInSquare.x, Patch.Lift, placeInSquare.y);
        return Project && Patch.TryFindSurfaceBelow(Transform, point, out var hit)
            ? Transform.InverseTransformPoint(hit.Point) + Vector3.Up * Patch.Lift
            : point;
    }
}
