using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Fills its unit square with a grid of tiles: copies of other blocks, taken in turn and scaled to fit their cells.</summary>
public sealed class GridZone : Component
{
    /// <summary>A pattern of this width isn't divided into rows: each row of the grid continues where the previous one ended.</summary>
    private const int Continuous = -1;

    /// <summary>Narrower tiles count as flat, and can't be scaled to fit a cell.</summary>
    private const float MinTileWidth = 1e-4f;

    /// <summary>A copy already has its tiles. If it built them again, two grids that use each other as tiles would never finish.</summary>
    [Stored] private bool built;

    /// <summary>The blocks to copy. Null leaves a hole.</summary>
    [field: Stored] public SceneObject?[] Pattern { get; set; } = [];

    /// <summary>The number of entries in one row of the pattern.</summary>
    [field: Stored] public int PatternWidth { get; set; } = Continuous;

    /// <summary>The number of columns and rows.</summary>
    [field: Stored] public Vector2 Size { get; set; }

    /// <summary>How far the grid drops over its whole width, and over its whole length.</summary>
    [field: Stored] public Vector2 Slope { get; set; }

    protected override void Start()
    {
        if (!built) Build();
    }

    /// <summary>Replaces all tiles by new ones.</summary>
    public void Build()
    {
        built = true;
        while (Transform.ChildCount > 0) DestroyNow(Transform.GetChild(Transform.ChildCount - 1).SceneObject);

        // Reserving an empty weight releases the old tiles' share of the level's budget.
        var nothing = default(BlockWeight);
        nothing.ReserveFor(this);

        var hasPattern = Pattern.Length > 0 && PatternWidth is Continuous or > 0;
        var hasCells = Size.x > 0 && Size.y > 0;
        if (!hasPattern || !hasCells || !TryReserveBudget()) return;

        for (var row = 0; row < Size.y; row++)
            for (var column = 0; column < Size.x; column++)
                if (TileAt(column, row) is { } tile) LayCopy(tile, column, row);
    }

    /// <summary>In the level's budget, every cell counts as the heaviest block of the pattern.</summary>
    private bool TryReserveBudget()
    {
        var weights = Pattern.Distinct().Select(tile => tile == null ? new BlockWeight(1) : BlockWeight.Of(tile!));
        return BlockWeight.Heaviest(weights).Times(Math.Ceiling(Size.x) * Math.Ceiling(Size.y)).TryReserveFor(this, Name);
    }

    /// <summary>The block to copy for a cell, or null for a hole.</summary>
    private SceneObject? TileAt(int column, int row)
    {
        // PatternWidth may be any number from a level file, so its product needs a long. Size is limited by the level's budget.
        long index = PatternWidth == Continuous
            ? column + row * (int)Size.x
            : column % PatternWidth + (long)row * PatternWidth;

        // The pattern starts again after its last entry.
        var tile = Pattern[index % Pattern.Length];
        if (tile == null) return null;
        if (!Transform.IsChildOf(tile!.Transform)) return tile;

        EngineLog.Error($"can't use [{tile.Name}] as a tile: the grid is part of it.", this);
        return null;
    }

    /// <summary>Copies a block and fits the copy into a cell. In the grid's local space, all cells together measure 1 x 1.</summary>
    private void LayCopy(SceneObject source, int column, int row)
    {
        var tile = Copies.Make(source);
        tile.Transform.SetPositionAndRotation(Vector3.Zero, Quaternion.Identity);
        var (tileSize, tileCenter) = Measure(tile);

        // The tiles are created again whenever the level is loaded, so they must not be saved as blocks of their own. If the original is a
        // group, the settings of its copy must not appear among those of a group that contains the grid.
        foreach (var part in tile.GetComponentsInChildren<Component>(includeInactive: true))
            if (part is Block or ExposeFragment) DestroyNow(part);

        // The blocks of the pattern may be hidden at the start of the level, but their copies must be visible.
        DestroyNow(tile.GetComponent<EnableOnTrigger>());

        var placed = tile.Transform;
        placed.SetParent(Transform, keepWorld: false);

        // A cell measures 1 / Size in local space.
        placed.LocalScale = new Vector3(1 / (Size.x * tileSize.x), 1, 1 / (Size.y * tileSize.z));
        placed.LocalRotation = Quaternion.Identity;

        // The first cell is at the origin. Columns run along x, rows against z. The tiles stand on the grid and follow its slope.
        var drop = Slope.x * column / Size.x + Slope.y * row / Size.y;
        var cellCenter = new Vector3((column + 0.5f) / Size.x, tileSize.y / 2 - drop, -(row + 0.5f) / Size.y);
        placed.LocalPosition = cellCenter - Vector3.Scale(tileCenter, placed.LocalScale);
    }

    /// <summary>Returns the tile's unscaled bounds, from its colliders or else from its renderers. A width of 0 becomes 1.</summary>
    private static (Vector3 Size, Vector3 Center) Measure(SceneObject tile)
    {
        var bounds = tile.GetCompositeColliderBounds();
        var scale = tile.Transform.LocalScale;
        if (bounds.Size == Vector3.Zero) bounds = tile.GetCompositeRendererBounds();
        var size = bounds.Size.Divide(scale);
        return (new Vector3(WidthOrOne(size.x), size.y, WidthOrOne(size.z)), bounds.center.Divide(scale));

        static float WidthOrOne(float width) => MathF.Abs(width) > MinTileWidth ? width : 1;
    }
}
