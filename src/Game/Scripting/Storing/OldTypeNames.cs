using System.Text.RegularExpressions;

namespace Rollendra.Game.Scripting;

/// <summary>Finds types by the class names in old script files. Ignores namespaces, and only finds types that scripts can use.</summary>
internal static partial class OldTypeNames
{
    public static Type Find(string text)
    {
        var match = TypeNamePattern().Match(text);
        var type = FindByName(match.Groups["name"].Value, text, TypeSerializer.Types);
        var argument = match.Groups["argument"];
        if (!argument.Success || !type.IsGenericTypeDefinition) return type;

        // Exclude node classes, because some have the same name as a value type. For example, Ease is both a node and an enum.
        var valueTypes = TypeSerializer.Types.Except(TypeSerializer.NodeClasses);
        return TypeSerializer.Construct(type, [FindByName(argument.Value, text, valueTypes)]);
    }

    /// <param name="text">The complete text from the file, for the error message.</param>
    /// <param name="candidates">The types to search.</param>
    private static Type FindByName(string fullName, string text, IEnumerable<Type> candidates)
    {
        var name = fullName[(fullName.LastIndexOf('.') + 1)..];
        return candidates.FirstOrDefault(type => type.GetNameWithoutGenericArity() == name)
            ?? TypeSerializer.FindByKey(name.ToLowerInvariant())
            ?? throw new ArgumentException($"Type [{text}] not supported.");
    }

    /// <summary>Matches names such as "Some.Namespace.Add" or "Some.Namespace.GetAttribute`1[[System.Single, mscorlib]]".</summary>
    [GeneratedRegex(@"^(?<name>[\w.]+)(`1\[+(?<argument>[\w.]+))?")]
    private static partial Regex TypeNamePattern();
}
