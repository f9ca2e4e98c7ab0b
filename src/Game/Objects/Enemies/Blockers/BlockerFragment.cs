using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets level authors tie a blocker to its fence.</summary>
public sealed class BlockerFragment : ListedFragment
{
    public override string Name => "blocker";

    protected override void Awake()
    {
        var blocker = GetComponent<BlockerAi>()!;
        Offer("Boundaries", () => blocker.Boundaries, value => blocker.Boundaries = value);
    }
}
