namespace Rollendra.Game.Core;

/// <summary>Turns paths that strangers chose into ones that can't leave their folder.</summary>
public static class SafePath
{
    /// <summary>The full path of a relative one with "/" or "\" between its parts. Throws when it would lead elsewhere.</summary>
    public static string Inside(string folder, string path)
    {
        var root = Path.GetFullPath(folder + Path.DirectorySeparatorChar);
        var full = Path.GetFullPath(Path.Combine(root, path.Replace('\\', '/')));
        if (full.Length > root.Length && full.StartsWith(root, StringComparison.Ordinal)) return full;

        var isDevice = Utils.IsDevice(Path.GetFileName(full));
        throw new UnauthorizedAccessException($"[{path}] {(isDevice ? "has the name of a device" : "leads out of its folder")}.");
    }

    /// <summary>The same, but also throws if the path leads through a link. The folder itself may be a link.</summary>
    public static string ReallyInside(string folder, string path)
    {
        var full = Inside(folder, path);
        return LeadsThroughLink(folder, full) ? throw new UnauthorizedAccessException($"[{path}] leads through a link.") : full;
    }

    /// <param name="full">A path in the folder.</param>
    public static bool LeadsThroughLink(string folder, string full)
    {
        var rootLength = Path.GetFullPath(folder + Path.DirectorySeparatorChar).Length;
        for (var part = full; part.Length > rootLength; part = Path.GetDirectoryName(part)!)
            if (PlainFile.IsLink(new FileInfo(part))) return true;
        return false;
    }
}
