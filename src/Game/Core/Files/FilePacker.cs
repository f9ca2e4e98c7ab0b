using System.Buffers.Binary;
using System.Text;

namespace Rollendra.Game.Core;

/// <summary>
/// Packs a folder into a single file. Each packed file becomes one entry: the length of its path, the path, the length of its content and
/// the content.
/// </summary>
public static partial class FilePacker
{
    /// <summary>All paths in the package start with the name of the packed folder.</summary>
    public static void Pack(string sourceDir, string packagePath)
    {
        var folder = new DirectoryInfo(Path.TrimEndingDirectorySeparator(Path.GetFullPath(sourceDir)));
        var files = PlainFile.EnumerateFiles(folder).ToList();
        SafeFile.Write(packagePath, package =>
        {
            foreach (var file in files)
            {
                var path = Path.GetRelativePath(folder.Parent!.FullName, file.FullName).Replace(Path.DirectorySeparatorChar, '/');
                WriteField(package, Encoding.UTF8.GetBytes(path));
                WriteField(package, File.ReadAllBytes(file.FullName));
            }
        });
    }

    public static void UnPack(string packagePath, string destination) =>
        new PackerFileSystem(File.ReadAllBytes(packagePath)).UnpackTo(destination);

    private static void WriteField(Stream package, byte[] content)
    {
        Span<byte> length = stackalloc byte[sizeof(long)];
        BinaryPrimitives.WriteInt64LittleEndian(length, content.Length);
        package.Write(length);
        package.Write(content);
    }
}
