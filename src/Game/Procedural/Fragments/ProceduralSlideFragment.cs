namespace Rollendra.Game.Procedural;

/// <summary>Offers the settings of a curved slide to level authors.</summary>
public sealed class ProceduralSlideFragment : PieceFragment<ProceduralSlide>
{
    public override string Name => "slideblock";

    protected override void OfferAll()
    {
        Offer("radius", () => ref block.radius);
        Offer("width", () => ref block.width);
        Offer("angleLength", () => ref block.angleLength);
        Offer("depth", () => ref block.depth);
        Offer("segments", () => ref block.segments);
        Offer("slope", () => ref block.slope);
        Offer("uvScale", () => ref block.uvScale);
        Offer("height", () => ref block.height);
        Offer("depthProfile", () => ref block.depthProfile);
        Offer("slopeProfile", () => ref block.slopeProfile);
        Offer("depthProgressionProfile", () => ref block.depthProgressionProfile);
        Offer("heightProfile", () => ref block.heightProfile);
    }
}
