namespace Rollendra.Game.Core;

public static partial class Utils
{
    private static readonly string[][] romanDigits =
    [
        ["", "M", "MM", "MMM"],
        ["", "C", "CC", "CCC", "CD", "D", "DC", "DCC", "DCCC", "CM"],
        ["", "X", "XX", "XXX", "XL", "L", "LX", "LXX", "LXXX", "XC"],
        ["", "I", "II", "III", "IV", "V", "VI", "VII", "VIII", "IX"],
    ];

    /// <summary>From 1 to 3999; 0 has no numeral and gives an empty text.</summary>
    public static string ToRoman(int number) =>
        romanDigits[0][number / 1000] + romanDigits[1][number / 100 % 10] + romanDigits[2][number / 10 % 10] + romanDigits[3][number % 10];
}
