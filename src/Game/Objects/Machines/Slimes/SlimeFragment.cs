using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets level authors choose the fence that a slime stays inside.</summary>
public sealed class SlimeFragment : ListedFragment
{
    public override string Name => "slime";

    protected override void Awake()
    {
        var slime = GetComponent<SlimeAi>()!;
        AddAttribute("Boundaries", () => slime.Boundaries!, value => slime.Boundaries = value);
    }
}
