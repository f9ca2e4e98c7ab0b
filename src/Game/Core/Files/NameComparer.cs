namespace Rollendra.Game.Core;

/// <summary>
/// Case-insensitive comparer for names. Combines the case rules of all file systems and dictionaries that the game uses, so that two
/// names that differ here can't collide in any of them.
/// </summary>
public sealed class NameComparer : IEqualityComparer<string>
{
    public static readonly NameComparer Instance = new();

    private NameComparer()
    {
    }

    public bool Equals(string? a, string? b) => string.Equals(ToLower(a), ToLower(b), StringComparison.OrdinalIgnoreCase);

    public int GetHashCode(string name) => StringComparer.OrdinalIgnoreCase.GetHashCode(ToLower(name)!);

    /// <summary>Makes "ẞ" equal to "ß". OrdinalIgnoreCase alone converts to upper case, which leaves both unchanged.</summary>
    private static string? ToLower(string? name) => name?.ToLowerInvariant();
}
