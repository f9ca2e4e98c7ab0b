/*
 * Converts colours, vectors, ranges and lists of points to stored texts and back. Colours are
 * written as hex texts, vectors and ranges as numbers with separators, and long point lists as
 * Base64. The types differ in how they treat bad input: vectors are read by NumberText.ReadList,
 * which throws, whereas ranges use ReadOrZero, which turns an unreadable number into 0. Only
 * DualRangeTransform needs the context.
 */
using System.Buffers.Binary;

namespace Rollendra.Game.Blocks;

internal sealed class ColorTransform : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context) => ((Color)value!).colorToHex();

    public object Deserialize(string value, TransformContext? context) => Extensions.hexToColor(value);
}

internal sealed class ColorsTransform : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context) => string.Join(',', ((Color[])value!).Select(Extensions.colorToHex));

    /// <summary>
    /// Splits at every comma, so this works only as long as colorToHex writes none.
    /// </summary>
    public object Deserialize(string value, TransformContext? context) => Array.ConvertAll(value.Split(','), Extensions.hexToColor);
}

internal sealed class Vector2Transform : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context)
    {
        var vector = (Vector2)value!;
        return NumberText.Write(vector.x, vector.y);
    }

    /// <summary>
    /// A single number is used for both axes: "2" gives (2, 2), and "2,3" gives (2, 3).
    /// </summary>
    public object Deserialize(string value, TransformContext? context)
    {
        var numbers = NumberText.ReadList(value, least: 1);
        return new Vector2(numbers[0], numbers.Length > 1 ? numbers[1] : numbers[0]);
    }
}

internal sealed class Vector3Transform : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context) => SerializeVector3((Vector3)value!);

    public object Deserialize(string value, TransformContext? context) => DeserializeVector3(value);

    public static string SerializeVector3(Vector3 vector) => NumberText.Write(vector.x, vector.y, vector.z);

    /// <summary>
    /// Numbers after the third are ignored, but they must still be readable, because ReadList
    /// parses all pieces first: "1,2,3,4" gives (1, 2, 3), while "1,2,3,x" throws.
    /// </summary>
    public static Vector3 DeserializeVector3(string value)
    {
        var numbers = NumberText.ReadList(value, least: 3);
        return new Vector3(numbers[0], numbers[1], numbers[2]);
    }
}

internal sealed class Vector4Transform : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context)
    {
        var vector = (Vector4)value!;
        return NumberText.Write(vector.x, vector.y, vector.z, vector.w);
    }

    public object Deserialize(string value, TransformContext? context)
    {
        var numbers = NumberText.ReadList(value, least: 4);
        return new Vector4(numbers[0], numbers[1], numbers[2], numbers[3]);
    }
}

/// <summary>Stores only the chosen values. Their limits come from the attribute.</summary>
internal sealed class DualRangeTransform : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context)
    {
        var range = (DualRange)value!;
        return NumberText.Write(range.Lower, range.Upper);
    }

    /// <summary>
    /// Takes Min and Max from the current value, so reading fails without one. Both numbers must be
    /// present, but an unreadable one becomes 0: "x,5" gives 0 and 5.
    /// </summary>
    public object Deserialize(string value, TransformContext? context)
    {
        var limits = context?.Original as DualRange? ?? throw new ArgumentException("The limits are missing.");
        var pieces = value.Split(',');
        if (pieces.Length < 2) throw new FormatException($"[{value}] should have 2 numbers.");
        return new DualRange(limits.Min, limits.Max, NumberText.ReadOrZero(pieces[0]), NumberText.ReadOrZero(pieces[1]));
    }
}

internal sealed class RangeTransform : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context)
    {
        var range = (FloatRange)value!;
        return NumberText.Write(range.LowerBound) + "|" + NumberText.Write(range.UpperBound);
    }

    /// <summary>
    /// A missing upper bound is read as 0 instead of being refused, so "3" gives the bounds 3 and
    /// 0.
    /// </summary>
    public object Deserialize(string value, TransformContext? context)
    {
        var pieces = value.Split('|');
        return new FloatRange(NumberText.ReadOrZero(pieces[0]), NumberText.ReadOrZero(pieces.ElementAtOrDefault(1)));
    }
}

/// <summary>Stores a long list of points as their bytes, in Base64.</summary>
internal sealed class Vector3Base64Transform : ITransformAttribute
{
    /// <summary>
    /// Three floats of 4 bytes make 12 bytes, which Base64 turns into 16 characters. Two points
    /// therefore take 24 bytes and 32 characters.
    /// </summary>
    private const int BytesPerVector = 3 * sizeof(float);

    /// <summary>
    /// Copies the exact bits of each float, without the rounding to seven digits that
    /// NumberText.Write does.
    /// </summary>
    public string Serialize(object? value, TransformContext? context)
    {
        var vectors = (Vector3[])value!;
        var bytes = new byte[vectors.Length * BytesPerVector];
        for (var i = 0; i < vectors.Length; i++) WriteVector(bytes, i * BytesPerVector, vectors[i]);
        return Convert.ToBase64String(bytes);
    }

    public object Deserialize(string value, TransformContext? context)
    {
        var bytes = Convert.FromBase64String(value);
        // The division rounds down, so an incomplete point at the end is dropped: 30 bytes give
        // two points, and the last 6 bytes are ignored.
        var vectors = new Vector3[bytes.Length / BytesPerVector];
        for (var i = 0; i < vectors.Length; i++) vectors[i] = ReadVector(bytes, i * BytesPerVector);
        // Raw bytes can encode NaN or infinity, and they bypass the check in NumberText.Read. One
        // such point rejects the whole list.
        return Array.TrueForAll(vectors, vector => vector.IsFinite)
            ? vectors
            : throw new FormatException("The list holds points that are nowhere.");
    }

    /// <summary>
    /// Needs 12 bytes from the offset on, and throws if the array is too short. The fixed byte
    /// order makes the stored text the same on every machine.
    /// </summary>
    public static void WriteVector(byte[] bytes, int offset, Vector3 vector)
    {
        for (var axis = 0; axis < 3; axis++)
            BinaryPrimitives.WriteSingleLittleEndian(bytes.AsSpan(offset + axis * sizeof(float)), vector[axis]);
    }

    /// <summary>
    /// Must read the axes in the order and byte order that WriteVector uses. It doesn't check for
    /// finite numbers, which Deserialize does for the whole list.
    /// </summary>
    public static Vector3 ReadVector(byte[] bytes, int byteIndex) => new(
        BinaryPrimitives.ReadSingleLittleEndian(bytes.AsSpan(byteIndex)),
        BinaryPrimitives.ReadSingleLittleEndian(bytes.AsSpan(byteIndex + sizeof(float))),
        BinaryPrimitives.ReadSingleLittleEndian(bytes.AsSpan(byteIndex + 2 * sizeof(float))));
}
