/*
 * Makes the curve, slope and surface settings of a ProceduralRail available as attributes of its
 * block. Loading writes all stored values first and builds the rail once at the end.
 */
namespace Rollendra.Game.Procedural;

/// <summary>Adds the settings of a rail to the attributes of its block.</summary>
public sealed class ProceduralRailFragment : PieceFragment<ProceduralRail>
{
    public override string Name => "railblock";

    protected override void AddAttributes()
    {
        AddAttribute("curveXZ", () => ref block.curveXZ);
        AddAttribute("curveSize", () => ref block.curveSize);
        AddAttribute("curveOffset", () => ref block.curveOffset);
        AddAttribute("curveSideOffset", () => ref block.curveSideOffset);
        AddAttribute("innerRadius", () => ref block.innerRadius);
        // The attribute's name differs from the field's. Levels store the former, so the field can
        // be renamed without affecting them, but the attribute can't.
        AddAttribute("angleOffset", () => ref block.angleOffsetDeg);
        AddAttribute("segments", () => ref block.segments);
        AddAttribute("slope", () => ref block.slope);
        AddAttribute("slopeProfile", () => ref block.slopeProfile);
        AddAttribute("smoothWidth", () => ref block.smoothWidth);
        AddAttribute("smoothHeight", () => ref block.smoothHeight);
        AddAttribute("wrapWidth", () => ref block.wrapWidth);
        AddAttribute("wrapHeight", () => ref block.wrapHeight);
    }
}
