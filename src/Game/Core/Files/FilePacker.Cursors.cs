namespace Rollendra.Game.Core;

public static partial class FilePacker
{
    /// <summary>Reads an array sequentially.</summary>
    public class ByteReader(byte[] source)
    {
        public long Index { get; set; }

        public bool IsDone => Index == source.Length;

        /// <summary>Fills the array with the next bytes and returns it.</summary>
        public byte[] Read(byte[] dest)
        {
            Array.Copy(source, Index, dest, 0, dest.Length);
            Skip(dest.Length);
            return dest;
        }

        public void Skip(long length) => Index += length;
    }

    /// <summary>Writes to an array sequentially.</summary>
    public class ByteWriter(byte[] dest)
    {
        private int index;

        public void Write(byte[] source) => index = ByteExtesnions.Append(dest, source, index);
    }
}
