/*
 * Turns a sequence of parameter values into one byte array that serves as a key for sharing
 * meshes. GetObjectsBytes passes each value to the Write overload for objects, which picks the
 * format by runtime type and hands vectors, ranges and curves on to the narrower overloads. Only
 * values are written, without names or types, so callers have to pass them in a fixed order.
 */
using System.Text;

namespace Rollendra.Game.Procedural;

/// <summary>Writes the parameters of a piece as bytes: pieces with equal bytes share a mesh.</summary>
internal static class Fingerprint
{
    /// <summary>
    /// Arrays compare by reference by default, so a lookup with fingerprints as keys needs a
    /// comparer of its own.
    /// </summary>
    public static IEqualityComparer<byte[]> Comparer { get; } = new ByteArrayComparer();

    public static byte[] GetObjectsBytes(IEnumerable<object> values)
    {
        using var bytes = new MemoryStream();
        using var writer = new BinaryWriter(bytes);
        foreach (var value in values) Write(writer, value);
        return bytes.ToArray();
    }

    /// <summary>
    /// Writes a parameter of a mesh. Equal parameters always give equal bytes. Different ones may do so too, because the lengths of
    /// texts and lists aren't written.
    /// </summary>
    private static void Write(BinaryWriter writer, object value)
    {
        switch (value)
        {
            // Writes the plain UTF-8 bytes, without the length prefix that BinaryWriter adds to
            // strings.
            case string text: writer.Write(Encoding.UTF8.GetBytes(text)); break;
            case bool flag: writer.Write(flag); break;
            case float number: writer.Write(number); break;
            case int number: writer.Write(number); break;
            case Vector2 vector: Write(writer, vector.x, vector.y); break;
            case Vector3 vector: Write(writer, vector); break;
            case Vector4 vector: Write(writer, vector.x, vector.y, vector.z, vector.w); break;
            case FloatRange range: Write(writer, range.LowerBound, range.UpperBound); break;
            case BezierCurve curve: Write(writer, curve); break;
            case Options options: writer.Write(Encoding.UTF8.GetBytes(string.Concat(options.selectedOptions))); break;
            case IEnumerable<int> numbers: foreach (var number in numbers) writer.Write(number); break;
            case DualRange range: Write(writer, range.Lower, range.Upper); break;
            // A new type of parameter needs a case above, or building its fingerprint fails here.
            default: throw new ArgumentException($"Type: {value.GetType().FullName} is not supported.");
        }
    }

    private static void Write(BinaryWriter writer, BezierCurve curve)
    {
        // The settings of the whole curve come first, then its points in order, so the same points
        // in another order usually give other bytes.
        writer.Write(curve.resolution);
        writer.Write(curve.close);
        for (var i = 0; i < curve.pointCount; i++)
        {
            var point = curve[i];
            Write(writer, point.Position);
            Write(writer, point.Handle1);
            Write(writer, point.Handle2);
            writer.Write(point.NormalRotation);
            writer.Write((int)point.HandleType);
        }
    }

    private static void Write(BinaryWriter writer, Vector3 vector) => Write(writer, vector.x, vector.y, vector.z);

    /// <summary>
    /// Each number takes four bytes, so a Vector2 adds 8 and a Vector4 adds 16.
    /// </summary>
    private static void Write(BinaryWriter writer, params ReadOnlySpan<float> numbers)
    {
        foreach (var number in numbers) writer.Write(number);
    }
}
