/*
 * Registers accessors that read and write the teleport's destination, delay and exit velocity
 * directly on the component, which is looked up once in Awake.
 */
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Exposes the settings of a teleport in the level editor.</summary>
public sealed class TeleportFragment : ListedFragment
{
    public override string Name => "teleport";

    protected override void Awake()
    {
        var teleport = GetComponent<Teleport>()!;
        // May return null while no destination is set; the "!" only quiets the compiler.
        AddAttribute("Destination", () => teleport.Destination!, value => teleport.Destination = value);
        AddAttribute("Delay", () => teleport.Delay, value => teleport.Delay = value);
        AddAttribute("Exit Force", () => teleport.ExitForce, value => teleport.ExitForce = value);
    }
}
