namespace Rollendra.Game.Core;

/// <summary>
/// The one rule for which two names are the same: those that any file system, dictionary or search of ours could take for each other.
/// </summary>
public sealed class NameComparer : IEqualityComparer<string>
{
    public static readonly NameComparer Instance = new();

    private NameComparer()
    {
    }

    public bool Equals(string? a, string? b) => string.Equals(Folded(a), Folded(b), StringComparison.InvariantCultureIgnoreCase);

    public int GetHashCode(string name) => StringComparer.InvariantCultureIgnoreCase.GetHashCode(Folded(name)!);

    /// <summary>Down and up again: "ẞ" has a small form that has no capital, and "ſ" a capital with another small form.</summary>
    private static string? Folded(string? name) => name?.ToLowerInvariant().ToUpperInvariant();
}
