using System.Buffers;
using System.Text;
using System.Text.RegularExpressions;
using System.Text.Unicode;

namespace Rollendra.Game.Core;

public static partial class Utils
{
    /// <summary>Characters that any of the platforms forbids in names, because players on different platforms share levels.</summary>
    private static readonly SearchValues<char> forbidden =
        SearchValues.Create([.. "<>:\"/\\|?*", .. Enumerable.Range(0, 32).Select(code => (char)code)]);

    /// <summary>In bytes. File systems allow 255; the rest is left for a number and an extension.</summary>
    private const int MaxNameBytes = 200;

    private static readonly StringComparison pathComparison =
        OperatingSystem.IsWindows() || OperatingSystem.IsMacOS() ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal;

    /// <summary>Names of dots and spaces alone aren't valid, because they would mean the folder itself or its parent.</summary>
    public static bool IsStringValidFileName(string fileName) =>
        fileName.AsSpan().IndexOfAny(forbidden) < 0 && fileName.Trim('.', ' ').Length > 0;

    /// <summary>
    /// Returns the name if a file or folder can have it, otherwise throws. Names are typed by users or come with downloads, and could lead
    /// out of their folder.
    /// </summary>
    public static string CheckFileName(string? name) =>
        name != null && IsPlainName(name) ? name : throw new ArgumentException($"[{name}] can't be the name of a file or folder.");

    public static bool IsPlainName(string name) =>
        IsStringValidFileName(name) && name.Trim() == name && !name.EndsWith('.') && !IsDevice(name);

    /// <summary>Whether the name is allowed on every system, so that a level with such a file can be shared.</summary>
    public static bool IsPortableName(string name) => name.Length <= MaxNameBytes && IsPlainName(name) && !AnyDevice().IsMatch(name);

