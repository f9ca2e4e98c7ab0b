using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Shell;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>
/// A floor that switches between patterns, in which some of its tiles are moved away. The tiles are the children of the block, row by row.
/// They blink before they move away.
/// </summary>
public sealed class SwitchGrid : Component
{
    private const float WarningTime = 0.9f;
    private const int Blinks = 3;
    private const float MaxBlink = 0.6f;
    private const float MaxDistance = 10_000;

    /// <summary>Sunken tiles are darkened. From above, they would otherwise look like tiles that balls can roll on.</summary>
    private const float SunkShade = 0.35f;

    private Tile[] tiles = [];
    private Beat? beat;
    private AudioSource soundCue = null!;
    private float glideTime;
    private int stateIndex;

    /// <param name="Tops">The tile's own materials for the surface on which balls roll. Empty if the tile never moves.</param>
    private readonly record struct Tile(Transform Transform, Vector3 Home, Material[] Tops, Color Color);

    /// <summary>The patterns, each by column and row. Where a pattern is true, the tile is moved away by <see cref="Distance"/>.</summary>
    [field: Stored] public List<bool[,]> States { get; set; } = [new bool[5, 5]];
    [field: Stored] public Ease Ease { get; set; } = Ease.Linear;
    [field: Stored] public float AnimationDuration { get; set; } = 1;
    [field: Stored] public float RestDuration { get; set; } = 1;
    [field: Stored] public Vector3 Distance { get; set; }

    public int Width => States is [{ } first, ..] ? first.GetLength(0) : 0;
    public int Height => States is [{ } first, ..] ? first.GetLength(1) : 0;

    /// <summary>The progress of the move from one pattern to the next, from 0 to 1. Setting it moves the tiles.</summary>
    public float Value
    {
        get;
        set
        {
            field = value;
            var distance = Distance.Clamp(-MaxDistance, MaxDistance);
            for (var i = 0; i < tiles.Length; i++)
                if (tiles[i].Transform.IsAlive) tiles[i].Transform.LocalPosition = tiles[i].Home + distance * FractionAway(i);
        }
    }

    public static Component Add(SceneObject block)
    {
        var grid = block.AddComponent<SwitchGrid>();
        block.AddComponent<SwitchGridFragment>().SwitchGrid = grid;
        return grid;
    }

    /// <summary>How far a tile has moved away, from 0 at its original position to 1 at the full <see cref="Distance"/>.</summary>
    private float FractionAway(int tile)
    {
        var before = IsAway(stateIndex, tile) ? 1 : 0;
        var after = IsAway(stateIndex + 1, tile) ? 1 : 0;
        return float.Lerp(before, after, Math.Clamp(Value, 0, 1));
    }

    /// <summary>Whether a pattern moves the tile away. Tiles outside the pattern stay in their place.</summary>
    private bool IsAway(int state, int tile)
    {
        var (row, column) = Math.DivRem(tile, Width);
        if (States[state % States.Count] is not { } pattern) return false;
        var isCovered = column < pattern.GetLength(0) && row < pattern.GetLength(1);
        return isCovered && pattern[column, row];
    }

    protected override void Start()
    {
        var cells = Width * Height;
        if (cells == 0) return;

        while (Transform.ChildCount > cells) DestroyNow(Transform.GetChild(Transform.ChildCount - 1).SceneObject);
        tiles = [.. Enumerable.Range(0, Transform.ChildCount).Select(PrepareTile)];
        soundCue = SceneObject.AddEffectSource(SoundManager.Instance?.ClickClack, near: 4);
        glideTime = Beat.ValidSeconds(AnimationDuration);
        beat = new Beat(glideTime + Beat.ValidSeconds(RestDuration));

        // Moves the tiles into the first pattern.
        Value = 0;
    }

    /// <summary>Stores the original position of a tile. If the patterns ever move it, also prepares it to move and to blink.</summary>
    private Tile PrepareTile(int index)
    {
        var tile = Transform.GetChild(index);
        var moves = Enumerable.Range(0, States.Count).Any(state => IsAway(state, index) != IsAway(0, index));
        if (!moves) return new Tile(tile, tile.LocalPosition, [], default);

        // Thanks to the Rigidbody, the tile's position is interpolated between physics steps, like that of the marbles on it.
        if (tile.GetComponent<Rigidbody>() is null) tile.SceneObject.AddComponent<Rigidbody>().IsKinematic = true;
        var renderers = tile.GetComponentsInChildren<MeshRenderer>();
        foreach (var renderer in renderers) renderer.KeepsMoving = true;

        var surface = renderers.FirstOrDefault()?.SharedMaterial;
        if (surface is null) return new Tile(tile, tile.LocalPosition, [], default);

        // A saw can cut a part out of the surface and fade it, so each part gets its own copy of the material. In a copied floor, the parts
        // already have such copies. Therefore, compare materials by name and colour.
        var tops = new List<Material>();
        foreach (var renderer in renderers)
        {
            var belongsToSurface = renderer.SharedMaterial is { } top
                && top.Name == surface.Name && top.Color.WithAlpha(surface.Color.a) == surface.Color;
            if (belongsToSurface) tops.Add(renderer.Material!);
        }

        return new Tile(tile, tile.LocalPosition, [.. tops], surface.Color);
    }

    /// <summary>Moves the tiles from pattern to pattern.</summary>
    protected override void PhysicsStep()
    {
        if (beat is null) return;
        beat.Step();
        if (beat.Reached(glideTime)) soundCue.Play();

        var state = (int)(beat.CompletedCycles % States.Count);
        var progress = Ease.Evaluate(beat.Progress(0, glideTime));
        if (state == stateIndex && progress == Value) return;

        // Setting Value moves the tiles.
        stateIndex = state;
        Value = progress;
    }

    /// <summary>Colours the tiles: sunken ones are darker, and those that are about to move away blink.</summary>
    protected override void Update()
    {
        if (beat is null) return;

        // Rises from 0 to 1 before the tiles move again. The sine turns that into several blinks.
        var warning = RestDuration > 0 ? beat.RampUpTo(0, MathF.Min(WarningTime, RestDuration)) : 0;
        var blink = MathF.Abs(MathF.Sin(warning * Blinks * MathF.PI)) * MaxBlink;

        // Tiles only blink while the floor rests at the end of a cycle. The cycle has then already moved them to the next pattern.
        var currentState = (int)((beat.CompletedCycles + 1) % States.Count);
        for (var i = 0; i < tiles.Length; i++)
        {
            if (tiles[i].Tops.Length == 0) continue;
            var brightness = Distance.y < 0 ? 1 - SunkShade * FractionAway(i) : 1;
            var plainColor = tiles[i].Color * brightness;
            var isAboutToMoveAway = blink > 0 && !IsAway(currentState, i) && IsAway(currentState + 1, i);
            var color = Color.Lerp(plainColor, TemplateMaterials.Hazard.Color, isAboutToMoveAway ? blink : 0);
            foreach (var top in tiles[i].Tops)
            {
                var shown = color.WithAlpha(top.Color.a);
                if (!shown.Equals(top.Color)) top.Color = shown;
            }
        }
    }
}
