using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Exposes the force of a force zone in the level editor.</summary>
public sealed class ForceZoneFragment : ListedFragment
{
    /// <summary>Set by the template.</summary>
    public ForceZone zone = null!;

    public override string Name => "forcezone";

    protected override void Awake() => AddAttribute("Force", () => zone.force, value =>
    {
        zone.force = value;
        GetComponent<ForceMarks>()?.Fit();
    });
}
