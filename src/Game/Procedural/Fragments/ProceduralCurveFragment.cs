namespace Rollendra.Game.Procedural;

/// <summary>Offers the settings of a curved ramp to level authors.</summary>
public sealed class ProceduralCurveFragment : PieceFragment<ProceduralCurve>
{
    public override string Name => "curveblock";

    protected override bool DependsOnScale => true;

    protected override void OfferAll()
    {
        Offer("radius", () => ref block.radius);
        Offer("angle", () => ref block.angle);
        Offer("segments", () => ref block.segments);
        Offer("uv", () => ref block.uvScale);
    }
}
