/*
 * Shows one of two meshes, tinted by a material that belongs to this gizmo alone. Both meshes are
 * built on first use and then shared by all instances through static properties, so changing one
 * would change it for every gizmo that shows it. The constructor assigns no mesh; the shape only
 * appears once SetParam receives "mesh".
 */
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Editor;

/// <summary>A translucent cube or cylinder with a size of one unit, centred on its origin.</summary>
public sealed class MeshGizmo : IGizmo
{
    private const int Segments = 128;

    private readonly MeshFilter filter;
    private readonly Material material = new();

    public MeshGizmo(Transform parent)
    {
        GameObject = new SceneObject("Mesh", parent);
        GameObject.AddComponent<EditorGraphic>();
        GameObject.AddComponent<GameObjectEditorHandler>();
        filter = GameObject.AddComponent<MeshFilter>();
        var renderer = GameObject.AddComponent<MeshRenderer>();
        renderer.SharedMaterial = material;
        renderer.ShadowCasting = ShadowCastingMode.Off;
    }

    public SceneObject GameObject { get; }

    /// <summary>A cylinder without end caps.</summary>
    private static Mesh Cylinder => field ??= MakeCylinder();

    /// <summary>A cube with a single submesh. The shared cube has a separate one for its top, and would need two materials.</summary>
    private static Mesh Cube => field ??= new Mesh("Cube")
    {
        Vertices = MeshShapes.Cube.Vertices,
        Normals = MeshShapes.Cube.Normals,
        Triangles = MeshShapes.Cube.Triangles,
        Bounds = MeshShapes.Cube.Bounds,
    };

    public void SetParam(string key, object value)
    {
        switch (key)
        {
            case "mesh":
                // An unknown mesh name throws, whereas an unknown key is passed over.
                filter.SharedMesh = (string)value switch
                {
                    "cube" => Cube,
                    "cylinder" => Cylinder,
                    _ => throw new ArgumentException($"Mesh [{value}] does not exist.", nameof(value)),
                };
                break;
            case "color":
                material.SetupMaterialWithBlendMode(MaterialExtensions.Mode.Fade);
                material.Color = (Color)value;
                break;
        }
    }

    private static Mesh MakeCylinder()
    {
        // The vertices alternate between the upper and the lower edge.
        var vertices = new Vector3[2 * Segments];
        var triangles = new List<int>();
        for (var upper = 0; upper < vertices.Length; upper += 2)
        {
            // The index grows in steps of 2, so its share of the array length is the share of a
            // full turn: 2 / 256 is one of 128 segments.
            var (sine, cosine) = MathF.SinCos(MathF.Tau * upper / vertices.Length);
            var lower = upper + 1;
            vertices[upper] = new Vector3(cosine, 1, sine) / 2;
            vertices[lower] = new Vector3(cosine, -1, sine) / 2;

            // The remainder joins the last segment to the first: for upper = 254, 256 % 256 gives
            // 0.
            var nextUpper = (upper + 2) % vertices.Length;
            var nextLower = nextUpper + 1;
            // Two triangles fill the quad between this pair of vertices and the next. Both list
            // their corners in the same turning direction, because that order decides which side
            // is the front and where the recalculated normals point.
            triangles.AddRange(upper, nextUpper, nextLower, upper, nextLower, lower);
        }

        var mesh = new Mesh("Cylinder") { Vertices = vertices, Triangles = [.. triangles] };
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        return mesh;
    }
}
