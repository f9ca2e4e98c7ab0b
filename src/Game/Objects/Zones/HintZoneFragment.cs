using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Offers a hint zone's text to level authors.</summary>
public sealed class HintZoneFragment : ListedFragment
{
    /// <summary>Without its "n", as it stands in stored levels.</summary>
    public override string Name => "hitzone";

    protected override void Awake()
    {
        var zone = GetComponent<HintZone>()!;
        Offer("hint", () => zone.Text, value => zone.Text = value);
    }
}
