namespace Rollendra.Game.Procedural;

/// <summary>Offers the settings of a cone to level authors.</summary>
public sealed class ProceduralConeBlockFragment : PieceFragment<ProcedularConeBlock>
{
    public override string Name => "coneblock";

    protected override void OfferAll()
    {
        Offer("size", () => ref block.size);
        Offer("angleOffset", () => ref block.angleOffset);
        Offer("lenMod", () => ref block.lenMod);
        Offer("segments", () => ref block.segments);
        Offer("smooth", () => ref block.smooth);
        Offer("RenderSides", () => ref block.RenderSides);
    }
}
