/*
 * Binds editor attributes straight to the fields of the bumper on the same object, so Push uses an
 * edited value at the next hit.
 */
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Exposes the forces of a bumper in the level editor.</summary>
public sealed class BumperFragment : ListedFragment
{
    public override string Name => "bumper";

    protected override void Awake()
    {
        // The lambdas below capture this reference once, so the bumper must be attached before
        // Awake runs.
        var bumper = GetComponent<Bumper>()!;
        AddAttribute("Maximum Force", () => bumper.maxForce, value => bumper.maxForce = value);
        AddAttribute("Minimum Force", () => bumper.minForce, value => bumper.minForce = value);
        AddAttribute("Force Multiplier", () => bumper.bumperForce, value => bumper.bumperForce = value);
    }
}
