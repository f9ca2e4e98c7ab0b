using System.Globalization;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Inspector;

/// <summary>Values on their way from one block to another, in their stored form: those of one section, and that of one row.</summary>
internal static class AttributeClipboard
{
    private static Dictionary<string, string> argumentsClipBoard = [];
    private static string? attributeClipBoard;

    static AttributeClipboard() => Application.Ended += Forget;

    public static void Copy(IBlockFragment fragment)
    {
        argumentsClipBoard = [];
        foreach (var attribute in fragment.Attributes)
            if (fragment.Save(attribute) is { } text) argumentsClipBoard[KeyOf(attribute)] = text;
    }

    public static void Copy(AttributeRow row) => attributeClipBoard = row.Fragment.Save(row.Attribute);

    /// <summary>Fills the rows that have the names of copied ones, up to the first that refuses; false if one did.</summary>
    public static bool Paste(IEnumerable<AttributeRow> rows) =>
        rows.All(row => !argumentsClipBoard.TryGetValue(KeyOf(row.Attribute), out var text) || Paste(row, text));

    /// <summary>False when there is nothing to paste, or the row refuses it.</summary>
    public static bool Paste(AttributeRow row) => attributeClipBoard is { } text && Paste(row, text);

    private static bool Paste(AttributeRow row, string text) =>
        row.Attribute.ReadOnly || row.Label.Try(() => row.Value = Read(row, text));

    /// <summary>Stored numbers are read leniently, which would make 212 of the vector "2,1,2".</summary>
    private static object? Read(AttributeRow row, string text) =>
        row.Value is float or int && !float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out _)
            ? throw new FormatException("What was copied is not a number.")
            : row.Fragment.Load(row.Attribute, text, row.Value);

    private static string KeyOf(IBlockAttribute attribute) => attribute.Name.Replace(" ", "").ToLowerInvariant();

    private static void Forget()
    {
        argumentsClipBoard = [];
        attributeClipBoard = null;
    }
}
