namespace Rollendra.Game.Core;

/// <summary>An icon font that was put together from single glyphs.</summary>
public sealed class FontelloIconPack : IconPack
{
    /// <summary>The JSON text of the font's configuration file.</summary>
    public string config = "";

    private sealed record Listing(Glyph[] glyphs);
    private sealed record Glyph(string css, int code);

    public override Dictionary<string, int> Icons =>
        Utils.FromJson<Listing>(config)!.glyphs.ToDictionary(glyph => glyph.css, glyph => glyph.code);
}
