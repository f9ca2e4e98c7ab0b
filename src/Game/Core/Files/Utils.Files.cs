using System.Buffers;
using System.Text;
using System.Text.RegularExpressions;
using System.Text.Unicode;

namespace Rollendra.Game.Core;

public static partial class Utils
{
    /// <summary>Characters that aren't allowed in file names on at least one platform. Levels are shared between platforms.</summary>
    private static readonly SearchValues<char> forbidden =
        SearchValues.Create([.. "<>:\"/\\|?*", .. Enumerable.Range(0, 32).Select(code => (char)code)]);

    /// <summary>Maximum length in bytes. File systems allow 255. The rest is reserved for a number and an extension.</summary>
    private const int MaxNameBytes = 200;

    private static readonly StringComparison pathComparison =
        OperatingSystem.IsWindows() || OperatingSystem.IsMacOS() ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal;

    /// <summary>Names that only consist of dots and spaces are invalid, because "." and ".." refer to folders.</summary>
    public static bool IsStringValidFileName(string fileName) =>
        fileName.AsSpan().IndexOfAny(forbidden) < 0 && fileName.Trim('.', ' ').Length > 0;

    /// <summary>
    /// Returns the name if it's a valid file or folder name, otherwise throws. Has to be called for names from users and downloads, which
    /// could contain a path to another folder.
    /// </summary>
    public static string CheckFileName(string? name) =>
        name != null && IsPlainName(name) ? name : throw new ArgumentException($"[{name}] can't be the name of a file or folder.");

    public static bool IsPlainName(string name) =>
        IsStringValidFileName(name) && name.Trim() == name && !name.EndsWith('.') && !IsDevice(name);

    /// <summary>Whether the name is valid on all platforms, so that a level with such a file can be shared.</summary>
    public static bool IsPortableName(string name) => name.Length <= MaxNameBytes && IsPlainName(name) && !AnyDevice().IsMatch(name);

    /// <summary>
    /// Whether this platform reserves the name for a device. Windows does so for names such as "Con" and "nul" in every folder: it converts
    /// them to paths such as "\\.\nul".
    /// </summary>
    internal static bool IsDevice(string name) => Path.GetFullPath("/" + name).StartsWith(@"\\.\", StringComparison.Ordinal);

    /// <summary>Converts any text to a similar file name that is valid on all platforms.</summary>
    /// <param name="otherwise">Returned if the text contains no valid characters.</param>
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
        // Repeated, because there can be more spaces in front of the removed dots.
        while (true)
        {
            var trimmed = name.Trim().TrimEnd('.');
            if (trimmed == name) return name;
            name = trimmed;
        }
    }

    /// <summary>Truncates a long name to MaxNameBytes. Keeps the extension, because images aren't recognised without it.</summary>
    private static string Shorten(string name)
    {
        const int maxExtensionLength = 10;
        var extension = Path.GetExtension(name);
        if (extension.Length > maxExtensionLength) extension = "";

        // FromUtf16 stops when the buffer is full. It never splits a character.
        var stem = name.AsSpan(0, name.Length - extension.Length);
        var buffer = new byte[MaxNameBytes - Encoding.UTF8.GetByteCount(extension)];
        Utf8.FromUtf16(stem, buffer, out var charsRead, out var bytesWritten);
        var shortened = Encoding.UTF8.GetString(buffer, 0, bytesWritten);

        var isTruncated = charsRead < stem.Length;
        if (isTruncated) shortened = shortened.TrimEnd(' ', '.');
        return shortened + extension;
    }

    /// <summary>
    /// Copies the content of a folder into another folder, which keeps its other files. Skips links, which could lead anywhere, and
    /// everything that the filter rejects.
    /// </summary>
    public static void CopyDirectory(string sourceDirectory, string targetDirectory, Predicate<FileSystemInfo>? filter = null) =>
        CopyDirectory(new DirectoryInfo(sourceDirectory), new DirectoryInfo(targetDirectory), filter);

    public static void CopyDirectory(DirectoryInfo source, DirectoryInfo target, Predicate<FileSystemInfo>? filter = null)
    {
        ThrowIfTargetInsideSource(source.FullName, target.FullName);
        if (!IsSame(source.FullName, target.FullName)) CopyTree(source, target, filter);
    }

