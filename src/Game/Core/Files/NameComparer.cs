namespace Rollendra.Game.Core;

/// <summary>
/// Which names are too much alike to be given twice: those that differ in upper and lower case alone, in whatever way some file system,
/// dictionary or search of ours sees that.
/// </summary>
public sealed class NameComparer : IEqualityComparer<string>
{
    public static readonly NameComparer Instance = new();

    private NameComparer()
    {
    }

    public bool Equals(string? a, string? b) => string.Equals(Folded(a), Folded(b), StringComparison.OrdinalIgnoreCase);

    public int GetHashCode(string name) => StringComparer.OrdinalIgnoreCase.GetHashCode(Folded(name)!);

    /// <summary>"ẞ" has a small form that has no capital.</summary>
    private static string? Folded(string? name) => name?.ToLowerInvariant();
}
