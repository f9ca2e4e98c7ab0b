/*
 * Checks that glTF files are read into models with the right places, facing and materials, and
 * that broken or oversized ones are refused. Gltf builds a tiny valid file as text, with one
 * triangle embedded as base64, and the tests vary its nodes or replace parts of it. Read passes
 * the text on with generous limits for such a file. A refusal has to be an InvalidDataException
 * whose message contains the given reason.
 */
using System.Runtime.InteropServices;
using System.Text;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Models;
using Xunit;

namespace Rollendra.Engine.Tests.Models;

public class ModelFilesTests
{
    private const string OneNode = """{ "mesh": 0 }""";
    private static readonly ModelSize largeEnough = new(Parts: 100, Triangles: 100, Pixels: 100);

    /// <summary>A triangle that faces up, with the corners (0, 0, 0), (0, 0, far) and (1, 0, 0).</summary>
    private static string Gltf(string nodes = OneNode, float far = 1) => $$"""
        {
          "asset": { "version": "2.0" }, "scene": 0, "scenes": [{ "nodes": [0] }], "nodes": [{{nodes}}],
          "meshes": [{ "primitives": [{ "attributes": { "POSITION": 0 }, "material": 0 }] }],
          "materials": [{ "name": "Paint", "pbrMetallicRoughness": { "baseColorFactor": [0.25, 0, 1, 1] } }],
          "accessors": [{ "bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3" }],
          "bufferViews": [{ "buffer": 0, "byteLength": 36 }],
          "buffers": [{ "byteLength": 36, "uri": "data:application/octet-stream;base64,{{Base64([0, 0, 0, 0, 0, far, 1, 0, 0])}}" }]
        }
        """;

    /// <summary>
    /// Nine floats of 4 bytes each make the 36 bytes that the file declares for its buffer.
    /// </summary>
    private static string Base64(float[] numbers) => Convert.ToBase64String(MemoryMarshal.AsBytes<float>(numbers));

    private static Model Read(string text, ModelSize? limit = null) =>
        ModelFiles.Read(Encoding.UTF8.GetBytes(text), "gltf", limit ?? largeEnough);

    /// <summary>Expects the corner (0, 0, 1) at a position. Its z changes sign, because glTF files count it the other way.</summary>
    [Theory]
    [InlineData(OneNode, 0, 0, -1)]
    [InlineData("""{ "translation": [1, 2, 3], "children": [1] }, { "mesh": 0, "scale": [2, 2, 2] }""", 1, 2, -5)]
    [InlineData("""{ "mesh": 0, "rotation": [0, 0.70710678, 0, 0.70710678] }""", 1, 0, 0)]
    [InlineData("""{ "mesh": 0, "scale": [1, 1, -1] }""", 0, 0, 1)]
    public void Nodes_place_a_mesh_and_it_keeps_its_material_and_faces_up(string nodes, float x, float y, float z)
    {
        // In the second case, the child's scale takes (0, 0, 1) to (0, 0, 2), the parent moves it
        // to (1, 2, 5), and the change of sign gives (1, 2, -5). In the third, a quarter turn
        // about y takes it to (1, 0, 0).
        var part = Assert.Single(Read(Gltf(nodes)).Parts);
        var corners = Array.ConvertAll(part.Mesh.Triangles, index => part.Mesh.Vertices[index]);

        Assert.Contains(corners, corner => corner == new Vector3(x, y, z));
        // The order of the corners decides which side is the front. Changing the sign of z mirrors
        // the triangle and would turn it face down, so the reader has to swap corners; the scale
        // of -1 mirrors it once more.
        Assert.True(Vector3.Up == Vector3.Cross(corners[1] - corners[0], corners[2] - corners[0]).Normalized);
        // The file has no normals, so these are worked out from the triangle.
        Assert.All(part.Mesh.Normals, normal => Assert.True(Vector3.Up == normal));
        // The red of 0.25 becomes its square root, 0.5, while 0 and 1 stay the same.
        Assert.Equal(("Paint", new Color(0.5f, 0, 1, 1)), (part.Materials[0].Name, part.Materials[0].Color));
    }

    /// <summary>
    /// Replace does nothing if it finds no match, so the patterns have to follow the text in Gltf
    /// exactly, down to spaces and line breaks. An empty reason accepts any message. In the last
    /// case, 15,000 pictures share one view of 36,000 bytes, which makes 540,000,000 bytes in total
    /// from a short text.
    /// </summary>
    public static TheoryData<string, string> InvalidFiles => new()
    {
        { "no model at all", "" },
        { Gltf().Replace("data:application/octet-stream;base64,", "../"), "has to be embedded" },
        { Gltf().Replace("\"count\": 3", "\"count\": 2000000000"), "more data than it has" },
        { Gltf().Replace("\"count\": 3", "\"count\": 30"), "" },
        { Gltf().Replace("\"POSITION\": 0", "\"POSITION\": 7"), "" },
        { Gltf(far: float.NaN), "lies nowhere" },
        { Gltf("""{ "mesh": 0, "scale": [1e30, 1, 1] }"""), "lies nowhere" },
        { Gltf("""{ "children": [1] }, { "mesh": 0, "children": [0] }"""), "form a tree" },
        { Gltf("{ }"), "no triangles" },
        { Gltf().Replace("\"primitives\": [", "\"primitives\": [" + string.Concat(Enumerable.Repeat("{},", 600_000))), "too many parts" },
        {
            Gltf()
                .Replace(
                    "\"accessors\"",
                    $"\"images\": [{string.Join(',', Enumerable.Repeat("{ \"bufferView\": 1 }", 15_000))}], \"accessors\"")
                .Replace("36 }],\n  \"buffers", "36 }, { \"buffer\": 0, \"byteLength\": 36000 }],\n  \"buffers"),
            "pictures are too large"
        },
    };

    [Theory]
    [MemberData(nameof(InvalidFiles))]
    public void An_invalid_file_is_refused(string text, string reason) =>
        Assert.Contains(reason, Assert.Throws<InvalidDataException>(() => Read(text)).Message);

    [Theory]
    [InlineData(50_000, "too many nodes")]
    [InlineData(1_900, "too large")]
    public void A_small_file_that_makes_a_huge_model_is_refused(int nodes, string reason)
    {
        // Each node shows the same mesh and has the next node as its child; the empty one ends the
        // chain. 1,900 nodes get past the check of their number, but their 1,900 triangles far
        // exceed the limit of 100.
        var chain = string.Concat(Enumerable.Range(1, nodes).Select(next => $$"""{ "mesh": 0, "children": [{{next}}] },""")) + "{ }";
        Assert.Contains(reason, Assert.Throws<InvalidDataException>(() => Read(Gltf(chain))).Message);
    }
}
