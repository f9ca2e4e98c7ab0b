using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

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
