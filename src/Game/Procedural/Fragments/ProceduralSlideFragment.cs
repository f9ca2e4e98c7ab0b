/*
 * Gives a curved slide's block one attribute for each listed field of its ProceduralSlide, and
 * leaves storing and rebuilding to the base class.
 */
namespace Rollendra.Game.Procedural;

/// <summary>Adds the settings of a curved slide to the attributes of its block.</summary>
public sealed class ProceduralSlideFragment : PieceFragment<ProceduralSlide>
{
    public override string Name => "slideblock";

    protected override void AddAttributes()
    {
        // The lambda looks up block on each call and returns a reference to the field, so one
        // lambda serves for both reading and writing.
        AddAttribute("radius", () => ref block.radius);
        AddAttribute("width", () => ref block.width);
        AddAttribute("angleLength", () => ref block.angleLength);
        AddAttribute("depth", () => ref block.depth);
        AddAttribute("segments", () => ref block.segments);
        AddAttribute("slope", () => ref block.slope);
        AddAttribute("uvScale", () => ref block.uvScale);
        AddAttribute("height", () => ref block.height);
        AddAttribute("depthProfile", () => ref block.depthProfile);
        AddAttribute("slopeProfile", () => ref block.slopeProfile);
        AddAttribute("depthProgressionProfile", () => ref block.depthProgressionProfile);
        AddAttribute("heightProfile", () => ref block.heightProfile);
    }
}
