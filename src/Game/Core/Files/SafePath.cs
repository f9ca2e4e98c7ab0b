namespace Rollendra.Game.Core;

/// <summary>Turns paths that strangers chose into ones that can't leave their folder.</summary>
public static class SafePath
{
    /// <summary>The full path of a relative one with "/" or "\" between its parts. Throws when it would lead elsewhere.</summary>
    public static string Inside(string folder, string path)
    {
        var root = Path.GetFullPath(folder + Path.DirectorySeparatorChar);
        var full = Path.GetFullPath(Path.Combine(root, path.Replace('\\', '/')));
        if (full.Length == root.Length || !full.StartsWith(root, StringComparison.Ordinal))
            throw new UnauthorizedAccessException($"[{path}] leads out of its folder.");
        return full;
    }
}
