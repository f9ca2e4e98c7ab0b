/*
 * Offers the start state as an attribute, next to two triggers that set the block's Active flag
 * directly and leave EnabledOnStart as it is.
 */
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets level authors connect the triggers that show and hide a block.</summary>
public sealed class EnableOnTriggerFragment : BoundFragment<EnableOnTrigger>
{
    public override string Name => "enableontrigger";

    public EnableOnTrigger? EnableOnTrigger { get => Bound; set => Bound = value; }

    public static Component Add(SceneObject block) => Add<EnableOnTrigger, EnableOnTriggerFragment>(block);

    protected override void AddAttributes(EnableOnTrigger toggle)
    {
        // Takes effect in the component's Start, so a later change alone neither shows nor hides
        // the block.
        AddAttribute("EnabledOnStart", () => toggle.EnabledOnStart, value => toggle.EnabledOnStart = value);
        AddAttribute(trigger(_ => SceneObject.Active = true, "Enable"));
        AddAttribute(trigger(_ => SceneObject.Active = false, "Disable"));
    }
}
