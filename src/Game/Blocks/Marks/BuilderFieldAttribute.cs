using System.Globalization;

namespace Rollendra.Game.Blocks;

/// <summary>Marks a property that level authors can edit, or a method without parameters that they can connect to triggers.</summary>
/// <param name="name">The name in stored levels; by default the member's own.</param>
[AttributeUsage(AttributeTargets.Property | AttributeTargets.Method)]
public sealed class BuilderFieldAttribute(string? name = null) : Attribute
{
    private const float NotSet = -1;

    public string? Name { get; } = name;
    public float Min { get; set; } = NotSet;
    public float Max { get; set; } = NotSet;

    /// <summary>How the value is shown, such as "{0:F2}".</summary>
    public string? Format { get; set; }
    public AttributeModifier Modifier { get; set; }

    public Dictionary<string, string> GetParams()
    {
        var prms = new Dictionary<string, string>();
        if (Min != NotSet) prms["min"] = Min.ToString(CultureInfo.InvariantCulture);
        if (Max != NotSet) prms["max"] = Max.ToString(CultureInfo.InvariantCulture);
        if (Format != null) prms["format"] = Format;
        return prms;
    }
}
