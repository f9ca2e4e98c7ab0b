using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Exposes the text of a hint zone in the level editor.</summary>
public sealed class HintZoneFragment : ListedFragment
{
    /// <summary>Misspelt without its "n", because stored levels contain this name.</summary>
    public override string Name => "hitzone";

    protected override void Awake()
    {
        var zone = GetComponent<HintZone>()!;
        AddAttribute("hint", () => zone.Text, value => zone.Text = value);
    }
}
