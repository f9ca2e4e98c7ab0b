using System.Buffers.Binary;
using System.Text;

namespace Rollendra.Game.Core;

public static partial class FilePacker
{
    /// <summary>Looks into a packed folder without unpacking it.</summary>
    public class PackerFileSystem
    {
        private readonly byte[] data;
        private readonly Dictionary<string, Entry> metadata = [];

        public PackerFileSystem(byte[] data)
        {
            this.data = data;
            for (long at = 0; at < data.Length;)
            {
                var pathLength = ReadLength(ref at);
                if (pathLength > data.Length - at) throw Damaged();
                var path = Encoding.UTF8.GetString(data, (int)at, (int)pathLength);
                at += pathLength;

                var length = ReadLength(ref at);
                metadata[path] = new Entry(path, at, length);
                at += Math.Min(length, data.Length - at);
            }
        }

        public List<Entry> Entries => [.. metadata.Values];

        /// <summary>The outermost folders; for a packed folder, its name.</summary>
        public List<string> Dirs => [.. metadata.Keys.Select(path => path.Split('/')[0]).Distinct()];

        /// <summary>A copy of the file's bytes; null when there is none at this path.</summary>
        public byte[]? Get(string path) => metadata.TryGetValue(path, out var entry) ? Content(entry).ToArray() : null;

        /// <summary>The destination changes only when every file could be written beside it.</summary>
        public void UnpackTo(string destination)
        {
            if (metadata.Count == 0) return;
            var draft = Path.TrimEndingDirectorySeparator(Path.GetFullPath(destination)) + ".new";
            Utils.EnsureDirectory(draft, clear: true);
            try
            {
                foreach (var entry in metadata.Values)
                    SafeFile.Write(SafePath.Inside(draft, entry.Path), stream => stream.Write(Content(entry).Span));
                Utils.MoveDirectory(draft, destination);
            }
            finally
            {
                if (Directory.Exists(draft)) Directory.Delete(draft, recursive: true);
            }
        }

        private ReadOnlyMemory<byte> Content(Entry entry)
        {
            if (entry.Length > data.Length - entry.Index) throw Damaged();
            return data.AsMemory((int)entry.Index, (int)entry.Length);
        }

        private long ReadLength(ref long at)
        {
            if (data.Length - at < 8) throw Damaged();
            var length = BinaryPrimitives.ReadInt64LittleEndian(data.AsSpan((int)at));
            if (length < 0) throw Damaged();
            at += 8;
            return length;
        }

        private static InvalidDataException Damaged() => new("The packed folder is damaged.");

        /// <summary>Where a file's bytes lie in the package.</summary>
        public readonly record struct Entry(string Path, long Index, long Length);
    }
}
