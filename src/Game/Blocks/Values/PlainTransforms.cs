/*
 * Converts simple attribute values to stored texts and back: single values, option lists, integer
 * lists and grids of booleans. NumberText parses the numbers, PartText escapes the options, and
 * JSON helpers in Utils handle grids and older option texts. Only OptionsTransform needs the
 * context, because it fills in the attribute's current Options.
 */
namespace Rollendra.Game.Blocks;

internal sealed class BoolTransform : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context) => (bool)value! ? "True" : "False";

    /// <summary>
    /// Any text but "true" counts as false instead of being refused: " TRUE " gives true, "1" gives
    /// false.
    /// </summary>
    public object Deserialize(string value, TransformContext? context) => value.Trim().Equals("true", StringComparison.OrdinalIgnoreCase);
}

internal sealed class FloatTransform : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context) => NumberText.Write((float)value!);

    public object Deserialize(string value, TransformContext? context) => NumberText.Read(value);
}

internal sealed class IntTransform : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context) => ((int)value!).ToString();

    /// <summary>
    /// The lenient style reads "1,000" as 1000 and "2.0" as 2, but "2.5" throws, since an int can't
    /// hold the fraction.
    /// </summary>
    public object Deserialize(string value, TransformContext? context) => NumberText.ReadInt(value);
}

internal sealed class StringTransform : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context) => (string)value!;

    public object Deserialize(string value, TransformContext? context) => value;
}

internal sealed class EmumTransform(Type enumType) : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context) => value!.ToString()!;

    /// <summary>
    /// Names must match exactly, including case. Enum.Parse alone would also accept a number that
    /// belongs to no member.
    /// </summary>
    public object Deserialize(string value, TransformContext? context) => Enum.GetNames(enumType).Contains(value)
        ? Enum.Parse(enumType, value)
        : throw new FormatException($"[{enumType.Name}] has no member [{value}].");
}

/// <summary>Stores only the selected options. The list of all options comes from the attribute.</summary>
internal sealed class OptionsTransform : ITransformAttribute
{
    /// <summary>The start of the text in older levels, which stored all options as JSON.</summary>
    private const string OldForm = "{\"options\":";

    /// <summary>
    /// Escaping keeps a "|" inside an option apart from the separators: "a|b" and "c" become
    /// "\a\pb|c".
    /// </summary>
    public string Serialize(object? value, TransformContext? context) =>
        string.Join('|', ((Options)value!).selectedOptions.Select(option => PartText.Escape(option, "|")));

    /// <summary>
    /// Changes the object in context.Original and returns that same object, so the attribute's
    /// current value is already altered when the caller gets the result.
    /// </summary>
    public object Deserialize(string value, TransformContext? context)
    {
        var options = context?.Original as Options ?? throw new ArgumentException("There are no options to choose from.");
        options.selectedOptions = value.StartsWith(OldForm, StringComparison.Ordinal)
            ? Utils.FromJsonOld<Options>(value)!.selectedOptions
            : Array.ConvertAll(value.Split('|'), PartText.Unescape);
        return options;
    }
}

/// <summary>Stores a list of integers, such as the numbers of the players who start at a checkpoint.</summary>
internal sealed class PlayerPositionsTransform : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context) => string.Join(',', (IEnumerable<int>)value!);

    /// <summary>
    /// An empty text needs its own case, because Split would return one empty piece, which ReadInt
    /// can't parse.
    /// </summary>
    public object Deserialize(string value, TransformContext? context) =>
        value == "" ? [] : Array.ConvertAll(value.Split(','), NumberText.ReadInt);
}

internal sealed class BoolGridTransform : ITransformAttribute
{
    public string? Serialize(object? value, TransformContext? context) => Utils.ToJsonOld(value, ignoreFormating: true);

    public object? Deserialize(string value, TransformContext? context) => Utils.FromJsonOld<List<bool[,]>>(value);
}
