using System.Buffers;
using System.Text;
using System.Text.RegularExpressions;
using System.Text.Unicode;

namespace Rollendra.Game.Core;

public static partial class Utils
{
    /// <summary>What any of the platforms forbids: levels travel between them.</summary>
    private static readonly SearchValues<char> forbidden =
        SearchValues.Create([.. "<>:\"/\\|?*", .. Enumerable.Range(0, 32).Select(code => (char)code)]);

    /// <summary>File systems end at 255 bytes; the rest is for a number and an ending.</summary>
    private const int LongestName = 200;

    private static readonly StringComparison pathComparison =
        OperatingSystem.IsWindows() || OperatingSystem.IsMacOS() ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal;

    /// <summary>Names of dots and spaces alone would mean a folder itself or the one above it.</summary>
    public static bool IsStringValidFileName(string fileName) =>
        fileName.AsSpan().IndexOfAny(forbidden) < 0 && fileName.Trim('.', ' ').Length > 0;

    /// <summary>
    /// The name, if a file or folder can have it. Names are typed by users and come with downloads, and anything but a plain one could
    /// lead elsewhere.
    /// </summary>
    public static string CheckFileName(string? name) =>
        name != null && IsPlainName(name) ? name : throw new ArgumentException($"[{name}] can't be the name of a file or folder.");

    public static bool IsPlainName(string name) =>
        IsStringValidFileName(name) && name.Trim() == name && !name.EndsWith('.') && !IsDevice(name);

    /// <summary>Plain on every system, so that a level with such a file can travel.</summary>
    public static bool IsPortableName(string name) => name.Length <= LongestName && IsPlainName(name) && !AnyDevice().IsMatch(name);