    /// <summary>
    /// Moves the content of a folder into another folder, which keeps its other files. Replaces files of the same name. Empty folders and
    /// links aren't moved.
    /// </summary>
    public static void MoveDirectory(string source, string target)
    {
        var from = Path.TrimEndingDirectorySeparator(source.NormalizePath());
        var to = Path.TrimEndingDirectorySeparator(target.NormalizePath());
        ThrowIfTargetInsideSource(from, to);
        if (IsSame(from, to))
        {
            var differsInCase = from != to;
            if (differsInCase) Directory.Move(from, to);
            return;
        }

        // The order matters when "a/b" is moved to "a". EnumerateFiles lists the files of a folder before those of its subfolders, so
        // "a/b/file" is moved away before "a/b/b/file" takes its place.
        foreach (var file in PlainFile.EnumerateFiles(new DirectoryInfo(from)).ToList())
        {
            var newPath = Path.Combine(to, Path.GetRelativePath(from, file.FullName));
            Directory.CreateDirectory(Path.GetDirectoryName(newPath)!);
            File.Move(file.FullName, newPath, overwrite: true);
        }

        DeleteEmptyFolders(from);
    }

    /// <summary>Returns the name if it's free, otherwise the name with the next free number in brackets.</summary>
    /// <param name="isTaken">Receives the name in lower case.</param>
    public static string AlternativeName(Predicate<string> isTaken, string name)
    {
        while (isTaken(name.ToLowerInvariant()))
        {
            var open = name.LastIndexOf('(');
            var close = name.LastIndexOf(')');
            var number = open >= 0 && open < close ? name[(open + 1)..close].ToInt() : 0;

            // "Level" becomes "Level (1)", and "Level (1)" becomes "Level (2)". Text after the brackets is dropped.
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

    /// <summary>Returns the path with a free file name. The same name with another extension isn't considered free.</summary>
    public static string AlternativeFileName(string filePath)
    {
        var folder = Path.GetDirectoryName(Path.GetFullPath(filePath))!;
        var taken = Directory.GetFiles(folder).Select(file => Path.GetFileNameWithoutExtension(file));
        return Path.Combine(folder, AlternativeName(taken, Path.GetFileNameWithoutExtension(filePath)) + Path.GetExtension(filePath));
    }

    /// <summary>Returns a path with a free name in the folder of `file`. The same name with another extension is considered free.</summary>
    [Obsolete("This method has been deprecated.")]
    public static string AlternativeFileName(string file, string newFileName)
    {
        var folder = new FileInfo(file).Directory!;
        return Path.Combine(folder.FullName, AlternativeName(folder.GetFiles().Select(other => other.Name), newFileName));
    }

    /// <summary>Returns a free name for a new subfolder of `directoryPath`. Only returns the name, not the path.</summary>
    public static string AlternativeDirectoryName(string directoryPath, string name) => Directory.Exists(directoryPath)
        ? AlternativeName(Directory.GetDirectories(directoryPath).Select(folder => Path.GetFileName(folder)), name)
        : name;

    /// <summary>Returns the relative path from one full path to another. Treats a path without an extension as a folder.</summary>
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

    /// <summary>Appends the separator to the path of a folder. A path with an extension counts as a file and isn't changed.</summary>
    public static string AppendDirectorySeparatorChar(string path) =>
        Path.HasExtension(path) ? path : path.WithEnding($"{Path.DirectorySeparatorChar}");

    public static DirectoryInfo CreateDir(params string[] pathFragments) => Directory.CreateDirectory(Path.Combine(pathFragments));

    public static void EnsureDirectory(string path, bool clear = false)
    {
        if (clear && Directory.Exists(path)) Directory.Delete(path, recursive: true);
        Directory.CreateDirectory(path);
    }

    /// <summary>Deletes a file, or a folder with its contents.</summary>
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

    /// <summary>Prevents copying or moving a folder into itself.</summary>
    private static void ThrowIfTargetInsideSource(string source, string target)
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

    /// <summary>Matches names that Windows reserves for devices, with any extension.</summary>
    [GeneratedRegex(@"^(CON|PRN|AUX|NUL|CONIN\$|CONOUT\$|(COM|LPT)[0-9¹²³]) *(\.|$)",
        RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex AnyDevice();
}
