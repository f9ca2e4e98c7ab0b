/*
 * Ties the attributes of a free slide to the fields of its ProceduralFreeSlide. The base class
 * calls AddAttributes once the component is found, stores the values in levels and rebuilds the
 * mesh after changes. DependsOnScale stays false here, so scaling the block doesn't trigger a
 * rebuild.
 */
namespace Rollendra.Game.Procedural;

/// <summary>Adds the settings of a free slide to the attributes of its block.</summary>
public sealed class ProceduralFreeSlideFragment : PieceFragment<ProceduralFreeSlide>
{
    public override string Name => "freeslide";

    protected override void AddAttributes()
    {
        AddAttribute("curve", () => ref block.curve);
        AddAttribute("curveInnerSize", () => ref block.curveInnerSize);
        AddAttribute("curveOffset", () => ref block.curveOffset);
        AddAttribute("segments", () => ref block.segments);
        AddAttribute("uvScale", () => ref block.uvScale);
        AddAttribute("curveSideOffset", () => ref block.curveSideOffset);
        AddAttribute("thickness", () => ref block.thickness);
        AddAttribute("extendDown", () => ref block.extendDown);
        // The attribute's type is IEnumerable<int> rather than the type of the field, so a
        // reference to the field can't serve here. The setter fills a new collection from the
        // numbers instead.
        AddAttribute<IEnumerable<int>>("walls", () => block.walls, numbers => block.walls = [.. numbers]);
        AddAttribute("smoothWidth", () => ref block.smoothWidth);
        AddAttribute("smoothHeight", () => ref block.smoothHeight);
        AddAttribute("wrapWidth", () => ref block.wrapWidth);
        AddAttribute("wrapHeight", () => ref block.wrapHeight);
        AddAttribute("profileCurve", () => ref block.profileCurve);
        AddAttribute("profileFalloffCurve", () => ref block.profileFalloffCurve);
        AddAttribute("profileFalloffCurveAxis", () => ref block.profileFalloffCurveAxis);
    }
}
