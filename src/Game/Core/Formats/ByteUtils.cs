/*
 * Turns the methods of ByteExtesnions into a cursor over one buffer that the caller allocates. The
 * bytes hold no type markers, so values have to be read in the order and with the types they were
 * written. Arrays carry their own element count, while a single int is stored bare.
 */
namespace Rollendra.Game.Core;

/// <summary>Writes and reads values sequentially. Each call advances the offset by the size of the value.</summary>
public static class ByteUtils
{
    /// <summary>
    /// Func can't express the out parameter that reports how many bytes were consumed.
    /// </summary>
    private delegate T[] Reader<T>(byte[] bytes, int offset, out int read);

    /// <summary>
    /// Append returns the position after the value, so the offset is assigned here; the array
    /// overloads get a byte count and add it.
    /// </summary>
    public static void Write(int value, byte[] bytes, ref int offset) =>
        offset = ByteExtesnions.Append(bytes, ByteExtesnions.GetBytes(value), offset);

    public static void Write(int[] ints, byte[] bytes, ref int offset) => offset += ByteExtesnions.WriteBytes(ints, bytes, offset);
    public static void Write(Vector2[] vectors, byte[] bytes, ref int offset) =>
        offset += ByteExtesnions.WriteBytes(vectors, bytes, offset);
    public static void Write(Vector3[] vectors, byte[] bytes, ref int offset) =>
        offset += ByteExtesnions.WriteBytes(vectors, bytes, offset);
    public static void Write(Color[] colors, byte[] bytes, ref int offset) => offset += ByteExtesnions.WriteBytes(colors, bytes, offset);

    public static int ReadInt(byte[] bytes, ref int offset)
    {
        // Throws if fewer than four bytes are left, before the offset moves.
        var value = ByteExtesnions.IntAt(bytes, offset);
        offset += sizeof(int);
        return value;
    }

    public static int[] ReadInts(byte[] bytes, ref int offset) => Read<int>(ByteExtesnions.ToInts, bytes, ref offset);
    public static Vector2[] ReadVector2s(byte[] bytes, ref int offset) => Read<Vector2>(ByteExtesnions.ToVector2s, bytes, ref offset);
    public static Vector3[] ReadVector3s(byte[] bytes, ref int offset) => Read<Vector3>(ByteExtesnions.ToVector3s, bytes, ref offset);
    public static Color[] ReadColors(byte[] bytes, ref int offset) => Read<Color>(ByteExtesnions.ToColors, bytes, ref offset);

    public static byte[] ColorToBytes(Color c) => ByteExtesnions.ColorToBytes(c);
    public static Color BytesToColor(byte[] bytes, int offset = 0) => ByteExtesnions.BytesToColor(bytes, offset);

    /// <summary>
    /// Includes the count: three ints need 4 + 3 * 4 = 16 bytes.
    /// </summary>
    public static int GetBytesInIntArray(int count) => ByteExtesnions.GetBytesInIntArray(count);
    public static int GetBytesInVector2Array(int count) => ByteExtesnions.GetBytesInVector2Array(count);
    public static int GetBytesInVector3Array(int count) => ByteExtesnions.GetBytesInVector3Array(count);
    public static int GetBytesInColorArray(int count) => ByteExtesnions.GetBytesInColorArray(count);

    private static T[] Read<T>(Reader<T> reader, byte[] bytes, ref int offset)
    {
        var values = reader(bytes, offset, out var read);
        // Only reached if the reader accepted the count, so after an exception the offset still
        // points to the start of the array.
        offset += read;
        return values;
    }
}
