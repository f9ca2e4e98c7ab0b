namespace Rollendra.Game.Core;

/// <summary>Measures and copies folders.</summary>
public static class IoExtensions
{
    /// <summary>The size in bytes of all files in the folder, at any depth.</summary>
    public static long DirectorySize(this string directoryPath) => PlainFile.In(new DirectoryInfo(directoryPath)).Sum(file => file.Length);

    public static void CopyDirectory(string sourceDirectory, string targetDirectory) =>
        Copy(new DirectoryInfo(sourceDirectory), new DirectoryInfo(targetDirectory));

    /// <summary>Writes the name of each file to the standard output before copying it.</summary>
    public static void Copy(DirectoryInfo source, DirectoryInfo target) => Utils.CopyDirectory(source, target, entry =>
    {
        var copyPath = Path.Combine(target.FullName, Path.GetRelativePath(source.FullName, entry.FullName));
        if (entry is FileInfo) Console.WriteLine($@"Copying {Path.GetDirectoryName(copyPath)}\{entry.Name}");

        // Nothing is filtered out.
        return true;
    });
}
