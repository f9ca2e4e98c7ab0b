using System.Buffers.Binary;
using System.Text;

namespace Rollendra.Game.Core;

public static partial class FilePacker
{
    /// <summary>Lists the files of a packed folder, and reads or unpacks them.</summary>
    public class PackerFileSystem
    {
        private const int MaxFiles = 20_000;

        /// <summary>Has a limit of its own, because the path of a single file can ask for a thousand folders.</summary>
        private const int MaxFolders = 20_000;

        private readonly byte[] data;
        private readonly Dictionary<string, Entry> metadata = [];

        /// <summary>Finds out where in the package each file lies, without copying its content.</summary>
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

                // If the content is cut off, that is only reported when somebody reads it.
                var length = ReadLength(ref position);
                metadata[path] = new Entry(path, position, length);
                position += Math.Min(length, data.Length - position);
            }
        }

        public List<Entry> Entries => [.. metadata.Values];

        /// <summary>The outermost folders. A package made by Pack has only one, the packed folder.</summary>
        public List<string> Dirs => [.. metadata.Keys.Select(path => path.Split('/')[0]).Distinct()];

        /// <summary>A copy of the file's bytes; null when there is none at this path.</summary>
        public byte[]? Get(string path) => metadata.TryGetValue(path, out var entry) ? Content(entry).ToArray() : null;

        /// <summary>Writes to a temporary folder first, so that the destination changes only if every file could be written.</summary>
        public void UnpackTo(string destination)
        {
            if (metadata.Count == 0) return;
            if (metadata.Count > MaxFiles) throw new InvalidDataException($"The packed folder holds more than {MaxFiles} files.");
            if (EstimateFolderCount() > MaxFolders) throw new InvalidDataException("The packed folder holds too many folders.");
            foreach (var path in metadata.Keys) ThrowIfBlocked(destination, path);

            var draft = $"{Path.TrimEndingDirectorySeparator(Path.GetFullPath(destination))}.{Guid.NewGuid():N}.new";
            try
            {
                foreach (var entry in metadata.Values)
                {
                    var file = SafePath.Inside(draft, entry.Path);
                    Directory.CreateDirectory(Path.GetDirectoryName(file)!);
                    File.WriteAllBytes(file, Content(entry).Span);
                }

                Utils.MoveDirectory(draft, destination);
            }
            finally
            {
                if (Directory.Exists(draft)) Directory.Delete(draft, recursive: true);
            }
        }

        /// <summary>Never too low, but folders that lie in the same parent count that parent several times.</summary>
        private int EstimateFolderCount()
        {
            var onePathPerFolder = metadata.Keys.DistinctBy(Path.GetDirectoryName);
            return onePathPerFolder.Sum(path => path.Count(letter => letter is '/' or '\\'));
        }

        /// <summary>Called before any file is moved. Throws if this file would stop the move halfway.</summary>
        private static void ThrowIfBlocked(string destination, string path)
        {
            var fullPath = SafePath.ReallyInside(destination, path);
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

        /// <summary>Where a file's bytes lie in the package.</summary>
        public readonly record struct Entry(string Path, long Index, long Length);
    }
}
