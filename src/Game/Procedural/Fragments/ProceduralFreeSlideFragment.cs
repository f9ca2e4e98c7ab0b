namespace Rollendra.Game.Procedural;

/// <summary>Offers the settings of a free slide to level authors.</summary>
public sealed class ProceduralFreeSlideFragment : PieceFragment<ProceduralFreeSlide>
{
    public override string Name => "freeslide";

    protected override void OfferAll()
    {
        Offer("curve", () => ref block.curve);
        Offer("curveInnerSize", () => ref block.curveInnerSize);
        Offer("curveOffset", () => ref block.curveOffset);
        Offer("segments", () => ref block.segments);
        Offer("uvScale", () => ref block.uvScale);
        Offer("curveSideOffset", () => ref block.curveSideOffset);
        Offer("thickness", () => ref block.thickness);
        Offer("extendDown", () => ref block.extendDown);
        Offer<IEnumerable<int>>("walls", () => block.walls, numbers => block.walls = [.. numbers]);
        Offer("smoothWidth", () => ref block.smoothWidth);
        Offer("smoothHeight", () => ref block.smoothHeight);
        Offer("wrapWidth", () => ref block.wrapWidth);
        Offer("wrapHeight", () => ref block.wrapHeight);
        Offer("profileCurve", () => ref block.profileCurve);
        Offer("profileFalloffCurve", () => ref block.profileFalloffCurve);
        Offer("profileFalloffCurveAxis", () => ref block.profileFalloffCurveAxis);
    }
}
