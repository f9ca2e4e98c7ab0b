using System.Globalization;
using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Ui;

/// <summary>
/// Reads a text with its tags: &lt;size=N%&gt;, &lt;color=#RRGGBBAA&gt;, &lt;weight=N&gt; and &lt;b&gt;, each with an end tag. Tags can be
/// nested. Everything else between angle brackets is shown as text.
/// </summary>
internal ref struct TextTags(string text, bool richText)
{
    // The values of the open tags. Null if the text has no tags.
    private readonly Stack<float>? sizes = richText && text.Contains('<') ? new Stack<float>() : null;
    private readonly Stack<Color>? colors = richText && text.Contains('<') ? new Stack<Color>() : null;
    private readonly Stack<int>? weights = richText && text.Contains('<') ? new Stack<int>() : null;

    /// <summary>The index in the text from which to read on.</summary>
    private int position;

    /// <summary>The current letter's index in the text.</summary>
    public int Index { get; private set; }

    public int CodePoint { get; private set; }

    public readonly float Size => sizes is { Count: > 0 } ? sizes.Peek() : 1;

    public readonly Color? Color => colors is { Count: > 0 } ? colors.Peek() : null;

    /// <summary>From 100 to 900; null for the font's own weight.</summary>
    public readonly int? Weight => weights is { Count: > 0 } ? weights.Peek() : null;

    /// <summary>Reads the tags at the current position and the letter after them. Returns false at the end of the text.</summary>
    public bool ReadLetter()
    {
        var hasTags = sizes != null;
        if (hasTags) ReadTags();
        if (position >= text.Length) return false;
        Index = position;
        var isPair = char.IsSurrogatePair(text, position);
        CodePoint = isPair ? char.ConvertToUtf32(text, position) : text[position];
        position += isPair ? 2 : 1;
        return true;
    }

    /// <summary>Applies the tags at the current position, and moves the position to the text after them.</summary>
    private void ReadTags()
    {
        while (position < text.Length && text[position] == '<')
        {
            var end = text.IndexOf('>', position);
            if (end < 0) return;
            var tag = text.AsSpan(position + 1, end - position - 1);
            if (!TryApply(tag)) return;
            position = end + 1;
        }
    }

    /// <summary>Opens or closes a tag. Returns false if it's unknown, or closes what isn't open.</summary>
    private readonly bool TryApply(ReadOnlySpan<char> tag)
    {
        if (tag.SequenceEqual("/size")) return sizes!.TryPop(out _);
        if (tag.SequenceEqual("/color")) return colors!.TryPop(out _);
        if (tag is "/b" or "/weight") return weights!.TryPop(out _);
        if (ReadWeight(tag) is { } weight)
        {
            weights!.Push(weight);
            return true;
        }

        if (tag.StartsWith("size=") && ReadPercent(tag["size=".Length..]) is { } size)
        {
            sizes!.Push(Size * size);
            return true;
        }

        if (tag.StartsWith("color=") && ReadColor(tag["color=".Length..]) is { } color)
        {
            colors!.Push(color);
            return true;
        }

        return false;
    }

    private static int? ReadWeight(ReadOnlySpan<char> tag)
    {
        if (tag is "b") return Font.BoldWeight;
        if (!tag.StartsWith("weight=")) return null;
        return int.TryParse(tag["weight=".Length..], CultureInfo.InvariantCulture, out var weight) ? weight : null;
    }

    /// <summary>Accepts a decimal comma too, because some texts are written under cultures that use it.</summary>
    private static float? ReadPercent(ReadOnlySpan<char> value)
    {
        if (!value.EndsWith("%")) return null;
        var number = value[..^1].ToString().Replace(',', '.');
        if (!float.TryParse(number, NumberStyles.Float, CultureInfo.InvariantCulture, out var percent)) return null;
        return percent is > 0 and < 10000 ? percent / 100 : null;
    }

    private static Color? ReadColor(ReadOnlySpan<char> value)
    {
        var hasAlpha = value.Length == "#RRGGBBAA".Length;
        if ((!hasAlpha && value.Length != "#RRGGBB".Length) || value[0] != '#') return null;
        if (!uint.TryParse(value[1..], NumberStyles.HexNumber, CultureInfo.InvariantCulture, out var hex)) return null;
        return hasAlpha ? Maths.Color.Rgb(hex >> 8).WithAlpha((hex & 255) / 255f) : Maths.Color.Rgb(hex);
    }
}
