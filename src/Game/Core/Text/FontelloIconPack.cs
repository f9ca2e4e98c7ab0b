namespace Rollendra.Game.Core;

/// <summary>An icon font whose configuration file contains a single list of icons.</summary>
public sealed class FontelloIconPack : IconPack
{
    /// <summary>Content of the font's configuration file, in JSON.</summary>
    public string config = "";

    private sealed record Listing(Glyph[] glyphs);
    private sealed record Glyph(string css, int code);

    public override Dictionary<string, int> Icons =>
        Utils.FromJson<Listing>(config)!.glyphs.ToDictionary(glyph => glyph.css, glyph => glyph.code);
}
