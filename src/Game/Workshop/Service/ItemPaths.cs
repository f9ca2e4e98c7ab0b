using System.Globalization;

namespace Rollendra.Game.Workshop;

/// <summary>Turns the names and addresses that the service gives into paths on the disk, or refuses them.</summary>
internal static class ItemPaths
{
    private const int MaxMessageLength = 200;
    private const int MaxFolders = 32;

    /// <summary>Returns the name if a file or folder can have it on every platform. Throws otherwise.</summary>
    public static string CheckName(string? name) => name != null && Utils.IsPortableName(name)
        ? name
        : throw new ArgumentException($"[{name?.Truncate(MaxMessageLength)}] can't be the name of a file or folder.");

    /// <summary>
    /// Where a file of an item is saved: under the part of its address after the item's id, or under the whole address if the id isn't in
    /// it.
    /// </summary>
    public static string OfFile(WorkshopItem item, FileItem file, string folder)
    {
        // Decoded only after the address is split, since an encoded "/" is part of a name.
        var segments = Array.ConvertAll(file.Url!.Split('/', StringSplitOptions.RemoveEmptyEntries), Uri.UnescapeDataString);
        var idIndex = Array.IndexOf(segments, item.Id.ToString(CultureInfo.InvariantCulture));
        if (idIndex < 0)
        {
            // Scheme and host come with colons, which no folder can have.
            segments[0] = segments[0].TrimEnd(':');
            segments[1] = segments[1].Replace(':', '_');
        }

        var path = idIndex < 0 ? segments : segments[(idIndex + 1)..];
        if (path.Length > MaxFolders) throw new ArgumentException("A file of the item lies too deep in folders.");
        return SafePath.Inside(folder, string.Join('/', path.Select(CheckName)));
    }
}
