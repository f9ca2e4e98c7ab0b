using System.Globalization;
using System.Text.RegularExpressions;

namespace Rollendra.Game.Workshop;

/// <summary>Turns the names and addresses that the service gives into places on the disk, or refuses them.</summary>
internal static partial class ItemPaths
{
    private const int LongestName = 200;
    private const int MostFolders = 32;

    /// <summary>The name, if it is that of one plain file or folder on every platform.</summary>
    public static string CheckName(string? name)
    {
        if (name?.Length > LongestName || Device().IsMatch(name ?? ""))
            throw new ArgumentException($"[{name!.Truncate(LongestName)}] can't be the name of a file or folder.");
        return Utils.CheckFileName(name);
    }

    /// <summary>What follows the item's id in the address is the path; without the id all of the address is.</summary>
    public static string OfFile(WorkshopItem item, FileItem file, string folder)
    {
        var segments = file.Url!.Split('/', StringSplitOptions.RemoveEmptyEntries);
        var root = Array.IndexOf(segments, item.Id.ToString(CultureInfo.InvariantCulture));
        if (root < 0)
        {
            // Scheme and host come with colons, which no folder can have.
            segments[0] = segments[0].TrimEnd(':');
            segments[1] = segments[1].Replace(':', '_');
        }

        var path = segments[(root + 1)..];
        if (path.Length > MostFolders) throw new ArgumentException("A file of the item lies too deep in folders.");
        return SafePath.Inside(folder, string.Join('/', path.Select(CheckName)));
    }

    /// <summary>On Windows these are devices in every folder, whatever their extension.</summary>
    [GeneratedRegex(@"^(CON|PRN|AUX|NUL|CONIN\$|CONOUT\$|(COM|LPT)[0-9¹²³]) *(\.|$)",
        RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex Device();
}
