using Rollendra.Game.Blocks;

namespace Rollendra.Game.Inspector;

/// <summary>
/// Holds copied values as the texts that levels store: those of a whole section, and that of a single row. They can only be pasted into
/// rows of the same kind, because many texts can be read as another kind too. If one row refuses its value, no row changes.
/// </summary>
internal static class AttributeClipboard
{
    private const AttributeModifier File = AttributeModifier.ResourcePath | AttributeModifier.ResourceAudio;

    private static Dictionary<string, Copied> argumentsClipBoard = [];
    private static Copied? attributeClipBoard;

    static AttributeClipboard() => Application.Ended += Forget;

    public static void Copy(IBlockFragment fragment)
    {
        argumentsClipBoard = [];
        foreach (var attribute in fragment.Attributes)
            if (Read(fragment, attribute) is { } copied) argumentsClipBoard[KeyOf(attribute)] = copied;
    }

    public static void Copy(AttributeRow row) => attributeClipBoard = Read(row.Fragment, row.Attribute);

    /// <summary>Fills the rows whose name and kind match a copied value. Returns false if a row refuses its value.</summary>
    public static bool Paste(IEnumerable<AttributeRow> rows)
    {
        var filled = new List<(AttributeRow Row, object? Before)>();
        return rows.All(row => !argumentsClipBoard.TryGetValue(KeyOf(row.Attribute), out var copied)
            || row.Label.Try(() => FillNext(row, copied)));

        void FillNext(AttributeRow row, Copied copied)
        {
            try
            {
                if (Fits(row, copied, out var value)) filled.Add((row, Fill(row, value)));
            }
            catch
            {
                foreach (var (earlier, before) in filled) earlier.Value = before;
                throw;
            }
        }
    }

    /// <summary>False when there is nothing to paste, or the row refuses it.</summary>
    public static bool Paste(AttributeRow row) => attributeClipBoard is { } copied && row.Label.Try(() => Fill(
        row,
        Fits(row, copied, out var value)
            ? value
            : throw new FormatException("What was copied is of another kind, or does not exist here.")));

    /// <summary>Returns what was there before.</summary>
    private static object? Fill(AttributeRow row, object? value)
    {
        var before = row.Value;
        if (row.Attribute.ReadOnly) return before;

        try
        {
            row.Value = value;
        }
        catch
        {
            // Some blocks only find out that they can't use a value after they have stored it.
            row.Value = before;
            throw;
        }

        return before;
    }

    /// <summary>Whether the value is of the row's kind, and what it refers to exists here. It may come from another level.</summary>
    private static bool Fits(AttributeRow row, Copied copied, out object? value)
    {
        value = null;
        if (copied.Kind != KindOf(row.Attribute)) return false;

        // Loading changes some kinds of values in place, so the row's present value is copied first.
        value = row.Fragment.Load(row.Attribute, copied.Text, row.Value is ICopied current ? current.Copy() : row.Value);
        return copied.Text == "" || value switch
        {
            null or ITrigger { Component: null } => false,
            SceneObject?[] blocks => blocks.Count(block => block is null) == copied.Text.Split('|').Count(guid => guid == ""),
            Options choice => choice.selectedOptions.Any(choice.options.Contains),
            _ => true,
        };
    }

    private static Copied? Read(IBlockFragment fragment, IBlockAttribute attribute) =>
        fragment.Save(attribute) is { } text ? new Copied(text, KindOf(attribute)) : null;

    private static Kind KindOf(IBlockAttribute attribute)
    {
        var type = attribute.GetType().GenericTypeArguments[0];
        if (type == typeof(int)) type = typeof(float);
        if (type.IsAssignableTo(typeof(Component))) type = typeof(SceneObject);
        return new Kind(type, attribute.Modifier & File);
    }

    private static string KeyOf(IBlockAttribute attribute) => attribute.Name.Replace(" ", "").ToLowerInvariant();

    private static void Forget()
    {
        argumentsClipBoard = [];
        attributeClipBoard = null;
    }

    /// <param name="Text">As levels store it.</param>
    private sealed record Copied(string Text, Kind Kind);

    /// <summary>The kind of a row's value. All numbers count as one kind, and so do references to a block and to its components.</summary>
    /// <param name="File">Tells file names from other texts.</param>
    private sealed record Kind(Type Type, AttributeModifier File);
}
