namespace Rollendra.Game.Procedural;

/// <summary>Adds the settings of a curved ramp to the attributes of its block.</summary>
public sealed class ProceduralCurveFragment : PieceFragment<ProceduralCurve>
{
    public override string Name => "curveblock";

    protected override bool DependsOnScale => true;

    protected override void AddAttributes()
    {
        AddAttribute("radius", () => ref block.radius);
        AddAttribute("angle", () => ref block.angle);
        AddAttribute("segments", () => ref block.segments);
        AddAttribute("uv", () => ref block.uvScale);
    }
}
