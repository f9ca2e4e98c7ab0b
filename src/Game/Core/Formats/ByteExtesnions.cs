using System.Buffers.Binary;

namespace Rollendra.Game.Core;

/// <summary>Values as bytes, the same on every processor.</summary>
public static class ByteExtesnions
{
    public static byte[] GetBytes(bool b) => [(byte)(b ? 1 : 0)];

    public static byte[] GetBytes(int i)
    {
        var bytes = new byte[4];
        BinaryPrimitives.WriteInt32LittleEndian(bytes, i);
        return bytes;
    }

    public static byte[] GetBytes(float f) => GetBytes(BitConverter.SingleToInt32Bits(f));
}
