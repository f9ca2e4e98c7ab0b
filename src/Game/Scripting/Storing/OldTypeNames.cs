using System.Text.RegularExpressions;

namespace Rollendra.Game.Scripting;

/// <summary>Reads the whole class names of older script files. Only the last word counts, and only within the table of types.</summary>
internal static partial class OldTypeNames
{
    public static Type Find(string text)
    {
        var parts = Form().Match(text);
        var type = Named(parts.Groups["name"].Value, text, TypeSerializer.Types);
        return parts.Groups["argument"] is { Success: true } argument && type.IsGenericTypeDefinition
            ? TypeSerializer.Construct(type, [Named(argument.Value, text, TypeSerializer.Types.Except(TypeSerializer.NodeClasses))])
            : type;
    }

    /// <param name="among">A constant's value may bear the name of a node: an ease is both.</param>
    private static Type Named(string qualified, string text, IEnumerable<Type> among)
    {
        var name = qualified[(qualified.LastIndexOf('.') + 1)..];
        return among.FirstOrDefault(type => type.GetNameWithoutGenericArity() == name)
            ?? TypeSerializer.SupportedTypes2.GetValueOrDefault(name.ToLowerInvariant())
            ?? throw new ArgumentException($"Type [{text}] not supported.");
    }

    /// <summary>"Some.Where.Add" or "Some.Where.GetAttribute`1[[System.Single, library]]".</summary>
    [GeneratedRegex(@"^(?<name>[\w.]+)(`1\[+(?<argument>[\w.]+))?")]
    private static partial Regex Form();
}
