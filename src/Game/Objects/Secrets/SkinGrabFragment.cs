using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets an author enter the name of the skin that a pickup unlocks.</summary>
public sealed class SkinGrabFragment : ListedFragment
{
    /// <summary>Set by the template.</summary>
    public SkinGrab? skingrab;

    public override string Name => "skingrab";

    protected override void Awake()
    {
        if (skingrab is { } pickup) AddAttribute("name", () => pickup.Name, value => pickup.Name = value);
    }
}
