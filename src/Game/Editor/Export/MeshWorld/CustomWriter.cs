using System.Text;

namespace Rollendra.Game.Editor.MeshWorld;

/// <summary>Writes the data types of a mesh-world file, in little-endian order.</summary>
public sealed class CustomWriter(Stream stream) : IDisposable
{
    public BinaryWriter Writer { get; } = new(stream);

    /// <summary>Writes a null-terminated string with its length. The length is in characters, not bytes, and includes the null.</summary>
    public void Write(string s)
    {
        Writer.Write(s.Length + 1);
        Writer.Write(Encoding.UTF8.GetBytes(s + '\0'));
    }

    public void Write(int i) => Writer.Write(i);

    public void Write(float f) => Writer.Write(f);

    public void Write(params ReadOnlySpan<float> values)
    {
        foreach (var value in values) Write(value);
    }

    public void Write(Vertex v) => Write(v.X, v.Y, v.Z, v.NX, v.NY, v.NZ, v.U, v.V);

    public void Write(System.Numerics.Vector4 v) => Write(v.X, v.Y, v.Z, v.W);

    public void Dispose() => Writer.Dispose();
}
