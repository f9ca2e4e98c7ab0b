/*
 * Lets the attributes of a cone block read and write the fields of its ProcedularConeBlock
 * directly, with a rebuild after each write once the block is loaded.
 */
namespace Rollendra.Game.Procedural;

/// <summary>Adds the settings of a cone to the attributes of its block.</summary>
public sealed class ProceduralConeBlockFragment : PieceFragment<ProcedularConeBlock>
{
    public override string Name => "coneblock";

    protected override void AddAttributes()
    {
        AddAttribute("size", () => ref block.size);
        AddAttribute("angleOffset", () => ref block.angleOffset);
        AddAttribute("lenMod", () => ref block.lenMod);
        AddAttribute("segments", () => ref block.segments);
        AddAttribute("smooth", () => ref block.smooth);
        // Stored levels contain this name, so its capitals have to stay.
        AddAttribute("RenderSides", () => ref block.RenderSides);
    }
}
