using System.Text.RegularExpressions;

namespace Rollendra.Game.Scripting;

/// <summary>Finds types by the full class names in older script files. Only a name's last part counts, and only known types.</summary>
internal static partial class OldTypeNames
{
    public static Type Find(string text)
    {
        var match = TypeNamePattern().Match(text);
        var type = FindByName(match.Groups["name"].Value, text, TypeSerializer.Types);
        var argument = match.Groups["argument"];
        if (!argument.Success || !type.IsGenericTypeDefinition) return type;

        var valueTypes = TypeSerializer.Types.Except(TypeSerializer.NodeClasses);
        return TypeSerializer.Construct(type, [FindByName(argument.Value, text, valueTypes)]);
    }

    /// <param name="text">The whole text from the file, for the error message.</param>
    /// <param name="candidates">The types to search. A value's type may have the same name as a node class, for example Ease.</param>
    private static Type FindByName(string fullName, string text, IEnumerable<Type> candidates)
    {
        var name = fullName[(fullName.LastIndexOf('.') + 1)..];
        return candidates.FirstOrDefault(type => type.GetNameWithoutGenericArity() == name)
            ?? TypeSerializer.SupportedTypes2.GetValueOrDefault(name.ToLowerInvariant())
            ?? throw new ArgumentException($"Type [{text}] not supported.");
    }

    /// <summary>"Some.Where.Add" or "Some.Where.GetAttribute`1[[System.Single, library]]".</summary>
    [GeneratedRegex(@"^(?<name>[\w.]+)(`1\[+(?<argument>[\w.]+))?")]
    private static partial Regex TypeNamePattern();
}
