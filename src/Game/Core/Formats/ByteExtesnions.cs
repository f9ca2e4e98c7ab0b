using System.Buffers.Binary;

namespace Rollendra.Game.Core;

/// <summary>Converts values to bytes and back. Uses little-endian order on all platforms.</summary>
public static class ByteExtesnions
{
    // Sizes in bytes. Arrays start with their number of elements.
    private const int IntSize = sizeof(int);
    private const int FloatSize = sizeof(float);
    private const int Vector2Size = 2 * FloatSize;
    private const int Vector3Size = 3 * FloatSize;
    private const int ColorSize = 4;
    private const int CountSize = IntSize;

    public static byte[] GetBytes(bool b) => [(byte)(b ? 1 : 0)];

    public static byte[] GetBytes(int i)
    {
        var bytes = new byte[IntSize];
        BinaryPrimitives.WriteInt32LittleEndian(bytes, i);
        return bytes;
    }

    public static byte[] GetBytes(float f) => GetBytes(BitConverter.SingleToInt32Bits(f));

    public static byte[] GetBytes(int[] ints) => [.. ints.SelectMany(GetBytes)];
    public static byte[] GetBytes(float[] floats) => [.. floats.SelectMany(GetBytes)];
    public static byte[] GetBytes(Vector2 vector2) => GetBytes([vector2.x, vector2.y]);
    public static byte[] GetBytes(Vector3 vector3) => GetBytes([vector3.x, vector3.y, vector3.z]);
    public static byte[] GetBytes(Vector4 vector4) => GetBytes([vector4.x, vector4.y, vector4.z, vector4.w]);

    /// <summary>The factor is 256, not 255, to be the exact reverse of <see cref="BytesToColor"/>.</summary>
    public static byte[] ColorToBytes(Color c) =>
        [.. new[] { c.r, c.g, c.b, c.a }.Select(channel => (byte)Math.Clamp(channel * 256, 0, 255))];

    public static Color BytesToColor(byte[] bytes, int offset = 0) =>
        new Color(bytes[offset], bytes[offset + 1], bytes[offset + 2], bytes[offset + 3]) * (1 / 256f);

    /// <summary>Copies the bytes to the position `pos` and returns the position after them.</summary>
    public static int Append(byte[] destination, byte[] source, int pos)
    {
        source.CopyTo(destination, pos);
        return pos + source.Length;
    }

    /// <summary>Writes the number of elements and the elements. Returns the number of written bytes.</summary>
    public static int WriteBytes(int[] ints, byte[] bytes, int offset) => WriteCounted(ints, GetBytes, bytes, offset);
    public static int WriteBytes(Vector2[] vectors, byte[] bytes, int offset) => WriteCounted(vectors, GetBytes, bytes, offset);
    public static int WriteBytes(Vector3[] vectors, byte[] bytes, int offset) => WriteCounted(vectors, GetBytes, bytes, offset);
    public static int WriteBytes(Color[] colors, byte[] bytes, int offset) => WriteCounted(colors, ColorToBytes, bytes, offset);

    public static int[] ToInts(byte[] bytes, int offset, out int read) =>
        ReadCounted(bytes, offset, IntSize, start => IntAt(bytes, start), out read);

    public static Vector2[] ToVector2s(byte[] bytes, int offset, out int read) =>
        ReadCounted(bytes, offset, Vector2Size, start => new Vector2(FloatAt(bytes, start), FloatAt(bytes, start + FloatSize)), out read);

    public static Vector3[] ToVector3s(byte[] bytes, int offset, out int read)
    {
        return ReadCounted(bytes, offset, Vector3Size, Vector3At, out read);

        Vector3 Vector3At(int start) =>
            new(FloatAt(bytes, start), FloatAt(bytes, start + FloatSize), FloatAt(bytes, start + 2 * FloatSize));
    }

    public static Color[] ToColors(byte[] bytes, int offset, out int read) =>
        ReadCounted(bytes, offset, ColorSize, start => BytesToColor(bytes, start), out read);

    public static int GetBytesInIntArray(int count) => CountSize + IntSize * count;
    public static int GetBytesInVector2Array(int count) => CountSize + Vector2Size * count;
    public static int GetBytesInVector3Array(int count) => CountSize + Vector3Size * count;
    public static int GetBytesInColorArray(int count) => CountSize + ColorSize * count;

    internal static int IntAt(byte[] bytes, int offset) => BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(offset));

    private static float FloatAt(byte[] bytes, int offset) => BinaryPrimitives.ReadSingleLittleEndian(bytes.AsSpan(offset));

    /// <summary>Writes the number of values and the values. Returns the number of written bytes.</summary>
    private static int WriteCounted<T>(T[] values, Func<T, byte[]> encode, byte[] bytes, int offset)
    {
        var end = Append(bytes, GetBytes(values.Length), offset);
        foreach (var value in values) end = Append(bytes, encode(value), end);
        return end - offset;
    }

    /// <summary>Reads the number of values and the values.</summary>
    private static T[] ReadCounted<T>(byte[] bytes, int offset, int size, Func<int, T> decode, out int read)
    {
        var count = IntAt(bytes, offset);
        var start = offset + CountSize;

        // Without this check, an invalid count in a damaged file could allocate gigabytes.
        if (count < 0 || count > (bytes.Length - start) / size) throw new ArgumentException($"The bytes hold no {count} values.");
        read = CountSize + size * count;
        return [.. Enumerable.Range(0, count).Select(i => decode(start + size * i))];
    }
}
