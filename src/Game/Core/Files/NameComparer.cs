namespace Rollendra.Game.Core;

/// <summary>
/// Treats names as equal if they differ only in upper and lower case. It combines the rules of all file systems, dictionaries and
/// searches that the game uses, so that no two names can collide in one of them.
/// </summary>
public sealed class NameComparer : IEqualityComparer<string>
{
    public static readonly NameComparer Instance = new();

    private NameComparer()
    {
    }

    public bool Equals(string? a, string? b) => string.Equals(Folded(a), Folded(b), StringComparison.OrdinalIgnoreCase);

    public int GetHashCode(string name) => StringComparer.OrdinalIgnoreCase.GetHashCode(Folded(name)!);

    /// <summary>Needed for "ẞ": its small form "ß" has no capital, so the two would differ if only capitals were compared.</summary>
    private static string? Folded(string? name) => name?.ToLowerInvariant();
}
