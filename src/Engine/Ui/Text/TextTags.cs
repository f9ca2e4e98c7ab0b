using System.Globalization;
using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Ui;

/// <summary>
/// Reads a text with its tags: &lt;size=N%&gt;, &lt;color=#RRGGBBAA&gt;, &lt;weight=N&gt; and &lt;b&gt;, each with an end tag. Tags can be
/// nested. Everything else between angle brackets is shown as text.
/// </summary>
internal ref struct TextTags(string text, bool rich)
{
    private readonly Stack<float>? sizes = rich && text.Contains('<') ? new Stack<float>() : null;
    private readonly Stack<Color>? colors = rich && text.Contains('<') ? new Stack<Color>() : null;
    private readonly Stack<int>? weights = rich && text.Contains('<') ? new Stack<int>() : null;
    private int at;

    /// <summary>The current letter's index in the text.</summary>
    public int Index { get; private set; }

    public int CodePoint { get; private set; }

    public readonly float Size => sizes is { Count: > 0 } ? sizes.Peek() : 1;

    public readonly Color? Color => colors is { Count: > 0 } ? colors.Peek() : null;

    /// <summary>From 100 to 900; null for the font's own weight.</summary>
    public readonly int? Weight => weights is { Count: > 0 } ? weights.Peek() : null;

    public bool Next()
    {
        while (sizes != null && at < text.Length && text[at] == '<' && TakeMark())
        {
        }

        if (at >= text.Length) return false;
        Index = at;
        CodePoint = char.IsSurrogatePair(text, at) ? char.ConvertToUtf32(text, at) : text[at];
        at += CodePoint > 0xFFFF ? 2 : 1;
        return true;
    }

    private bool TakeMark()
    {
        var end = text.IndexOf('>', at);
        if (end < 0) return false;
        var mark = text.AsSpan(at + 1, end - at - 1);
        if (!Understand(mark)) return false;
        at = end + 1;
        return true;
    }

    private readonly bool Understand(ReadOnlySpan<char> mark)
    {
        if (mark.SequenceEqual("/size")) return sizes!.TryPop(out _);
        if (mark.SequenceEqual("/color")) return colors!.TryPop(out _);
        if (mark is "/b" or "/weight") return weights!.TryPop(out _);
        if (ReadWeight(mark) is { } weight)
        {
            weights!.Push(weight);
            return true;
        }

        if (mark.StartsWith("size=") && ReadPercent(mark[5..]) is { } size)
        {
            sizes!.Push(Size * size);
            return true;
        }

        if (mark.StartsWith("color=") && ReadColor(mark[6..]) is { } color)
        {
            colors!.Push(color);
            return true;
        }

        return false;
    }

    private static int? ReadWeight(ReadOnlySpan<char> mark)
    {
        if (mark is "b") return Font.BoldWeight;
        return mark.StartsWith("weight=") && int.TryParse(mark[7..], CultureInfo.InvariantCulture, out var weight) ? weight : null;
    }

    /// <summary>Accepts a decimal comma too, because some texts are written under cultures that use it.</summary>
    private static float? ReadPercent(ReadOnlySpan<char> value)
    {
        if (!value.EndsWith("%")) return null;
        var number = value[..^1].ToString().Replace(',', '.');
        return float.TryParse(number, NumberStyles.Float, CultureInfo.InvariantCulture, out var percent) && percent is > 0 and < 10000
            ? percent / 100
            : null;
    }

    private static Color? ReadColor(ReadOnlySpan<char> value)
    {
        if (value.Length is not (7 or 9) || value[0] != '#') return null;
        if (!uint.TryParse(value[1..], NumberStyles.HexNumber, CultureInfo.InvariantCulture, out var hex)) return null;
        return value.Length == 7 ? Maths.Color.Rgb(hex) : Maths.Color.Rgb(hex >> 8).WithAlpha((hex & 255) / 255f);
    }
}