    /// <summary>
    /// Windows reserves device names, such as "Con" and "nul", in every folder, and turns them into paths such as "\\.\nul". Elsewhere they
    /// are ordinary names.
    /// </summary>
    internal static bool IsDevice(string name) => Path.GetFullPath("/" + name).StartsWith(@"\\.\", StringComparison.Ordinal);

    /// <summary>Turns any name into a similar one that a file or folder can have on every system.</summary>
    /// <param name="otherwise">Returned if nothing of the name is left.</param>
    public static string ToFileName(string name, string otherwise)
    {
        var plain = string.Concat(name.Select(letter => forbidden.Contains(letter) ? '-' : letter));
        plain = TrimSpacesAndFinalDots(plain);
        if (AnyDevice().IsMatch(plain)) plain = "_" + plain;
        plain = Shorten(plain);
        return plain.Length > 0 ? plain : otherwise;
    }

    private static string TrimSpacesAndFinalDots(string name)
    {
        // Repeated, because there may be another space before the dots.
        while (true)
        {
            var trimmed = name.Trim().TrimEnd('.');
            if (trimmed == name) return name;
            name = trimmed;
        }
    }

    /// <summary>Cuts a name that is too long before its extension, because a picture isn't recognised without one.</summary>
    private static string Shorten(string name)
    {
        const int longestExtension = 10;
        var extension = Path.GetExtension(name);
        if (extension.Length > longestExtension) extension = "";

        // Converts as many whole characters as there is room for.
        var stem = name.AsSpan(0, name.Length - extension.Length);
        var stemBytes = new byte[MaxNameBytes - Encoding.UTF8.GetByteCount(extension)];
        Utf8.FromUtf16(stem, stemBytes, out var keptLength, out var byteCount);
        var kept = Encoding.UTF8.GetString(stemBytes, 0, byteCount);

        var isCut = keptLength < stem.Length;
        if (isCut) kept = kept.TrimEnd(' ', '.');
        return kept + extension;
    }

    /// <summary>
    /// Keeps files that exist only in the target. A folder that the filter rejects is skipped with everything in it. Links are skipped too,
    /// because they could bring in files from anywhere.
    /// </summary>
    public static void CopyDirectory(string sourceDirectory, string targetDirectory, Predicate<FileSystemInfo>? filter = null) =>
        CopyDirectory(new DirectoryInfo(sourceDirectory), new DirectoryInfo(targetDirectory), filter);

    public static void CopyDirectory(DirectoryInfo source, DirectoryInfo target, Predicate<FileSystemInfo>? filter = null)
    {
        ThrowIfWithin(source.FullName, target.FullName);
        if (!IsSame(source.FullName, target.FullName)) CopyTree(source, target, filter);
    }

    /// <summary>Replaces files of the same name in the target, and keeps its other files. Empty folders and links aren't moved.</summary>
    public static void MoveDirectory(string source, string target)
    {
        var from = Path.TrimEndingDirectorySeparator(source.NormalizePath());
        var to = Path.TrimEndingDirectorySeparator(target.NormalizePath());
        ThrowIfWithin(from, to);
        if (IsSame(from, to))
        {
            var differsInCase = from != to;
            if (differsInCase) Directory.Move(from, to);
            return;
        }

        // Outer files are moved first: if the target is a parent of the source, an inner file may land where an outer one was.
        foreach (var file in PlainFile.In(new DirectoryInfo(from)).ToList())
        {
            var newPath = Path.Combine(to, Path.GetRelativePath(from, file.FullName));
            Directory.CreateDirectory(Path.GetDirectoryName(newPath)!);
            File.Move(file.FullName, newPath, overwrite: true);
        }

        DeleteEmptyFolders(from);
    }

    /// <summary>Returns the name itself if it is free, otherwise the name with the next free number in brackets.</summary>
    public static string AlternativeName(Predicate<string> isTaken, string name)
    {
        while (isTaken(name.ToLowerInvariant()))
        {
            var open = name.LastIndexOf('(');
            var close = name.LastIndexOf(')');
            var number = open >= 0 && open < close ? name[(open + 1)..close].ToInt() : 0;

            // "Level" becomes "Level (1)", and "Level (1)" becomes "Level (2)".
            var hasNumber = number is >= 1 and < int.MaxValue;
            name = hasNumber ? $"{name[..open]}({number + 1})" : $"{name} (1)";
        }

        return name;
    }

    public static string AlternativeName(IEnumerable<string> takenNames, string name)
    {
        var taken = takenNames.ToHashSet(NameComparer.Instance);
        return AlternativeName(taken.Contains, name);
    }

    /// <summary>Returns the path with a free name. A name counts as taken even if the other file has another extension.</summary>
    public static string AlternativeFileName(string filePath)
    {
        var folder = Path.GetDirectoryName(Path.GetFullPath(filePath))!;
        var taken = Directory.GetFiles(folder).Select(file => Path.GetFileNameWithoutExtension(file));
        return Path.Combine(folder, AlternativeName(taken, Path.GetFileNameWithoutExtension(filePath)) + Path.GetExtension(filePath));
    }

    /// <summary>The path of a free name in the folder of the file. Here names are compared together with their extensions.</summary>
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

    /// <summary>The relative path from one full path to another. A path without an extension counts as a folder.</summary>
    public static string GetRelativePath(string fromPath, string toPath)
    {
        if (fromPath.IsNullOrEmpty()) throw new ArgumentNullException(nameof(fromPath));
        if (toPath.IsNullOrEmpty()) throw new ArgumentNullException(nameof(toPath));
        var from = new Uri(AppendDirectorySeparatorChar(fromPath));
        var to = new Uri(AppendDirectorySeparatorChar(toPath));
        if (from.Scheme != to.Scheme) return toPath;

        var relative = Uri.UnescapeDataString(from.MakeRelativeUri(to).ToString());
        return to.IsFile ? relative.Replace('/', Path.DirectorySeparatorChar) : relative;
    }

    /// <summary>Leaves a path with an extension unchanged.</summary>
    public static string AppendDirectorySeparatorChar(string path) =>
        Path.HasExtension(path) ? path : path.WithEnding($"{Path.DirectorySeparatorChar}");

    public static DirectoryInfo CreateDir(params string[] pathFragments) => Directory.CreateDirectory(Path.Combine(pathFragments));

    public static void EnsureDirectory(string path, bool clear = false)
    {
        if (clear && Directory.Exists(path)) Directory.Delete(path, recursive: true);
        Directory.CreateDirectory(path);
    }

    /// <summary>Deletes a file, or a folder with everything in it.</summary>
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

    /// <summary>A folder can't be copied or moved into itself.</summary>
    private static void ThrowIfWithin(string source, string target)
    {
        var sourceStart = Path.TrimEndingDirectorySeparator(source) + Path.DirectorySeparatorChar;
        if (Path.TrimEndingDirectorySeparator(target).StartsWith(sourceStart, pathComparison))
            throw new ArgumentException($"[{target}] lies within [{source}].", nameof(target));
    }

    private static bool IsSame(string source, string target) =>
        Path.TrimEndingDirectorySeparator(source).Equals(Path.TrimEndingDirectorySeparator(target), pathComparison);

    private static void DeleteEmptyFolders(string folder)
    {
        foreach (var inner in new DirectoryInfo(folder).GetDirectories().Where(inner => !PlainFile.IsLink(inner)))
            DeleteEmptyFolders(inner.FullName);
        if (!Directory.EnumerateFileSystemEntries(folder).Any()) Directory.Delete(folder);
    }

    /// <summary>Names that Windows takes for devices, whatever their extension is.</summary>
    [GeneratedRegex(@"^(CON|PRN|AUX|NUL|CONIN\$|CONOUT\$|(COM|LPT)[0-9¹²³]) *(\.|$)",
        RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex AnyDevice();
}
