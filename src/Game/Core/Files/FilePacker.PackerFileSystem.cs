using System.Buffers.Binary;
using System.Text;

namespace Rollendra.Game.Core;

public static partial class FilePacker
{
    /// <summary>Lists the files of a packed folder, and reads or unpacks them.</summary>
    public class PackerFileSystem
    {
        private const int MaxFiles = 20_000;

        /// <summary>Needed in addition to MaxFiles, because the path of a single file can contain a thousand folders.</summary>
        private const int MaxFolders = 20_000;

        private readonly byte[] data;
        private readonly Dictionary<string, Entry> metadata = [];

        /// <summary>Locates all files in the package, without copying their content.</summary>
        public PackerFileSystem(byte[] data)
        {
            this.data = data;
            long position = 0;
            while (position < data.Length)
            {
                var pathLength = ReadLength(ref position);
                if (pathLength > data.Length - position) throw Damaged();
                var path = Encoding.UTF8.GetString(data, (int)position, (int)pathLength);
                position += pathLength;

                // If the content is truncated, that's only reported when the file is read.
                var length = ReadLength(ref position);
                metadata[path] = new Entry(path, position, length);
                position += Math.Min(length, data.Length - position);
            }
        }

        public List<Entry> Entries => [.. metadata.Values];

        /// <summary>Names of the top-level folders. A package created by Pack has only one: the packed folder.</summary>
        public List<string> Dirs => [.. metadata.Keys.Select(path => path.Split('/')[0]).Distinct()];

        /// <summary>Returns a copy of the file's content, or null if there's no such file.</summary>
        public byte[]? Get(string path) => metadata.TryGetValue(path, out var entry) ? Content(entry).ToArray() : null;

        /// <summary>Unpacks to a temporary folder first, so that the destination only changes if all files could be written.</summary>
        public void UnpackTo(string destination)
        {
            if (metadata.Count == 0) return;
            if (metadata.Count > MaxFiles) throw new InvalidDataException($"The packed folder holds more than {MaxFiles} files.");
            if (EstimateFolderCount() > MaxFolders) throw new InvalidDataException("The packed folder holds too many folders.");
            foreach (var path in metadata.Keys) ThrowIfBlocked(destination, path);

            var temporaryFolder = $"{Path.TrimEndingDirectorySeparator(Path.GetFullPath(destination))}.{Guid.NewGuid():N}.new";
            try
            {
                foreach (var entry in metadata.Values)
                {
                    var file = SafePath.RequireInside(temporaryFolder, entry.Path);
                    Directory.CreateDirectory(Path.GetDirectoryName(file)!);
                    File.WriteAllBytes(file, Content(entry).Span);
                }

                Utils.MoveDirectory(temporaryFolder, destination);
            }
            finally
            {
                if (Directory.Exists(temporaryFolder)) Directory.Delete(temporaryFolder, recursive: true);
            }
        }

        /// <summary>Returns an upper limit. A parent folder is counted again for each of its subfolders.</summary>
        private int EstimateFolderCount()
        {
            var onePathPerFolder = metadata.Keys.DistinctBy(Path.GetDirectoryName);
            return onePathPerFolder.Sum(path => path.Count(letter => letter is '/' or '\\'));
        }

        /// <summary>
        /// Throws if an existing file or folder blocks this one. Called for all files in advance, so that the move doesn't fail halfway.
        /// </summary>
        private static void ThrowIfBlocked(string destination, string path)
        {
            var fullPath = SafePath.RequireInsideWithoutLinks(destination, path);
            if (Directory.Exists(fullPath)) throw new IOException($"[{path}] can't take the place of a folder.");

            var parent = Path.GetDirectoryName(fullPath);
            while (parent != null && !Directory.Exists(parent))
            {
                if (File.Exists(parent)) throw new IOException($"[{path}] needs a folder where a file is.");
                parent = Path.GetDirectoryName(parent);
            }
        }

        private ReadOnlyMemory<byte> Content(Entry entry)
        {
            if (entry.Length > data.Length - entry.Index) throw Damaged();
            return data.AsMemory((int)entry.Index, (int)entry.Length);
        }

        private long ReadLength(ref long position)
        {
            if (data.Length - position < sizeof(long)) throw Damaged();
            var length = BinaryPrimitives.ReadInt64LittleEndian(data.AsSpan((int)position));
            if (length < 0) throw Damaged();
            position += sizeof(long);
            return length;
        }

        private static InvalidDataException Damaged() => new("The packed folder is damaged.");

        /// <summary>Path of a file, and the position and length of its content in the package.</summary>
        public readonly record struct Entry(string Path, long Index, long Length);
    }
}
