using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>
/// Offers a speed strip's settings to level authors, and keeps its arrows in shape when the block or a group above it is scaled.
/// </summary>
public sealed class SpeedUpZoneFragment : ListedFragment
{
    private SpeedUpZone speedUp = null!;
    private BlockAttribute<Color[]> colors = null!;

    public override string Name => "speedupzone";

    protected override void Awake()
    {
        speedUp = GetComponent<SpeedUpZone>()!;
        colors = new(() => [speedUp.PrimaryColor, speedUp.SecondaryColor], SetColors, "colors");
        Offer("speed", () => speedUp.Speed, value => speedUp.Speed = value);
        Offer(colors);
        Offer("uv", () => speedUp.Uv, value => speedUp.Uv = value);
    }

    private void SetColors(Color[] value)
    {
        speedUp.PrimaryColor = value[0];
        speedUp.SecondaryColor = value[1];
    }

    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        UseLevelColors();
        var found = base.Load(attributes);
        speedUp.Build();
        return found;
    }

    /// <summary>The strip has the level's colours until an author picks others.</summary>
    private void UseLevelColors()
    {
        if (materialManager?.GetMaterial("Accent") is { } accent) speedUp.PrimaryColor = accent.Color;
        if (materialManager?.GetMaterial("Medium") is { } ground) speedUp.SecondaryColor = ground.Color;
    }
}
