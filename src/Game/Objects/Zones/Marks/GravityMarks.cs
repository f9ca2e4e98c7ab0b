using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Procedural;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>
/// Glowing walls around the bottom of a gravity zone, which is the side towards which balls fall. If zones of a group continue each other,
/// such as along a stepped floor, only their common outline glows.
/// </summary>
public sealed class GravityMarks : VolumeMarks
{
    private const float Height = 1.2f;

    /// <summary>
    /// How far the walls stand inside the zone. The zone often ends at a floor or a wall, which would show through. If the floor ends
    /// there, too, its rounded edge would leave a gap below the walls.
    /// </summary>
    private const float Inset = 0.08f;

    /// <summary>Groups with more children aren't searched for neighbours, because comparing all with each other would take long.</summary>
    private const int MaxGroupSize = 50;

    [Stored] private MeshRenderer[] walls = [];

    /// <summary>The areas within the walls of zones that continue this one, in the space of the marks.</summary>
    private Bounds[] neighbours = [];

    protected override void MakeParts() => walls = [.. Enumerable.Range(0, 4).Select(_ => AddPartWithoutShadow("Light", LightCurtain))];

    private static Material LightCurtain => new(Material.LightCurtain, "Light Curtain") { Color = TemplateMaterials.Accent.Color };

    protected override void Start()
    {
        if (Transform.Parent is not { ChildCount: <= MaxGroupSize } group) return;
        neighbours = [.. group.ChildrenEnumerable().Select(FindAreaInSamePlane).OfType<Bounds>()];
        if (neighbours.Length == 0) return;

        // Each neighbour can cut each wall into two more parts, which have four triangles each.
        var triangles = 4 * 2 * walls.Length * neighbours.Length;
        if (LevelBudget.Current.TryReserve(this, BudgetKind.Triangles, triangles)) Fit();
        else neighbours = [];
    }

    /// <summary>Returns null if it isn't another gravity zone that is always on, or if its bottom lies in another plane.</summary>
    private Bounds? FindAreaInSamePlane(Transform other)
    {
        const float tolerance = 0.01f;
        if (other == Transform || other.GetComponent<GravityZone>() is null || other.LocalRotation != Transform.LocalRotation) return null;

        // While a zone is switched off, the outline of this one would be open towards it.
        if (other.GetComponent<EnableOnTrigger>() is not null) return null;
        var position = Transform.LocalRotation.Inverse * (other.LocalPosition - Transform.LocalPosition);
        if (MathF.Abs(position.y) > tolerance) return null;
        return new Bounds(position, other.LocalScale.Abs().SetY(1) - new Vector3(2 * Inset, 0, 2 * Inset));
    }

    protected override void Fit(Vector3 size)
    {
        var width = size.x - 2 * Inset;
        var length = size.z - 2 * Inset;
        var height = MathF.Min(Height, size.y);
        ShowWall(walls[0], width, new Vector3(0, 0, length * -0.5f), angle: 0);
        ShowWall(walls[1], length, new Vector3(width * -0.5f, 0, 0), angle: 90);
        ShowWall(walls[2], width, new Vector3(0, 0, length * 0.5f), angle: 0);
        ShowWall(walls[3], length, new Vector3(width * 0.5f, 0, 0), angle: 90);

        void ShowWall(MeshRenderer wall, float wallLength, Vector3 position, float angle)
        {
            var rotation = Quaternion.Euler(0, angle, 0);
            var parts = FindOuterParts(position, rotation * Vector3.Right, wallLength);
            Show(wall, MeshParts.Merge(parts.Select(part => MarkMeshes.Wall(part.From, part.To, height))), position);
            wall.Transform.LocalRotation = rotation;
            Glow(wall, strength: 0.6f);
        }
    }

    /// <summary>Finds the parts of a wall behind which no neighbour continues the zone, as distances from the wall's middle.</summary>
    private IEnumerable<(float From, float To)> FindOuterParts(Vector3 middle, Vector3 along, float length)
    {
        const float beyond = 3 * Inset;
        var outwards = middle.Normalized * beyond;
        var (start, end) = (-FindEnd(-along), FindEnd(along));

        // In between, the wall can only change where a neighbour begins or ends.
        var corners = neighbours.SelectMany(area => new[] { area.Min, area.Max });
        var changes = corners.Select(corner => Vector3.Dot(corner - middle, along)).Where(change => change > start && change < end);
        float[] cuts = [start, .. changes.Order(), end];
        return cuts.Zip(cuts.Skip(1)).Where(part => !IsInNeighbour(middle + outwards + along * ((part.First + part.Second) / 2)));

        // Without a neighbour, the wall ends in a corner. Otherwise it goes on to the neighbour's wall, either straight ahead or around an
        // inner corner.
        float FindEnd(Vector3 direction)
        {
            var next = middle + direction * (length / 2 + beyond);
            if (!IsInNeighbour(next - outwards)) return length / 2;
            return length / 2 + (IsInNeighbour(next + outwards) ? 2 * Inset : Inset);
        }
    }

    private bool IsInNeighbour(Vector3 point) => Array.Exists(neighbours, area => area.Contains(point));
}
