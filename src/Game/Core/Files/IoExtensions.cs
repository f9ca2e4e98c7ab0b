namespace Rollendra.Game.Core;

/// <summary>What the file system knows about a folder.</summary>
public static class IoExtensions
{
    /// <summary>The bytes of all files in it, at any depth.</summary>
    public static long DirectorySize(this string directoryPath) =>
        new DirectoryInfo(directoryPath).EnumerateFiles("*", SearchOption.AllDirectories).Sum(file => file.Length);
}
