using System.Globalization;

namespace Rollendra.Game.Core;

/// <summary>An icon font whose names are listed by category.</summary>
public sealed class GoogleIconPack : IconPack
{
    /// <summary>The JSON text of the font's category file.</summary>
    public string config = "";

    private sealed record Listing(Category[] categories);
    private sealed record Category(Icon[] icons);
    private sealed record Icon(string name, string codepoint);

    public override Dictionary<string, int> Icons => Utils.FromJson<Listing>(config)!.categories
        .SelectMany(category => category.icons)
        .ToDictionary(icon => icon.name, icon => int.Parse(icon.codepoint, NumberStyles.HexNumber));
}
