namespace Rollendra.Game.Core;

public static partial class FilePacker
{
    /// <summary>Takes pieces out of an array, one after the other.</summary>
    public class ByteReader(byte[] source)
    {
        public long Index { get; set; }

        public bool IsDone => Index == source.Length;

        /// <summary>Fills the whole array and returns it.</summary>
        public byte[] Read(byte[] dest)
        {
            Array.Copy(source, Index, dest, 0, dest.Length);
            Skip(dest.Length);
            return dest;
        }

        public void Skip(long length) => Index += length;
    }

    /// <summary>Puts pieces into an array, one after the other.</summary>
    public class ByteWriter(byte[] dest)
    {
        private int index;

        public void Write(byte[] source) => index = ByteExtesnions.Append(dest, source, index);
    }
}
