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

    /// <summary>Converts a number from 1 to 3999 to a Roman numeral. Returns an empty string for 0.</summary>
    public static string ToRoman(int number) =>
        romanDigits[0][number / 1000] + romanDigits[1][number / 100 % 10] + romanDigits[2][number / 10 % 10] + romanDigits[3][number % 10];
}
