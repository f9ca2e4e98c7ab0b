/*
 * Connects a speed strip to its stored attributes. Awake registers the accessors; Load then puts
 * in the level's colours, lets the base class apply the attributes and finally rebuilds the
 * strip's mesh.
 */
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Exposes the settings of a speed strip in the level editor. By default, the strip has the level's colours.</summary>
public sealed class SpeedUpZoneFragment : ListedFragment
{
    private SpeedUpZone speedUp = null!;
    private BlockAttribute<Color[]> colors = null!;

    public override string Name => "speedupzone";

    protected override void Awake()
    {
        speedUp = GetComponent<SpeedUpZone>()!;
        // The order counts: arrows first, ground second, as SetColors expects.
        colors = new(() => [speedUp.PrimaryColor, speedUp.SecondaryColor], SetColors, "colors");
        AddAttribute("speed", () => speedUp.Speed, value => speedUp.Speed = value);
        AddAttribute(colors);
        AddAttribute("uv", () => speedUp.Uv, value => speedUp.Uv = value);
    }

    private void SetColors(Color[] value)
    {
        // Needs at least two entries, because a shorter array throws.
        speedUp.PrimaryColor = value[0];
        speedUp.SecondaryColor = value[1];
    }

    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        // Has to run before the base call, or the level's colours would replace the stored ones.
        UseLevelColors();
        var found = base.Load(attributes);
        speedUp.Build();
        return found;
    }

    private void UseLevelColors()
    {
        // Without a manager or a material of this name, the strip keeps the colour it has.
        if (materialManager?.GetMaterial("Accent") is { } accent) speedUp.PrimaryColor = accent.Color;
        if (materialManager?.GetMaterial("Medium") is { } ground) speedUp.SecondaryColor = ground.Color;
    }
}
