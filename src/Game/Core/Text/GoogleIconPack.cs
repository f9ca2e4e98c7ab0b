using System.Globalization;

namespace Rollendra.Game.Core;

/// <summary>An icon font whose configuration file contains a list of icons for each category.</summary>
public sealed class GoogleIconPack : IconPack
{
    /// <summary>Content of the font's configuration file, in JSON.</summary>
    public string config = "";

    private sealed record Listing(Category[] categories);
    private sealed record Category(Icon[] icons);
    private sealed record Icon(string name, string codepoint);

    public override Dictionary<string, int> Icons => Utils.FromJson<Listing>(config)!.categories
        .SelectMany(category => category.icons)
        .ToDictionary(icon => icon.name, icon => int.Parse(icon.codepoint, NumberStyles.HexNumber));
}
