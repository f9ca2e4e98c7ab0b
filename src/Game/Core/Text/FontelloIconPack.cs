namespace Rollendra.Game.Core;

/// <summary>An icon font that was put together from single glyphs.</summary>
public sealed class FontelloIconPack : IconPack
{
    /// <summary>The JSON text of the font's configuration file.</summary>
    public string config = "";

    private sealed record Listing(Glyph[] Glyphs);
    private sealed record Glyph(string Css, int Code);

    public override Dictionary<string, int> Icons =>
        Utils.FromJson<Listing>(config)!.Glyphs.ToDictionary(glyph => glyph.Css, glyph => glyph.Code);
}
