namespace Rollendra.Game.Procedural;

/// <summary>Offers the settings of a disc to level authors.</summary>
public sealed class ProceduralCircularBlockFragment : PieceFragment<ProceduralCircularBlock>
{
    public override string Name => "circularblock";

    protected override bool DependsOnScale => true;

    protected override void OfferAll()
    {
        Offer("size", () => ref block.size);
        Offer("slope", () => ref block.slope);
        Offer("angle", () => ref block.angle);
        Offer("segments", () => ref block.segments);
        Offer("uv", () => ref block.uv);
        Offer("onlyTop", () => ref block.onlyTop);
    }
}
