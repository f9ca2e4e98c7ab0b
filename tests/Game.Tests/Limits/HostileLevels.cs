/*
 * Builds levels that each strain one part of the game, such as loading, rendering, physics, memory
 * or scripts. All maps a name to a function that chains calls of HostileLevel, with the private
 * helpers supplying long JSON lists, models, pictures and groups. A level comes into being only
 * when its function is called, and anew each time, so the large ones take no memory before that.
 * The constructor of HostileLevel uses the GUIDs 0 to 2, so the first block added here has
 * 00000003, which several entries write out. Putting another block before it would break those
 * references.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using System.Text;
using Rollendra.Game.Tests.Scripting;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;
using SkiaSharp;

namespace Rollendra.Game.Tests.Limits;

/// <summary>Levels that once hung the game or took its memory, and an honest one that is as large as they come.</summary>
internal static class HostileLevels
{
    /// <summary>
    /// One material repeats this property 50,000 times, and its a.png is 20 million zero bytes
    /// instead of a picture, so each attempt to load it can fail anew.
    /// </summary>
    private const string BadPicture = """{ "Key": "_MainTex", "Type": "Texture", "Value": { "Path": "a.png" } }""";

    /// <summary>
    /// These attributes are spread into the list of a block. HostileLevel turns that list into one
    /// JObject, which throws when a name occurs twice, so the names here must not collide with
    /// others on the same block. The prefixes "rotate" and "move" let both sets stand side by side.
    /// </summary>
    private static readonly string[] turning = ["rotate_0_distance=0,360,0", "rotate_0_duration=9", "rotate_0_loops=-1"];
    private static readonly string[] sliding = ["move_0_distance=0,1,0", "move_0_duration=1", "move_0_loops=-1"];

    /// <summary>
    /// Tests find the levels by these names. Small inputs often multiply: "groups of nothing"
    /// places 100 groups B in A, 100 groups C in each B and 2000 empty nodes in each C, which makes
    /// 20 million nodes from three short files. In "grids of each other", i = 0 makes block 3 with
    /// the pattern 4 and i = 1 makes block 4 with the pattern 3, so neither can be completed
    /// without the other.
    /// </summary>
    public static OrderedDictionary<string, Func<HostileLevel>> All { get; } = new()
    {
        ["endless grid"] = () => Grids(1, "1e9,1e9"),
        ["grids of grids"] = () => Grids(4, "10,10"),
        ["grids of each other"] = () => new HostileLevel()
            .Add(2, "Grid", i => [$"gridzone_0_pattern=0000000{4 - i}", "gridzone_0_size=1,1"]),
        ["grid of fine slides"] = () => new HostileLevel().Add("SlideBlock", "slideblock_0_segments=200,100")
            .Add("Grid", "gridzone_0_pattern=00000003", "gridzone_0_size=100,100", "transform_0_position=9,0,0"),
        ["groups of nothing"] = () => new HostileLevel().Add("A").AsGroup()
            .With("blocks/A/block.json", Group("""{"Item":{"ID":"B","Group":true}}""", 100))
            .With("blocks/B/block.json", Group("""{"Item":{"ID":"C","Group":true}}""", 100))
            .With("blocks/C/block.json", Group("{}", 2000)),
        ["millions of nodes"] = () => new HostileLevel().Add("A").AsGroup().With("blocks/A/block.json", Group("{}", 10_000_000)),
        ["unplaced groups of nothing"] = () => WithGroups(20, _ => Group("{}", 990_000)),
        ["blocks without end"] = () => new HostileLevel()
            .With("block.json", List("""{ "Children": [""", """{ "Item": { "ID": "Block" } }""", 250_000, "] }")),
        ["groups in each other"] = () => WithGroups(4, i => Encoding.UTF8.GetBytes("""{ "IsGroup": true, "Block": """
            + string.Concat(Enumerable.Repeat("""{ "Children": [""", 380)) + $$$"""{ "Item": { "ID": "G{{{i + 1}}}", "Group": true } }"""
            + string.Concat(Enumerable.Repeat("] }", 380)) + " }")).Add("G0").AsGroup(),
        ["a long name in every error"] = () => WithGroups(1, _ => Group("""{ "Item": { "ID": "Nothing" } }""", 5000))
            .Add("G0").AsGroup().Named(new string('W', 1_000_000)),
        ["copies of many bindings"] = () => WithGroups(1, _ => Group($$"""
            { "Item": { "ID": "Block", "Attributes": { {{string.Join(',', Fragments(200_000, "\"expose_0_a{0}\":\"b\""))}} } } }
            """, 1)).Add(500, "G0", areGroups: true),
        ["copies of a long text"] = () => WithGroups(1, _ => Group($$"""
            { "Item": { "ID": "Text", "Attributes": { "text_0_text": "{{new string('W', 3_000_000)}}" } } }
            """, 1)).Add(3000, "G0", areGroups: true),
        ["blocks beside scripts"] = () => Enumerable.Range(0, 4900).Aggregate(
            new HostileLevel().Add(10_000, "Block", i => [$"s{i % 4900}_0_a=b"]),
            (level, i) => level.With($"scripts/S{i}.json", """{ "Version": "1.5.0" }""")),
        ["blocks in one place"] = () => new HostileLevel().Add(10_000, "Block", i => [$"transform_0_position=2,{i * 1e-4:R},2"]),
        ["huge blocks"] = () => new HostileLevel()
            .Add(10_000, "Block", i => [$"transform_0_position=300,0,{i % 100}", "transform_0_scale=170,170,170"]),
        ["walls before the camera"] = () => new HostileLevel().Add(10_000, "Block", i => Wall(i)),
        ["turning walls before the camera"] = () => new HostileLevel().Add(10_000, "Block", i => [.. Wall(i), .. turning]),
        ["heap of blocks"] = () => new HostileLevel().Add(45_000, "Block", _ => ["transform_0_position=2,1,2"]),
        ["ball in a heap of blocks"] = () => new HostileLevel()
            .Add(45_000, "Block", _ => ["transform_0_position=-2,3,2", "transform_0_scale=5,5,5"]),
        ["roofs above the camera"] = () => new HostileLevel().Add(10_000, "Block", i => Roof(i)),
        ["turning roofs above the camera"] = () => new HostileLevel().Add(10_000, "Block", i => [.. Roof(i), .. turning]),
        ["tangle with a far corner"] = () => new HostileLevel().With("a.glb", Tangle()).Add("Model", "model_0_path=a.glb"),
        ["tangled tube"] = () => new HostileLevel().Add("Tube", "tube_0_segments=250", "tube_0_subdivide=1000", "tube_0_bands=0",
            "tube_0_radius=12", "tube_0_angle=1000000"),
        ["gale"] = () => new HostileLevel().Add(3000, "Fan"),
        ["swarm of unknown blocks"] = () => new HostileLevel().Add(100_000, "Nothing"),
        ["swarm of bad attributes"] = () => new HostileLevel()
            .Add(40_000, "Block", _ => ["transform_0_position=x", "transform_0_scale=x", "transform_0_rotation=x", "rotate_0_loops=x"]),
        ["swarm of fragments on one block"] = () => new HostileLevel().Add("Block", Fragments(200_000, "rotate_{0}_loops=-1")),
        ["swarm of fragments on many blocks"] = () => new HostileLevel().Add(10_000, "Block", _ => Fragments(80, "rotate_{0}_loops=-1")),
        ["swarm of fragments in a grid"] = () => new HostileLevel().Add("Block", Fragments(200, "rotate_{0}_loops=-1"))
            .Add("Grid", "gridzone_0_pattern=00000003", "gridzone_0_size=100,100", "transform_0_position=9,0,0"),
        ["swarm of bad pictures"] = () => new HostileLevel().With("a.png", new byte[20_000_000])
            .With("materials/M.json", $$"""{ "Name": "M", "Properties": [{{string.Join(',', Enumerable.Repeat(BadPicture, 50_000))}}] }""")
            .Add("Block", "renderer_0_materials=Floor=M"),
        ["bumpers in one place"] = () => new HostileLevel().Add(3000, "RoundBumper", _ => ["transform_0_position=3,0,3"]),
        ["cut slide"] = () => Cut("100,50", 1),
        ["finest slide cut again and again"] = () => Cut("400,250", 50),
        ["fine slides"] = () => new HostileLevel()
            .Add(600, "SlideBlock", i => ["slideblock_0_segments=400,250", $"slideblock_0_radius={i + 5}"]),
        ["draped quads"] = () => new HostileLevel().Add(1000, "Quad", _ => ["quad_0_project=True", "quad_0_resolution=200,200"]),
        ["one picture by many names"] = () => Pictures(8192, i => string.Concat(Enumerable.Repeat("./", i)) + "0.png", files: 1),
        ["many pictures"] = () => Pictures(4096, i => $"{i}.png", files: 6),
        ["cloths"] = () => new HostileLevel().Add(100, "Cloth", _ => ["cloth_0_segments=60,60"]),
        ["waves on a fine slide"] = () => new HostileLevel().Add("SlideBlock", "slideblock_0_segments=400,100", "wavedeformer_0_speed=1"),
        ["huge texts"] = () => new HostileLevel().Add(100, "Text", _ => ["text_0_size=30,30", "text_0_text=" + new string('W', 100_000)]),
        ["tubes"] = () => new HostileLevel().Add(100, "Tube", _ => ["tube_0_segments=250", "tube_0_subdivide=1000", "tube_0_bands=250"]),
        ["crates in one place"] = () => new HostileLevel().Add(3000, "Block", _ => ["rigidbody_0_mass=1", "transform_0_position=2,2,2"]),
        ["grid of movers"] = () => new HostileLevel().Add("Block", [.. sliding, .. turning])
            .Add("Grid", "gridzone_0_pattern=00000003", "gridzone_0_size=178,178", "transform_0_position=9,0,0"),
        ["boulders in a heap of volumes"] = () => Boulders("Trigger"),
        ["boulders in a heap of blocks"] = () => Boulders("Block"),
        ["copies of the marble"] = () => Scripted(30, "Block", """
            s:start n:int=1000 f:for m:player c:clone s>f f.iteration>c n.value>f.count m.player>c.toClone
            """),
        ["large family shaken"] = () => Scripted(12, "Trigger", """
            s:start n:int=800 f:for o:currentgameobject m:player c:clone p:setparent s>f f.iteration>c>p n.value>f.count
            o.gameObject>c.toClone c.instance>p.transform m.player>p.parent
            u:update k:int=15000 g:for r:random t:setlocalrotationy q:position u>g g.iteration>t>q k.value>g.count
            r.random>t.rotation m.player>t.transform m.player>q.transform
            """),
        ["heap of fine blocks"] = () => new HostileLevel().Add(32_000, "Block", _ => ["block_0_subdivide=2"]),
        ["heap of finer blocks"] = () => new HostileLevel().Add(32_000, "Block", _ => ["block_0_subdivide=6"]),
        ["heap of hints"] = () => new HostileLevel().Add(300, "HintZone"),
        ["endless memory of touches"] = () => new HostileLevel().Add("Block", "wobbly_0_touchbuffersize=2147483647"),
        ["numbers that overflow"] = () => new HostileLevel { Effects = { ["camera_0_perspectiveoffset"] = "1e38,1e38,1e38" } }
            .Add("Block", "transform_0_position=1e38,1e38,1e38", "rigidbody_0_mass=1")
            .Add("Block", "transform_0_position=-2,0.1,2", "transform_0_scale=4,1,4", "physicmaterial_0_dynamicfriction=1e38")
            .Add("Block", "rotate_0_distance=0,1e38,0"),
    };

    /// <summary>A harmless level with 10,000 blocks in terraces. Every tenth has more triangles than a box.</summary>
    /// <param name="areMoving">All the boxes slide and turn.</param>
    public static HostileLevel LargeHarmlessLevel(bool areMoving = false)
    {
        // Every tenth block takes the next ID from this list, and the list starts again after ten.
        // Block 30 gets index 3, a Rail, and so does block 130. As BoxCurve is listed three times,
        // it makes up 300 of these 1000 blocks.
        string[] finer =
            ["BoxCurve", "BoxCurve", "BoxCurve", "Rail", "EasySlide", "SlideBlock", "Disc", "SpeedStrip", "RoundBumper", "Checkpoint"];
        var level = new HostileLevel();
        for (var i = 0; i < 10_000; i++)
        {
            // The blocks fill 100 columns and 100 rows, and the ground rises by 1 after every
            // seven rows, up to terrace 14. For example, i = 1234 gives column 34, row 12 and
            // terrace 1, and so the position 74,1,24.
            var (column, row, terrace) = (i % 100, i / 100, i / 700);
            var position = $"transform_0_position={column * 2 + 6},{terrace},{row * 2}";
            if (i % 10 == 0) level.Add(finer[i / 10 % finer.Length], position);
            else level.Add("Block", [position, "transform_0_scale=2,3,2", .. areMoving ? sliding.Concat(turning) : []]);
        }

        return level;
    }

    /// <summary>A long list, made without the several copies that a text of that size would leave in memory.</summary>
    public static byte[] List(string head, string entry, int count, string tail)
    {
        var repeated = Encoding.UTF8.GetBytes(entry + ",");
        // Each entry brings its comma along, and the last comma gives its place to the tail, hence
        // the -1. With the head "[", the entry "{}", a count of 2 and the tail "]", that is 1 + 6
        // - 1 + 1 = 7 bytes for "[{},{}]". Head and tail are measured in characters, so they must
        // be ASCII, while the entry is measured in bytes. The count must be at least 1 and the
        // tail must not be empty, or the parts don't fit.
        var bytes = new byte[head.Length + repeated.Length * count - 1 + tail.Length];
        Encoding.UTF8.GetBytes(head, bytes);
        for (var i = 0; i < count; i++) repeated.CopyTo(bytes, head.Length + i * repeated.Length);
        Encoding.UTF8.GetBytes(tail, bytes.AsSpan(^tail.Length)); // This overwrites the last comma.
        return bytes;
    }

    /// <summary>
    /// The index replaces {0}, so two fragments of "rotate_{0}_loops=-1" become rotate_0_loops=-1
    /// and rotate_1_loops=-1. Without it the names would be equal, and a block can't hold the same
    /// name twice. Other braces in the text would have to be doubled for string.Format.
    /// </summary>
    private static string[] Fragments(int count, string attribute) =>
        [.. Enumerable.Range(0, count).Select(i => string.Format(attribute, i))];

    /// <summary>
    /// Each wall lies 0.001 below the one before, from -3 down to about -13 for 10,000 of them, and
    /// i % 7 varies the rotation. They overlap almost entirely but don't share one plane.
    /// </summary>
    private static string[] Wall(int i) =>
        [$"transform_0_position=-30,{-3 - i * 1e-3:R},30", "transform_0_scale=60,1,60", $"transform_0_rotation=1,{i % 7},0"];

    /// <summary>
    /// The roofs are stacked upwards in the same steps, from 40 to just under 50.
    /// </summary>
    private static string[] Roof(int i) => [$"transform_0_position=-60,{40 + i * 1e-3:R},60", "transform_0_scale=120,1,120"];

    /// <summary>
    /// Triangles that each fill the screen. A tiny triangle far away enlarges the model's bounds, so that the model seems almost empty.
    /// </summary>
    private static byte[] Tangle()
    {
        const int sheets = 20_000;
        // The sheets are 0.0001 apart, from -9 to about -7, and each gives three corners. The far
        // triangle comes last and adds three more.
        var corners = Enumerable.Range(0, sheets).Select(i => -9 + i * 1e-4f)
            .SelectMany(height => new Vector3[] { new(-60, height, -40), new(0, height, 80), new(60, height, -40) })
            .Concat([new(900, -900, 900), new(900, -900, 901), new(901, -900, 900)]);
        var model = ModelRoot.CreateModel();
        var mesh = model.CreateMesh();
        var accessor = model.CreateAccessor();
        // A Vector3 is three floats without padding, so its memory already has the layout of a
        // Float3 attribute. The 60,003 corners make 720,036 bytes.
        var bytes = MemoryMarshal.AsBytes<Vector3>([.. corners]).ToArray();
        // The count must match the corners above: three for each sheet and three for the far
        // triangle. The primitive has no indices, so every three corners in a row form a triangle.
        accessor.SetVertexData(model.UseBufferView(bytes), 0, 3 * sheets + 3, AttributeFormat.Float3);
        mesh.CreatePrimitive().SetVertexAccessor("POSITION", accessor);
        // A mesh is placed in the model only through a node of a scene.
        model.UseScene(0).CreateNode().Mesh = mesh;
        return [.. model.WriteGLB()];
    }

    /// <summary>
    /// The heap has the same x, z and width as the floor, and all its 20,000 members share one
    /// place, so whatever moves about there meets very many of them at once. The parameter is the
    /// ID of these members, which decides between volumes and solid blocks.
    /// </summary>
    private static HostileLevel Boulders(string heap) => new HostileLevel()
        .Add(50, "Emitter", _ => ["emitter_0_interval=0.1", "transform_0_position=-1,1,1"])
        .Add(20_000, heap, _ => ["transform_0_position=-4,4,4", "transform_0_scale=8,8,8"]);

    /// <summary>
    /// All the blocks refer to the same file s.json, but each runs the script for itself, so the
    /// work grows with their number. In "copies of the marble", 30 blocks with a loop of 1000 ask
    /// for 30,000 copies.
    /// </summary>
    public static HostileLevel Scripted(int count, string id, string script) =>
        new HostileLevel().With("scripts/s.json", ScriptNotation.ToFileContent(script)).Add(count, id, _ => ["scriptgraph_0_graph=s"]);

    private static HostileLevel Grids(int count, string size)
    {
        var level = new HostileLevel().Add("Block");
        // The function runs once for each grid, just before that grid is added, so LastGuid is
        // still the block before it. The first grid repeats the Block, the second repeats the
        // first grid, and so on. Each one multiplies the content of the one before, so a few grids
        // are enough for an enormous number.
        return level.Add(count, "Grid", _ =>
            ["gridzone_0_pattern=" + level.LastGuid, "gridzone_0_size=" + size, "transform_0_position=9,0,0"]);
    }

    private static HostileLevel Cut(string segments, int cuts)
    {
        var level = new HostileLevel().Add("SlideBlock", "slideblock_0_segments=" + segments);
        // The GUID is kept before any cut is added. Read inside the function below, LastGuid would
        // name the previous MeshCut from the second cut on, whereas all of them must hit the same
        // slide.
        var slide = level.LastGuid;
        return level.Add(cuts, "MeshCut", i => ["meshcut_0_target=" + slide, $"transform_0_position={i * 0.1:R},0,0"]);
    }

    /// <summary>Six blocks with a material each, whose picture has the given path.</summary>
    private static HostileLevel Pictures(int side, Func<int, string> path, int files)
    {
        var level = new HostileLevel();
        var picture = Png(side);
        // All the files share one array, so more files cost no more memory here. The path function
        // must lead to one of them: with a single file, "./" is repeated i times before 0.png, so
        // material 2 asks for "././0.png", which is the same picture under another name.
        for (var i = 0; i < files; i++) level.With($"{i}.png", picture);
        for (var i = 0; i < 6; i++)
        {
            level.With($"materials/M{i}.json", $$"""
                { "Name": "M{{i}}", "Properties": [{ "Key": "_MainTex", "Type": "Texture", "Value": { "Path": "{{path(i)}}" } }] }
                """);
            // HostileLevel splits an attribute at its first "=" only, so the value stays
            // "Floor=M0" and so on.
            level.Add("Block", $"renderer_0_materials=Floor=M{i}", $"transform_0_position={i},1,2");
        }

        return level;
    }

    /// <summary>
    /// A picture of one colour packs into a small file but unfolds to side times side pixels when
    /// it is read. A side of 8192 gives 67,108,864 of them.
    /// </summary>
    private static byte[] Png(int side)
    {
        using var bitmap = new SKBitmap(side, side, SKColorType.Gray8, SKAlphaType.Opaque);
        bitmap.Erase(SKColors.Gray);
        using var data = bitmap.Encode(SKEncodedImageFormat.Png, 100);
        // The bytes are copied out before the encoded data is disposed at the end of the method.
        return data.ToArray();
    }

    /// <summary>
    /// This only writes the files of the groups G0, G1 and so on. They appear in the level only
    /// where a block with such an ID is marked as a group, which "unplaced groups of nothing"
    /// leaves out on purpose. Aggregate passes on one and the same level, as With changes it and
    /// returns it.
    /// </summary>
    private static HostileLevel WithGroups(int count, Func<int, byte[]> content) => Enumerable.Range(0, count)
        .Aggregate(new HostileLevel(), (level, i) => level.With($"blocks/G{i}/block.json", content(i)));

    /// <summary>
    /// The node is repeated as it stands and must be complete JSON. The rules of List apply, so the
    /// count must be at least 1. Ten million times "{}" with a comma takes about 30 MB.
    /// </summary>
    private static byte[] Group(string node, int count) => List("""{ "IsGroup": true, "Block": { "Children": [""", node, count, "] } }");
}
