using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets level authors choose the fence that a blocker stays inside.</summary>
public sealed class BlockerFragment : ListedFragment
{
    public override string Name => "blocker";

    protected override void Awake()
    {
        var blocker = GetComponent<BlockerAi>()!;
        AddAttribute("Boundaries", () => blocker.Boundaries, value => blocker.Boundaries = value);
    }
}
