/*
 * Exports levels from a running editor and reads the results back, both the binary glTF file and
 * the mesh-world file. The scene is arranged through EditorRun, Export converts what is in it at
 * that moment, and ModelRoot or MeshWorldFile parses the bytes for the checks. Two tests go around
 * the editor's export: one feeds a hand-made mesh to GltfExporter and ZozezivivExporter, the other
 * writes finished exports to disk with ExportFolder. Positions in the mesh-world file must be
 * divided by Scale before they can be compared with the scene.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Editor;
using Rollendra.Game.Editor.MeshWorld;
using SharpGLTF.Schema2;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

public sealed class ExportTests : IDisposable
{
    /// <summary>From the game's units to those of a mesh-world file.</summary>
    private const float Scale = 50;

    private readonly EditorRun editor = new();

    /// <summary>
    /// A level without a goal cannot be exported, so each test gets a finish, placed away from the
    /// start.
    /// </summary>
    public ExportTests() => Place("Finish", new Vector3(10, 0, 0));

    public void Dispose() => editor.Dispose();

    [Fact]
    public void The_scene_file_holds_its_texture_and_its_nodes_in_the_expected_order()
    {
        // Three different coordinates reveal a swapped or mirrored axis.
        editor.Find("Start").Transform.Position = new Vector3(1, 2, 3);
        var model = ModelRoot.ParseGLB(Export().SourceGlb);

        // Other programs rely on this order. The start and the finish have four safe spots each.
        var nodes = model.LogicalNodes;
        // Distinct keeps the first occurrence of each name, so this compares the order in which
        // the kinds of nodes appear.
        Assert.Equal(["START1-1", "Block", "N:GOAL", "E:LIMIT", "SAFESPOT"], nodes.Select(node => node.Name).Distinct());
        // Nodes without a mesh are mere markers: the start itself, then 2 * 4 safe spots.
        Assert.Equal(["START1-1", .. Enumerable.Repeat("SAFESPOT", 8)], nodes.Where(node => node.Mesh is null).Select(node => node.Name));
        Assert.Equal(new(1, 2, -3), nodes[0].WorldMatrix.Translation); // glTF mirrors z.

        // The texture is in the file itself, and no temporary folder is left.
        Assert.True(model.LogicalImages.Single().Content.IsPng);
        Assert.False(Directory.Exists(Path.Combine(Application.DataFolder, "Temp", "zozezivivExport")));
    }

    [Fact]
    public void Cloth_is_exported_flat_and_without_collision()
    {
        Place("Cloth", new Vector3(0, 5, 0));
        var model = ModelRoot.ParseGLB(Export().SourceGlb);

        var cloth = model.LogicalMeshes.Single(mesh => mesh.Name == "Cloth(NOCOLLIDE)").Primitives.Single();
        // Cloth placed at a height of 5 must have all its corners there, without any sag.
        Assert.All(cloth.GetVertexAccessor("POSITION").AsVector3Array(), corner => Assert.Equal(5, corner.Y, 0.001f));
    }

    [Fact]
    public void A_mesh_world_file_holds_markers_colors_and_triangles_at_fifty_times_the_size()
    {
        editor.Find("Start").Transform.Position = new Vector3(1, 2, 3);
        var export = Export();
        var world = new MeshWorldFile(export.Zozeziviv);

        // The start, and four safe spots each for the start and the finish.
        Assert.Equal(9, world.Points.Count);
        // The start at (1, 2, 3) becomes (50, 100, 150). Unlike in glTF, z keeps its sign.
        Assert.Equal(("START1-1", new(Scale, 2 * Scale, 3 * Scale)), world.Points[0]);

        // At the start's corner (0, 2, 2), with room for a ball of radius 0.25.
        Assert.True(new Vector3(0.25f, 2.25f, 2.25f) == (Vector3)world.Points[1].Place / Scale, $"{world.Points[1]}");
        var background = editor.Builder.Level!.BackgroundColor;
        Assert.Equal(new(background.r, background.g, background.b), world.Background);

        // Takes the expected number from the other format of the same export, so the test does not
        // depend on how the blocks are modelled.
        var triangles = ModelRoot.ParseGLB(export.SourceGlb).LogicalMeshes.Sum(mesh => mesh.Primitives[0].GetTriangleIndices().Count());
        // Triangles share no vertices here, so each has three of its own.
        Assert.Equal(triangles * 3, world.Vertices.Count);
        // A triangle is given by the index of its first vertex: 0, 3, 6 and so on, without gaps
        // across all meshes.
        Assert.Equal(Enumerable.Range(0, triangles).Select(i => i * 3), world.Geoms.SelectMany(geom => geom.Triangles));

        // A white surface is exported as 75 % white, and glows with 50 %.
        var floor = world.Geoms.Single(geom => geom.Texture is not null);
        // The file refers to its texture by name, which must match the image that is exported
        // along with it.
        Assert.Equal(export.Textures.Single().name, floor.Texture);
        Assert.Equal(new(0.75f, 0.75f, 0.75f, 1), floor.Diffuse);
        Assert.Equal(new(0.5f, 0.5f, 0.5f, 1), floor.Emissive);
        // The order of the corners decides which side is visible, and the floor must face up.
        Assert.All(floor.Triangles, firstVertex => Assert.True(NormalOf(world, firstVertex).y > 0.99f));

        // The last mesh is a plane at the bottom of the level. It reaches beyond each side by half of the level's height, which is 100.
        var limit = world.Vertices[world.Geoms[^1].Triangles[0]].Place / Scale;
        Assert.Equal(-100, limit.Y, 0.1f);
        // With a height of 100, the plane reaches 50 beyond each side, so any of its corners is
        // further out than that.
        Assert.True(MathF.Abs(limit.X) > 50);
    }

    /// <summary>
    /// A negative width mirrors the piece, which reverses the order of its corners unless the
    /// export turns them round again.
    /// </summary>
    [Theory]
    [InlineData(3)]
    [InlineData(-3)]
    public void Turned_stretched_and_mirrored_pieces_keep_their_place_and_their_sides(float width)
    {
        // Without the block, only the slide, the goal and the limit have meshes.
        EngineObject.DestroyNow(editor.Find("Block"));
        var slide = Place("EasySlide", new Vector3(4, 5, 6));
        slide.Transform.LocalEulerAngles = new Vector3(20, 50, 0);
        slide.Transform.LocalScale = new Vector3(width, 1, 0.5f);
        var world = new MeshWorldFile(Export().Zozeziviv);

        // The expected corners come from the scene itself, turned and stretched by each part's own
        // transform.
        var positions = slide.GetComponentsInChildren<MeshFilter>()
            .SelectMany(filter => filter.SharedMesh!.Vertices.Select(filter.Transform.TransformPoint)).ToList();
        var slideOnly = world.Geoms.SkipLast(2); // The goal and the limit come last.
        var triangles = slideOnly.SelectMany(geom => geom.Triangles).ToList();
        // Assert.All also passes for an empty list, so this makes sure that there is something to
        // check.
        Assert.NotEmpty(triangles);
        Assert.All(triangles, firstVertex =>
        {
            var (position, normal, _) = world.Vertices[firstVertex];
            Assert.Contains(positions, corner => Vector3.Distance(corner, position / Scale) < 0.001f);
            // The side given by the order of the corners must agree with the stored normal, to
            // within 60 degrees for normals of length 1.
            Assert.True(Vector3.Dot(NormalOf(world, firstVertex), normal) > 0.5f);
        });
    }

    [Fact]
    public void Every_template_is_exported_under_a_name_and_only_with_what_players_see()
    {
        // The count before anything is added, to compare with below.
        var before = new MeshWorldFile(Export().Zozeziviv).Geoms.Count;
        Place("DeathZone");
        Place("Checkpoint");
        // An inactive block must be left out, just like the zone and the checkpoint, which have no
        // visible mesh in a race.
        Place("Block").Active = false;
        Place("Quad");
        var world = new MeshWorldFile(Export().Zozeziviv);

        // The start, and four safe spots each for the start, the checkpoint and the finish.
        Assert.Equal(1 + 3 * 4, world.Points.Count);

        // Players see only the quad.
        Assert.Equal(before + 1, world.Geoms.Count);
        Assert.Single(world.Geoms, geom => geom.Name == "Quad(NOCOLLIDE)");

        foreach (var card in editor.Builder.PrefabProvider.AvailablePrefabCards.ToList()) Place(card.Key);
        world = new MeshWorldFile(Export().Zozeziviv);
        Assert.Equal(["START1-1", "SAFESPOT"], world.Points.Select(point => point.Name).Distinct());
        // A template without a usable name would show up as an empty one, or as the bare suffix.
        Assert.DoesNotContain(world.Geoms, geom => geom.Name is "" or "(NOCOLLIDE)");
    }

    [Fact]
    public void Different_textures_of_the_same_name_get_their_own_files()
    {
        foreach (var color in new[] { Color.Black, Color.Magenta, Color.Black })
        {
            // Each pass creates a new texture, so the third can share the first one's file only
            // because their contents are equal.
            var texture = BuilderUtils.GenerateCheckerTexture(color, invert: false);
            // As a file name, this would lead out of the export's folder. The slash must become a
            // dash.
            texture.Name = "../wood";
            Place("Quad").GetComponent<MeshRenderer>()!.SharedMaterial = new() { MainTexture = texture };
        }

        var names = Export().Textures.Select(texture => texture.name).Where(name => name.Contains("wood"));
        Assert.Equal(["..-wood.png", "..-wood (1).png", "..-wood.png"], names);
    }

    [Fact]
    public void A_vertex_keeps_its_normal_and_texture_coordinates_in_both_formats()
    {
        // The mesh has no normals, and its last vertex has no texture coordinates. Seen from
        // positive z, the corners (0, 0), (1, 2) and (0, 2) run anticlockwise, which gives the
        // normal (0, 0, 1) expected at the end.
        var mesh = new Engine.Graphics.Mesh
        {
            Vertices = [new(0, 0, 3), new(1, 2, 3), new(0, 2, 3)],
            Uv = [default, new(0.25f, 0.75f)],
            Triangles = [0, 1, 2, 0, 0, 1], // The second triangle has no area and is left out.
        };
        var renderer = new SceneObject().AddComponent<MeshRenderer>();
        renderer.SharedMaterial = new();
        var exporter = new GltfExporter();
        exporter.WritePoint(Vector3.One, "SAFESPOT.a.001"); // Modelling programs append such numbers, which are removed.
        exporter.WriteMeshAsSubmeshes(mesh, renderer, "START line");
        var world = new MeshWorldFile(ZozezivivExporter.Convert(exporter.BuildGlb(), Color.White, Color.Black).Zozeziviv);

        // Only the number at the end is cut off, not the "a". The mesh is listed as a point too,
        // since its name begins with START.
        Assert.Equal(["SAFESPOT.a", "START line"], world.Points.Select(point => point.Name));
        Assert.Equal(3, world.Vertices.Count);

        // In this file, the triangle begins with the vertex (1, 2, 3). Its v is negative because the file's textures count downwards.
        Assert.Equal((new(Scale, 2 * Scale, 3 * Scale), new(0, 0, 1), new(0.25f, -0.75f)), world.Vertices[0]);
    }

    [Fact]
    public void Each_export_gets_a_folder_of_its_own_and_a_failed_one_none()
    {
        var export = Export();
        var exports = Path.GetDirectoryName(ExportFolder.Write("New Level", export))!;
        var second = ExportFolder.Write("New Level", export);
        Assert.Equal(
            ["Level1.ZOZEZIVIV", "New Level.glb", export.Textures[0].name],
            Directory.GetFiles(second, "*", SearchOption.AllDirectories).Select(Path.GetFileName).Order(StringComparer.Ordinal));

        // A texture's name must not contain a path. The next check shows that the refused export
        // leaves no third folder.
        Assert.Throws<ArgumentException>(() => ExportFolder.Write("New Level", export with { Textures = [("../x.png", [])] }));
        Assert.Equal(["New Level", "New Level (1)"], Directory.GetDirectories(exports).Select(Path.GetFileName).Order());
    }

    [Fact]
    public void An_export_without_a_goal_or_a_start_says_what_is_missing()
    {
        EngineObject.DestroyNow(editor.Find("Finish"));
        // The start is still there, so only the goal can be reported.
        Assert.Equal("Goal is missing", Assert.Throws<ArgumentException>(() => Export()).Message);
        EngineObject.DestroyNow(editor.Find("Start"));
        // Now both are missing, and the start is reported first.
        Assert.Equal("Start is missing", Assert.Throws<ArgumentException>(() => Export()).Message);
    }

    private static ZozezivivData Export() => ExportZozeziviv.Export();

    /// <summary>
    /// Gets the normal from the order of the triangle's corners, by the cross product of two edges,
    /// and not from the normals stored in the file. Scale has no effect, because the result is
    /// normalized.
    /// </summary>
    private static Vector3 NormalOf(MeshWorldFile world, int firstVertex)
    {
        var origin = world.Vertices[firstVertex].Place;
        return Vector3.Cross(world.Vertices[firstVertex + 1].Place - origin, world.Vertices[firstVertex + 2].Place - origin).Normalized;
    }

    /// <summary>
    /// The position is set after placing, so it replaces the one that the editor chose. With the
    /// default, the block goes to the origin.
    /// </summary>
    private SceneObject Place(string id, Vector3 position = default)
    {
        editor.Builder.SelectedPrefab.Value = null;
        var block = editor.Place(id);
        block.Transform.Position = position;
        return block;
    }
}
