/*
 * Publishes the fields of a ProceduralSlideStraight as attributes that are stored in levels and
 * rebuild the slide when changed.
 */
namespace Rollendra.Game.Procedural;

/// <summary>Adds the settings of a straight slide to the attributes of its block.</summary>
public sealed class ProceduralSlideStraightFragment : PieceFragment<ProceduralSlideStraight>
{
    public override string Name => "straightslideblock";

    protected override void AddAttributes()
    {
        // The attribute's type is inferred from the field, so changing the field's type also
        // changes the type of the stored value.
        AddAttribute("size", () => ref block.size);
        AddAttribute("segments", () => ref block.segments);
        AddAttribute("slope", () => ref block.slope);
        AddAttribute("uvScale", () => ref block.uvScale);
        AddAttribute("slopeProfile", () => ref block.slopeProfile);
        AddAttribute("heightOffset", () => ref block.heightOffset);
        AddAttribute("heightProfile", () => ref block.heightProfile);
        AddAttribute("simpleHeight", () => ref block.simpleHeight);
    }
}
