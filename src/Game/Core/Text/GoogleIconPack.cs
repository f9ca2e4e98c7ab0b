using System.Globalization;

namespace Rollendra.Game.Core;

/// <summary>An icon font whose names are listed by category.</summary>
public sealed class GoogleIconPack : IconPack
{
    /// <summary>The JSON text of the font's category file.</summary>
    public string config = "";

    private sealed record Listing(Category[] Categories);
    private sealed record Category(Icon[] Icons);
    private sealed record Icon(string Name, string Codepoint);

    public override Dictionary<string, int> Icons => Utils.FromJson<Listing>(config)!.Categories
        .SelectMany(category => category.Icons)
        .ToDictionary(icon => icon.Name, icon => int.Parse(icon.Codepoint, NumberStyles.HexNumber));
}
