/*
 * Parses a whole mesh-world file in the constructor, front to back, and exposes the values that
 * vary for tests to compare. The order of the calls is the file format: every Read and Expect
 * method moves the shared reader on, so none can be moved or left out. The Expect methods consume
 * values and compare them with constants, so a deviation fails the test right where it occurs.
 */
using System.Numerics;
using System.Text;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

/// <summary>Reads a mesh-world file, and fails if a value differs that is the same in all of them.</summary>
internal sealed class MeshWorldFile
{
    private readonly BinaryReader reader;

    public MeshWorldFile(byte[] bytes)
    {
        reader = new BinaryReader(new MemoryStream(bytes));
        Points = ReadList(ReadPoint);

        // No splines, and one light, which is always the same.
        ExpectInts(0, 1, 0);
        ExpectFloats(350.6717f, 525.5851f, 76.98148f, 195.97623f, 419.27728f, 24.076717f, 1, 1, 1);
        Background = ReadVector();
        Ambient = ReadVector();
        Vertices = ReadList(() => (ReadVector(), ReadVector(), new Vector2(ReadFloats(2))));
        ExpectBounds();
        // Each mesh holds its own list, and the grouping is dropped here.
        Geoms = [.. ReadList(ReadMesh).SelectMany(geoms => geoms)];
        // Fails when bytes are left over, which the reads themselves wouldn't notice.
        Assert.Equal(bytes.Length, reader.BaseStream.Position);
    }

    public List<(string Name, Vector3 Place)> Points { get; }
    public Vector3 Background { get; }
    public Vector3 Ambient { get; }
    public List<(Vector3 Place, Vector3 Normal, Vector2 Uv)> Vertices { get; }
    public List<Geom> Geoms { get; }

    private (string, Vector3) ReadPoint()
    {
        var point = (ReadText(), ReadVector());
        ExpectFloats(0, 0, 0);
        ExpectInts(0);
        return point;
    }

    private List<Geom> ReadMesh()
    {
        ExpectBounds();
        ExpectInts(0);
        return ReadList(ReadGeom);
    }

    private Geom ReadGeom()
    {
        var name = ReadText();
        ExpectFloats(0, 0, 0, 0); // ambient
        var diffuse = new Vector4(ReadFloats(4));
        ExpectFloats(0.25f, 0.25f, 0.25f, 0.25f); // specular
        var emissive = new Vector4(ReadFloats(4));
        ExpectFloats(1); // shininess
        ExpectInts(1); // reflects
        var hasTexture = reader.ReadInt32() == 1;
        // Arguments are evaluated from left to right, so the texture name, present only if the
        // flag is 1, is read before the strips.
        return new Geom(name, diffuse, emissive, hasTexture ? ReadText() : null, ReadList(ReadStrip));
    }

    private int ReadStrip()
    {
        ExpectInts(1); // triangle
        return reader.ReadInt32();
    }

    /// <summary>
    /// The count comes first in the file, and the entries are then read in order. A count of 0
    /// gives an empty list.
    /// </summary>
    private List<T> ReadList<T>(Func<T> read) => [.. Enumerable.Range(0, reader.ReadInt32()).Select(_ => read())];

    private float[] ReadFloats(int count) => [.. Enumerable.Range(0, count).Select(_ => reader.ReadSingle())];

    private Vector3 ReadVector() => new(ReadFloats(3));

    private string ReadText()
    {
        // The stored length includes the closing zero: "Sun" is stored with length 4 and returned
        // with 3 characters. A length of 0 throws at the next line.
        var text = Encoding.ASCII.GetString(reader.ReadBytes(reader.ReadInt32()));
        Assert.Equal('\0', text[^1]);
        return text[..^1];
    }

    private void ExpectFloats(params float[] values) => Assert.Equal(values, ReadFloats(values.Length));

    /// <summary>
    /// The converter ignores the expected values and uses the array only to read as many integers.
    /// </summary>
    private void ExpectInts(params int[] values) => Assert.Equal(values, Array.ConvertAll(values, _ => reader.ReadInt32()));

    private void ExpectBounds() => ExpectFloats(-1e6f, -1e6f, -1e6f, 1e6f, 1e6f, 1e6f);

    /// <param name="Triangles">The first vertex of each.</param>
    public sealed record Geom(string Name, Vector4 Diffuse, Vector4 Emissive, string? Texture, List<int> Triangles);
}
