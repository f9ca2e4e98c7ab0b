using System.Text.RegularExpressions;

namespace Rollendra.Game.Scripting;

/// <summary>Finds types by the full class names in older script files. Only a name's last part counts, and only known types.</summary>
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

    /// <param name="among">The types to search. A value's type may have the same name as a node class, for example Ease.</param>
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
