using System.Globalization;

namespace Rollendra.Game.Blocks;

/// <summary>Reads and writes numbers in stored levels. The format is independent of the language, and reading is lenient.</summary>
internal static class NumberText
{
    private const NumberStyles Lenient = NumberStyles.Float | NumberStyles.AllowThousands | NumberStyles.AllowTrailingSign;

    /// <summary>Larger than any useful position, speed or force, but small enough that products of such numbers are finite.</summary>
    private const float MaxNumber = 1e8f;

    /// <summary>Writes up to seven digits. Adding zero turns -0 into 0.</summary>
    public static string Write(float number) => (number + 0f).ToString("G7", CultureInfo.InvariantCulture);

    public static string Write(params ReadOnlySpan<float> numbers)
    {
        var texts = new string[numbers.Length];
        for (var i = 0; i < texts.Length; i++) texts[i] = Write(numbers[i]);
        return string.Join(',', texts);
    }

    /// <summary>Throws if the number isn't finite, since a block can't have such a position.</summary>
    public static float Read(ReadOnlySpan<char> text)
    {
        var number = float.Parse(text, Lenient, CultureInfo.InvariantCulture);
        if (!float.IsFinite(number)) throw new FormatException($"[{text}] isn't a finite number.");
        return Math.Clamp(number, -MaxNumber, MaxNumber);
    }

    public static float ReadOrZero(string? text)
    {
        var isNumber = float.TryParse(text, Lenient, CultureInfo.InvariantCulture, out var number) && float.IsFinite(number);
        return isNumber ? Math.Clamp(number, -MaxNumber, MaxNumber) : 0;
    }

    public static int ReadInt(string text) => int.Parse(text, Lenient, CultureInfo.InvariantCulture);

    /// <summary>Reads a list of numbers. Throws if there are fewer than <paramref name="least"/>.</summary>
    public static float[] ReadList(string text, int least)
    {
        var numbers = Array.ConvertAll(text.Split(','), piece => Read(piece));
        return numbers.Length >= least ? numbers : throw new FormatException($"[{text}] should have {least} numbers.");
    }
}
