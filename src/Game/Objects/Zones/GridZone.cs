using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Fills its unit square with a grid of tiles: copies of other blocks, taken in turn and scaled to fit their cells.</summary>
public sealed class GridZone : Component
{
    /// <summary>A pattern width that lets the pattern continue from one row into the next.</summary>
    private const int RunsOn = -1;

    /// <summary>A copy already has its tiles. If it built them again, two grids that use each other as tiles would never finish.</summary>
    [Stored] private bool built;

    /// <summary>The blocks to copy. Null leaves a hole.</summary>
    [field: Stored] public SceneObject?[] Pattern { get; set; } = [];

    /// <summary>How many entries of the pattern belong to one row.</summary>
    [field: Stored] public int PatternWidth { get; set; } = RunsOn;

    /// <summary>Columns and rows.</summary>
    [field: Stored] public Vector2 Size { get; set; }

    /// <summary>How far the grid drops over its whole width, and over its whole length.</summary>
    [field: Stored] public Vector2 Slope { get; set; }

    protected override void Start()
    {
        if (!built) Build();
    }

    public void Build()
    {
        built = true;
        while (Transform.ChildCount > 0) DestroyNow(Transform.GetChild(Transform.ChildCount - 1).SceneObject);
        default(BlockWeight).DrawFor(this);
        if (Pattern.Length == 0 || PatternWidth is 0 or < RunsOn || !(Size.x > 0 && Size.y > 0) || !DrawTiles()) return;

        for (var row = 0; row < Size.y; row++)
            for (var column = 0; column < Size.x; column++)
                if (TileAt(column, row) is { } tile) Lay(tile, column, row);
    }

    /// <summary>In the level's budget, every cell counts as the heaviest block of the pattern.</summary>
    private bool DrawTiles()
    {
        var weights = Pattern.Distinct().Select(tile => tile == null ? new BlockWeight(1) : BlockWeight.Of(tile!));
        return BlockWeight.Heaviest(weights).Times(Math.Ceiling(Size.x) * Math.Ceiling(Size.y)).TryDrawFor(this, Name);
    }

    private SceneObject? TileAt(int column, int row)
    {
        var index = PatternWidth == RunsOn ? column + row * (int)Size.x : column % PatternWidth + (long)row * PatternWidth;
        var tile = Pattern[index % Pattern.Length];
        if (tile == null) return null;
        if (!Transform.IsChildOf(tile!.Transform)) return tile;

        EngineLog.Error($"can't use [{tile.Name}] as a tile: the grid is part of it.", this);
        return null;
    }

    private void Lay(SceneObject source, int column, int row)
    {
        var tile = Copies.Make(source);
        tile.Transform.SetPositionAndRotation(Vector3.Zero, Quaternion.Identity);
        var (size, middle) = Measure(tile);

        // The grid makes its tiles anew, so they lose the components that would store them in the level or offer their values to a group.
        foreach (var part in tile.GetComponentsInChildren<Component>(includeInactive: true))
            if (part is Block or ExposeFragment) DestroyNow(part);

        // The blocks of the pattern may be hidden at the start of the level, but their copies must be visible.
        DestroyNow(tile.GetComponent<EnableOnTrigger>());

        var at = tile.Transform;
        at.SetParent(Transform, keepWorld: false);
        at.LocalScale = new Vector3(1 / (Size.x * size.x), 1, 1 / (Size.y * size.z));
        at.LocalRotation = Quaternion.Identity;
        var fall = Slope.x * column / Size.x + Slope.y * row / Size.y;
        var corner = new Vector3((column + 0.5f) / Size.x, size.y / 2 - fall, -(row + 0.5f) / Size.y);
        at.LocalPosition = corner - Vector3.Scale(middle, at.LocalScale);
    }

    /// <summary>The tile's unscaled bounds. Without a collider, those of its renderers count. A width of 0 becomes 1.</summary>
    private static (Vector3 Size, Vector3 Middle) Measure(SceneObject tile)
    {
        var bounds = tile.GetCompositeColliderBounds();
        var scale = tile.Transform.LocalScale;
        if (bounds.Size == Vector3.Zero) bounds = tile.GetCompositeRendererBounds();
        var size = bounds.Size.Divide(scale);
        return (new Vector3(Width(size.x), size.y, Width(size.z)), bounds.center.Divide(scale));

        static float Width(float width) => MathF.Abs(width) > 1e-4f ? width : 1;
    }
}
