namespace Rollendra.Game.Procedural;

/// <summary>Offers the settings of a straight slide to level authors.</summary>
public sealed class ProceduralSlideStraightFragment : PieceFragment<ProceduralSlideStraight>
{
    public override string Name => "straightslideblock";

    protected override void OfferAll()
    {
        Offer("size", () => ref block.size);
        Offer("segments", () => ref block.segments);
        Offer("slope", () => ref block.slope);
        Offer("uvScale", () => ref block.uvScale);
        Offer("slopeProfile", () => ref block.slopeProfile);
        Offer("heightOffset", () => ref block.heightOffset);
        Offer("heightProfile", () => ref block.heightProfile);
        Offer("simpleHeight", () => ref block.simpleHeight);
    }
}
