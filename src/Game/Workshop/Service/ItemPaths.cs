using System.Globalization;

namespace Rollendra.Game.Workshop;

/// <summary>Converts names and URLs from the workshop service to local paths. Throws if they are invalid.</summary>
internal static class ItemPaths
{
    private const int MaxMessageLength = 200;
    private const int MaxFolders = 32;

    /// <summary>Returns the name if it is valid for files and folders on all platforms. Throws otherwise.</summary>
    public static string CheckName(string? name) => name != null && Utils.IsPortableName(name)
        ? name
        : throw new ArgumentException($"[{name?.Truncate(MaxMessageLength)}] can't be the name of a file or folder.");

    /// <summary>
    /// Returns the local path for a file of an item. Its folders are those that follow the item's id in the URL, or the whole URL if it
    /// doesn't contain the id.
    /// </summary>
    public static string GetFilePath(WorkshopItem item, FileItem file, string folder)
    {
        // Decode the names after splitting the URL, because a name can contain an encoded "/".
        var segments = Array.ConvertAll(file.Url!.Split('/', StringSplitOptions.RemoveEmptyEntries), Uri.UnescapeDataString);
        var idIndex = Array.IndexOf(segments, item.Id.ToString(CultureInfo.InvariantCulture));
        var hasId = idIndex >= 0;
        var path = hasId ? segments[(idIndex + 1)..] : segments;
        if (!hasId)
        {
            // The URL starts with a scheme and a host, such as "http:" and "localhost:8080". Folder names can't contain colons.
            path[0] = path[0].TrimEnd(':');
            path[1] = path[1].Replace(':', '_');
        }

        if (path.Length > MaxFolders) throw new ArgumentException("A file of the item lies too deep in folders.");
        return SafePath.RequireInside(folder, string.Join('/', path.Select(CheckName)));
    }
}
