using System.Globalization;

namespace Rollendra.Game.Blocks;

/// <summary>Numbers as levels hold them: the same in every language, and read generously.</summary>
internal static class NumberText
{
    private const NumberStyles Lenient = NumberStyles.Float | NumberStyles.AllowThousands | NumberStyles.AllowTrailingSign;

    /// <summary>Far beyond any place, speed or force that can be played, and small enough that their products stay finite.</summary>
    private const float Largest = 1e8f;

    /// <summary>Adding zero makes the negative zero a plain one.</summary>
    public static string Write(float number) => (number + 0f).ToString("G7", CultureInfo.InvariantCulture);

    public static string Write(params ReadOnlySpan<float> numbers)
    {
        var texts = new string[numbers.Length];
        for (var i = 0; i < texts.Length; i++) texts[i] = Write(numbers[i]);
        return string.Join(',', texts);
    }

    /// <summary>What is no finite number is a broken value: blocks would be nowhere with it.</summary>
    public static float Read(ReadOnlySpan<char> text) =>
        float.Parse(text, Lenient, CultureInfo.InvariantCulture) is var number && float.IsFinite(number)
            ? Math.Clamp(number, -Largest, Largest)
            : throw new FormatException($"[{text}] is no finite number.");

    public static float ReadOrZero(string? text) =>
        float.TryParse(text, Lenient, CultureInfo.InvariantCulture, out var number) && float.IsFinite(number)
            ? Math.Clamp(number, -Largest, Largest)
            : 0;

    public static int ReadInt(string text) => int.Parse(text, Lenient, CultureInfo.InvariantCulture);

    /// <summary>All numbers of a list that must have at least so many.</summary>
    public static float[] ReadList(string text, int least)
    {
        var numbers = Array.ConvertAll(text.Split(','), piece => Read(piece));
        return numbers.Length >= least ? numbers : throw new FormatException($"[{text}] should have {least} numbers.");
    }
}
