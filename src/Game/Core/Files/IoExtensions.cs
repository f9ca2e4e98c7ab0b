namespace Rollendra.Game.Core;

/// <summary>Measures and copies folders.</summary>
public static class IoExtensions
{
    /// <summary>Returns the total size in bytes of all files in the folder and its subfolders.</summary>
    public static long DirectorySize(this string directoryPath) =>
        PlainFile.EnumerateFiles(new DirectoryInfo(directoryPath)).Sum(file => file.Length);

    public static void CopyDirectory(string sourceDirectory, string targetDirectory) =>
        Copy(new DirectoryInfo(sourceDirectory), new DirectoryInfo(targetDirectory));

    /// <summary>Copies a folder and prints the name of each file to the console. The filter is only used for printing.</summary>
    public static void Copy(DirectoryInfo source, DirectoryInfo target) => Utils.CopyDirectory(source, target, entry =>
    {
        var copyPath = Path.Combine(target.FullName, Path.GetRelativePath(source.FullName, entry.FullName));
        if (entry is FileInfo) Console.WriteLine($@"Copying {Path.GetDirectoryName(copyPath)}\{entry.Name}");
        return true;
    });
}
