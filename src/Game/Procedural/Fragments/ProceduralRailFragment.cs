namespace Rollendra.Game.Procedural;

/// <summary>Offers the settings of a rail to level authors.</summary>
public sealed class ProceduralRailFragment : PieceFragment<ProceduralRail>
{
    public override string Name => "railblock";

    protected override void OfferAll()
    {
        Offer("curveXZ", () => ref block.curveXZ);
        Offer("curveSize", () => ref block.curveSize);
        Offer("curveOffset", () => ref block.curveOffset);
        Offer("curveSideOffset", () => ref block.curveSideOffset);
        Offer("innerRadius", () => ref block.innerRadius);
        Offer("angleOffset", () => ref block.angleOffsetDeg);
        Offer("segments", () => ref block.segments);
        Offer("slope", () => ref block.slope);
        Offer("slopeProfile", () => ref block.slopeProfile);
        Offer("smoothWidth", () => ref block.smoothWidth);
        Offer("smoothHeight", () => ref block.smoothHeight);
        Offer("wrapWidth", () => ref block.wrapWidth);
        Offer("wrapHeight", () => ref block.wrapHeight);
    }
}
