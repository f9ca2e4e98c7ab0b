/*
 * Binds named attributes to the fields of a ProceduralCircularBlock, so that a value set after
 * loading is written into the disc and then rebuilds it.
 */
namespace Rollendra.Game.Procedural;

/// <summary>Adds the settings of a disc to the attributes of its block.</summary>
public sealed class ProceduralCircularBlockFragment : PieceFragment<ProceduralCircularBlock>
{
    public override string Name => "circularblock";

    /// <summary>
    /// Makes the base class rebuild the disc on scale changes too, if the block has a
    /// TransformFragment.
    /// </summary>
    protected override bool DependsOnScale => true;

    protected override void AddAttributes()
    {
        AddAttribute("size", () => ref block.size);
        AddAttribute("slope", () => ref block.slope);
        AddAttribute("angle", () => ref block.angle);
        AddAttribute("segments", () => ref block.segments);
        AddAttribute("uv", () => ref block.uv);
        AddAttribute("onlyTop", () => ref block.onlyTop);
    }
}
