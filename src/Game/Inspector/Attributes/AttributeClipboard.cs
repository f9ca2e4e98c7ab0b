using Rollendra.Game.Blocks;

namespace Rollendra.Game.Inspector;

/// <summary>
/// The inspector's clipboard. It holds the values of one section, and separately the value of one row, serialized in the same way as in
/// level files. Values can only be pasted into rows of the same kind, because the same text may be valid for several kinds.
/// </summary>
internal static class AttributeClipboard
{
    private const AttributeModifier FileModifiers = AttributeModifier.ResourcePath | AttributeModifier.ResourceAudio;

    private static Dictionary<string, ClipboardEntry> argumentsClipBoard = [];
    private static ClipboardEntry? attributeClipBoard;

    static AttributeClipboard() => Application.Ended += Forget;

    public static void Copy(IBlockFragment fragment)
    {
        argumentsClipBoard = [];
        foreach (var attribute in fragment.Attributes)
            if (CopyOf(fragment, attribute) is { } copied) argumentsClipBoard[KeyOf(attribute)] = copied;
    }

    public static void Copy(AttributeRow row) => attributeClipBoard = CopyOf(row.Fragment, row.Attribute);

    /// <summary>Fills the rows that match by name and kind. If one refuses its value, restores all old values and returns false.</summary>
    public static bool Paste(IEnumerable<AttributeRow> rows)
    {
        var filled = new List<(AttributeRow Row, object? OldValue)>();
        foreach (var row in rows)
        {
            if (!argumentsClipBoard.TryGetValue(KeyOf(row.Attribute), out var copied)) continue;

            var isAccepted = row.Label.RunAndShowError(() => FillOrRestoreAll(row, copied));
            if (!isAccepted) return false;
        }

        return true;

        void FillOrRestoreAll(AttributeRow row, ClipboardEntry copied)
        {
            try
            {
                if (!TryLoad(row, copied, out var value)) return;

                var oldValue = Fill(row, value);
                filled.Add((row, oldValue));
            }
            catch
            {
                foreach (var (filledRow, oldValue) in filled) filledRow.Value = oldValue;
                throw;
            }
        }
    }

    /// <summary>False when there is nothing to paste, or the row refuses it.</summary>
    public static bool Paste(AttributeRow row)
    {
        if (attributeClipBoard is not { } copied) return false;

        return row.Label.RunAndShowError(() =>
        {
            if (!TryLoad(row, copied, out var value))
                throw new FormatException("What was copied is of another kind, or does not exist here.");
            Fill(row, value);
        });
    }

    /// <summary>Sets the value of a row, and returns the previous one.</summary>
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

    /// <summary>Returns false if the value isn't of the row's kind, or refers to something that only exists in another level.</summary>
    private static bool TryLoad(AttributeRow row, ClipboardEntry copied, out object? value)
    {
        value = null;
        if (copied.Kind != KindOf(row.Attribute)) return false;

        // For some kinds, Load changes the given value instead of creating a new one. So it gets a copy.
        var currentValue = row.Value is ICopyable copyable ? copyable.Copy() : row.Value;
        value = row.Fragment.Load(row.Attribute, copied.Text, currentValue);
        return copied.Text == "" || ExistsHere(value, copied.Text);
    }

    /// <summary>Returns false if the text refers to something that this level doesn't have, such as a block of another level.</summary>
    private static bool ExistsHere(object? value, string text) => value switch
    {
        null or ITrigger { Component: null } => false,

        // Blocks that this level doesn't have are null. So are empty entries, whose serialized GUID is "".
        SceneObject?[] blocks => blocks.Count(block => block is null) == text.Split('|').Count(guid => guid == ""),
        Options choice => choice.selectedOptions.Any(choice.options.Contains),
        _ => true,
    };

    private static ClipboardEntry? CopyOf(IBlockFragment fragment, IBlockAttribute attribute) =>
        fragment.Save(attribute) is { } text ? new ClipboardEntry(text, KindOf(attribute)) : null;

    private static Kind KindOf(IBlockAttribute attribute)
    {
        var type = attribute.GetType().GenericTypeArguments[0];
        if (type == typeof(int)) type = typeof(float);
        if (type.IsAssignableTo(typeof(Component))) type = typeof(SceneObject);
        return new Kind(type, attribute.Modifier & FileModifiers);
    }

    private static string KeyOf(IBlockAttribute attribute) => attribute.Name.Replace(" ", "").ToLowerInvariant();

    private static void Forget()
    {
        argumentsClipBoard = [];
        attributeClipBoard = null;
    }

    /// <param name="Text">The serialized value.</param>
    private sealed record ClipboardEntry(string Text, Kind Kind);

    /// <summary>The kind of a row's value. All numbers count as one kind, and so do references to a block and to its components.</summary>
    /// <param name="File">Tells file names from other texts.</param>
    private sealed record Kind(Type Type, AttributeModifier File);
}
