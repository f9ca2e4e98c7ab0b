namespace Rollendra.Game.Core;

/// <summary>Resolves untrusted paths, such as those in downloaded levels. Makes sure that they stay inside their folder.</summary>
public static class SafePath
{
    /// <summary>Returns the full path. The relative path may contain "/" and "\". Throws if it leaves the folder.</summary>
    public static string RequireInside(string folder, string path)
    {
        var root = Path.GetFullPath(folder + Path.DirectorySeparatorChar);
        var full = Path.GetFullPath(Path.Combine(root, path.Replace('\\', '/')));
        if (full.Length > root.Length && full.StartsWith(root, StringComparison.Ordinal)) return full;

        // On Windows, GetFullPath converts device names such as "nul" to "\\.\nul", which isn't inside the folder either.
        var reason = Utils.IsDevice(Path.GetFileName(full)) ? "has the name of a device" : "leads out of its folder";
        throw new UnauthorizedAccessException($"[{path}] {reason}.");
    }

    /// <summary>Like <see cref="RequireInside"/>, but also throws if the path contains a link. The folder itself may be a link.</summary>
    public static string RequireInsideWithoutLinks(string folder, string path)
    {
        var full = RequireInside(folder, path);
        if (LeadsThroughLink(folder, full)) throw new UnauthorizedAccessException($"[{path}] leads through a link.");
        return full;
    }

    /// <param name="full">A full path inside the folder.</param>
    public static bool LeadsThroughLink(string folder, string full)
    {
        var rootLength = Path.GetFullPath(folder + Path.DirectorySeparatorChar).Length;
        for (var part = full; part.Length > rootLength; part = Path.GetDirectoryName(part)!)
            if (PlainFile.IsLink(new FileInfo(part))) return true;
        return false;
    }
}