    /// <summary>Windows finds its devices, such as "Con" and "nul", in every folder; elsewhere these are names like any other.</summary>
    internal static bool IsDevice(string name) => Path.GetFullPath("/" + name).StartsWith(@"\\.\", StringComparison.Ordinal);

    /// <summary>The nearest name that a file or folder can have on every system, for things that were named elsewhere.</summary>
    public static string ToFileName(string name, string otherwise)
    {
        var plain = string.Concat(name.Select(letter => forbidden.Contains(letter) ? '-' : letter));
        while (plain != plain.Trim().TrimEnd('.')) plain = plain.Trim().TrimEnd('.');
        if (AnyDevice().IsMatch(plain)) plain = "_" + plain;

        // A picture is none without its ending.
        var ending = Path.GetExtension(plain) is { Length: <= 10 } kind ? kind : "";
        var bytes = new byte[LongestName - Encoding.UTF8.GetByteCount(ending)];
        var stem = plain.AsSpan(0, plain.Length - ending.Length);
        Utf8.FromUtf16(stem, bytes, out var taken, out var length);
        var kept = Encoding.UTF8.GetString(bytes, 0, length);
        if (taken < stem.Length) kept = kept.TrimEnd(' ', '.');
        return kept + ending is { Length: > 0 } near ? near : otherwise;
    }

    /// <summary>
    /// Files that only the target has stay. A rejected folder is skipped with all it holds. So are links, which could bring in anything.
    /// </summary>
    public static void CopyDirectory(string sourceDirectory, string targetDirectory, Predicate<FileSystemInfo>? filter = null) =>
        CopyDirectory(new DirectoryInfo(sourceDirectory), new DirectoryInfo(targetDirectory), filter);

    public static void CopyDirectory(DirectoryInfo source, DirectoryInfo target, Predicate<FileSystemInfo>? filter = null)
    {
        if (!IsSame(source.FullName, target.FullName)) CopyTree(source, target, filter);
    }

    /// <summary>Files of the same name in the target are replaced, its others stay. Empty folders and links are not taken along.</summary>
    public static void MoveDirectory(string source, string target)
    {
        var from = Path.TrimEndingDirectorySeparator(source.NormalizePath());
        var to = Path.TrimEndingDirectorySeparator(target.NormalizePath());
        if (IsSame(from, to))
        {
            if (from != to) Directory.Move(from, to);
            return;
        }

        // Outer folders come first, so that a folder can also be emptied into one of those that hold it.
        foreach (var file in PlainFile.In(new DirectoryInfo(from)).ToList())
        {
            var place = Path.Combine(to, Path.GetRelativePath(from, file.FullName));
            Directory.CreateDirectory(Path.GetDirectoryName(place)!);
            File.Move(file.FullName, place, overwrite: true);
        }

        DeleteEmptyFolders(from);
    }

    /// <summary>The name itself if it is free, else with the next free number in brackets.</summary>
    public static string AlternativeName(Predicate<string> isTaken, string name)
    {
        while (isTaken(name.ToLowerInvariant()))
        {
            var (open, close) = (name.LastIndexOf('('), name.LastIndexOf(')'));
            var number = open >= 0 && open < close ? name[(open + 1)..close].ToInt() : 0;
            name = number is >= 1 and < int.MaxValue ? $"{name[..open]}({number + 1})" : $"{name} (1)";
        }

        return name;
    }

    public static string AlternativeName(IEnumerable<string> takenNames, string name)
    {
        var taken = takenNames.ToHashSet(NameComparer.Instance);
        return AlternativeName(taken.Contains, name);
    }

    /// <summary>The path with a free name. A name counts as taken whatever its extension is.</summary>
    public static string AlternativeFileName(string filePath)
    {
        var folder = Path.GetDirectoryName(Path.GetFullPath(filePath))!;
        var taken = Directory.GetFiles(folder).Select(file => Path.GetFileNameWithoutExtension(file));
        return Path.Combine(folder, AlternativeName(taken, Path.GetFileNameWithoutExtension(filePath)) + Path.GetExtension(filePath));
    }

    /// <summary>The path of a free name, extension included, beside the file.</summary>
    [Obsolete("This method has been deprecated.")]
    public static string AlternativeFileName(string file, string newFileName)
    {
        var folder = new FileInfo(file).Directory!;
        return Path.Combine(folder.FullName, AlternativeName(folder.GetFiles().Select(other => other.Name), newFileName));
    }

    /// <summary>A free name for a new folder, not its path.</summary>
    public static string AlternativeDirectoryName(string directoryPath, string name) => Directory.Exists(directoryPath)
        ? AlternativeName(Directory.GetDirectories(directoryPath).Select(folder => Path.GetFileName(folder)), name)
        : name;

    /// <summary>The way between two full paths, of which those without an extension count as folders.</summary>
    public static string GetRelativePath(string fromPath, string toPath)
    {
        if (fromPath.IsNullOrEmpty()) throw new ArgumentNullException(nameof(fromPath));
        if (toPath.IsNullOrEmpty()) throw new ArgumentNullException(nameof(toPath));
        var from = new Uri(AppendDirectorySeparatorChar(fromPath));
        var to = new Uri(AppendDirectorySeparatorChar(toPath));
        if (from.Scheme != to.Scheme) return toPath;

        var way = Uri.UnescapeDataString(from.MakeRelativeUri(to).ToString());
        return to.IsFile ? way.Replace('/', Path.DirectorySeparatorChar) : way;
    }

    /// <summary>Unless the path has an extension.</summary>
    public static string AppendDirectorySeparatorChar(string path) =>
        Path.HasExtension(path) ? path : path.WithEnding($"{Path.DirectorySeparatorChar}");

    public static DirectoryInfo CreateDir(params string[] pathFragments) => Directory.CreateDirectory(Path.Combine(pathFragments));

    public static void EnsureDirectory(string path, bool clear = false)
    {
        if (clear && Directory.Exists(path)) Directory.Delete(path, recursive: true);
        Directory.CreateDirectory(path);
    }

    /// <summary>A file, or a folder with all that it holds.</summary>
    public static void Delete(string path)
    {
        if (Directory.Exists(path)) Directory.Delete(path, recursive: true);
        else File.Delete(path);
    }

    public static void OpenInExplorer(string path) => Desktop.OpenFolder(path);

    private static void CopyTree(DirectoryInfo source, DirectoryInfo target, Predicate<FileSystemInfo>? filter)
    {
        bool IsWanted(FileSystemInfo entry) => !PlainFile.IsLink(entry) && (filter?.Invoke(entry) ?? true);
        target.Create();
        foreach (var file in source.GetFiles().Where(IsWanted)) file.CopyTo(Path.Combine(target.FullName, file.Name), overwrite: true);
        foreach (var folder in source.GetDirectories().Where(IsWanted))
            CopyTree(folder, new DirectoryInfo(Path.Combine(target.FullName, folder.Name)), filter);
    }

    /// <summary>Throws when the target lies within the source, which could only end in a mess.</summary>
    private static bool IsSame(string source, string target)
    {
        var from = Path.TrimEndingDirectorySeparator(source);
        var to = Path.TrimEndingDirectorySeparator(target);
        if (to.StartsWith(from + Path.DirectorySeparatorChar, pathComparison))
            throw new ArgumentException($"[{target}] lies within [{source}].", nameof(target));
        return from.Equals(to, pathComparison);
    }

    private static void DeleteEmptyFolders(string folder)
    {
        foreach (var inner in new DirectoryInfo(folder).GetDirectories().Where(inner => !PlainFile.IsLink(inner)))
            DeleteEmptyFolders(inner.FullName);
        if (!Directory.EnumerateFileSystemEntries(folder).Any()) Directory.Delete(folder);
    }

    /// <summary>To Windows these are devices whatever their extension.</summary>
    [GeneratedRegex(@"^(CON|PRN|AUX|NUL|CONIN\$|CONOUT\$|(COM|LPT)[0-9¹²³]) *(\.|$)",
        RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex AnyDevice();
}
