using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets an author choose the level that a secret area unlocks.</summary>
public sealed class SecretAreaFragment : ListedFragment
{
    private SecretAreaZone zone = null!;
    private Options levelOptions = null!;

    public override string Name => "secretarea";

    public BlockAttribute<Options> LevelNameAttribute { get; private set; } = null!;

    protected override void Awake()
    {
        zone = GetComponentInChildren<SecretAreaZone>()!;
        levelOptions = new Options(Prizes.LockedLevels, selectedOptions: null, allowOff: false, allowMultiple: false);

        // Only older levels store this attribute. Unlike AddAttribute, sync doesn't show it in the inspector. It is loaded first, so that a
        // newer choice replaces it.
        sync(new BlockAttribute<string>(() => zone.LevelName, name => zone.LevelName = name, "Unlock Level Name") { ReadOnly = true });
        LevelNameAttribute = new(GetChoice, SetChoice, "Level Name");
        AddAttribute(LevelNameAttribute);
    }

    private Options GetChoice()
    {
        levelOptions.selectedOptions = [zone.LevelName];
        return levelOptions;
    }

    private void SetChoice(Options chosen)
    {
        zone.LevelName = chosen.selectedOptions.FirstOrDefault() ?? throw new ArgumentException("No level is chosen.");

        // If the level was renamed since it was chosen, the zone now has its current name.
        chosen.selectedOptions = [zone.LevelName];
    }
}
