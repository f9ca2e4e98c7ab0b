/*
 * Compares the attribute keys of each block template with a fixed list, so that a renamed property
 * is noticed before stored levels stop matching. Each case creates a piece from its template,
 * collects the keys of all its fragments, keeps those with the given prefix and joins the rest of
 * each key into one string. The comparison covers order too, so a property that is added, removed
 * or moved also fails until the list is changed.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Templates;
using Xunit;

namespace Rollendra.Game.Tests.Procedural;

public class StoredNamesTests
{
    /// <summary>Levels hold these keys: whoever renames a property here loses what authors have set.</summary>
    [Theory]
    [InlineData("Block", "block_0_", "uv height slope absoluteheight globalscale rendersides subdivide skew")]
    [InlineData("BoxCurve", "boxcurve_0_", "curve size offset segments curverange rotate uvscale extenddown rendersides")]
    [InlineData("Disc", "circularblock_0_", "size slope angle segments uv onlytop")]
    [InlineData("Cone", "coneblock_0_", "size angleoffset lenmod segments smooth rendersides")]
    [InlineData("Curve", "curveblock_0_", "radius angle segments uv")]
    [InlineData("EasySlide", "easyslide_0_", "curve curveoffset curverotateangle segments uvscale curvesideoffset thickness extenddown "
        + "profilecurve rendersides wrapping enablefalloff profilefalloffcurve profilefalloffcurveaxis")]
    [InlineData("FreeSlide", "freeslide_0_", "curve curveinnersize curveoffset segments uvscale curvesideoffset thickness extenddown walls "
        + "smoothwidth smoothheight wrapwidth wrapheight profilecurve profilefalloffcurve profilefalloffcurveaxis")]
    [InlineData("SlideBlock", "slideblock_0_",
        "radius width anglelength depth segments slope uvscale height depthprofile slopeprofile depthprogressionprofile heightprofile")]
    [InlineData("StraightSlide", "straightslideblock_0_",
        "size segments slope uvscale slopeprofile heightoffset heightprofile simpleheight")]
    [InlineData("Rail", "rail_0_",
        "curve curverange radius angleoffset curveoffset autosegments segments subdivide autosmooth smoothwidth smoothheight")]
    [InlineData("RailBlock", "railblock_0_", "curvexz curvesize curveoffset curvesideoffset innerradius angleoffset segments slope "
        + "slopeprofile smoothwidth smoothheight wrapwidth wrapheight")]
    [InlineData("Tube", "tube_0_", "curve radius subdivide radiusfalloff segments uvs angle anglefalloff bands bandsegments bandradius")]
    [InlineData("Quad", "quad_0_", "uvs project resolution")]
    [InlineData("Decal", "decal_0_", "uvs resolution offset cache")]
    [InlineData("Cloth", "cloth_0_", "size segments uvscale externalforce randomforce constrains collisions")]
    [InlineData("MeshCut", "meshcut_0_", "target path resolution keepinner keepouter")]
    public void Attributes_keep_their_stored_names(string template, string prefix, string names)
    {
        // Create looks templates up in a static registry, so they must be registered first. This
        // happens again for each case.
        AllTemplates.Register();
        using var host = new HeadlessHost();
        // A template can have several fragments, each with keys of its own. The prefix picks those
        // of one fragment, and the piece need not be loaded for this.
        var keys = TemplateRegistry.Create($"Static/{template}").GetComponents<BlockFragment>()
            .SelectMany(fragment => fragment.ListAttributes().Keys).Where(key => key.StartsWith(prefix, StringComparison.Ordinal));
        // Cutting off the prefix turns "block_0_slope" into "slope", which keeps the lists above
        // readable.
        Assert.Equal(names, string.Join(' ', keys.Select(key => key[prefix.Length..])));
    }
}
