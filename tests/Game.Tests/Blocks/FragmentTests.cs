/*
 * Checks how block fragments turn members of components into attributes that can be edited, and
 * how those attributes are saved, loaded and renamed. Most tests build a scene object by hand,
 * write through an attribute and then look at the component or at the dictionary filled by Save.
 * The group test goes further: it builds a level from JSON, changes values, serializes the result
 * and builds it again. The nested Machine and Beacon components exist only to carry the attributes
 * under test.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Editor;
using Rollendra.Game.Objects;
using Rollendra.Game.Procedural;
using Xunit;

namespace Rollendra.Game.Tests.Blocks;

public sealed class FragmentTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test, so no test sees the host of
    /// another, and Dispose ends it afterwards.
    /// </summary>
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    /// <summary>
    /// Covers one case per member: a property with slider settings, a property with a name of its
    /// own, a method used as a trigger input and a method used as an action.
    /// </summary>
    private sealed class Machine : Component
    {
        public int Runs;

        [BuilderField(Min = 0, Max = 10, Format = "{0:F2}", Modifier = AttributeModifier.Slider)]
        public float TopSpeed { get; set; } = 1;

        [BuilderField("Old Name")] public bool Renamed { get; set; }

        [BuilderField] public void Run() => Runs++;

        [BuilderAction] public void Reset() => Runs = 0;
    }

    /// <summary>
    /// Tuple elements are evaluated from left to right. The first one adds the component and its
    /// fragment, so the last fragment in the list is the new one. Swapping the elements would
    /// return an earlier fragment or fail on an empty list.
    /// </summary>
    private static (Machine Machine, AutoBindFragment Fragment) AddMachine(SceneObject block) =>
        ((Machine)AutoBindFragment.FromDynamic<Machine>("Big Machine")(block), block.GetComponents<AutoBindFragment>()[^1]);

    [Fact]
    public void Marked_members_become_attributes_inputs_and_actions()
    {
        var block = new SceneObject("Block");
        var (first, firstFragment) = AddMachine(block);
        var (second, secondFragment) = AddMachine(block);
        var saved = new Dictionary<string, string>();
        var clock = new Trigger(null, "Clock");
        second.TopSpeed = 2.5f;

        foreach (var part in block.GetComponents<BlockFragment>()) part.Save(saved);
        // Keys consist of the title in lower case without spaces, the index among fragments of the
        // same title, and the attribute's name in the same style. "Run" has no trigger yet, so it
        // adds no entry.
        Assert.Equal(
            ["bigmachine_0_topspeed=1", "bigmachine_0_oldname=False", "bigmachine_1_topspeed=2.5", "bigmachine_1_oldname=False"],
            saved.Select(entry => $"{entry.Key}={entry.Value}"));
        // The input made from the method comes before the properties, although it is declared
        // after them. The lookup of "Run" with First() relies on this.
        Assert.Equal(["Run", "TopSpeed", "Old Name"], firstFragment.Attributes.Select(attribute => attribute.Name));
        var topSpeed = secondFragment.Attributes.Single(attribute => attribute.Name == "TopSpeed");
        Assert.Equal(["min=0", "max=10", "format={0:F2}"], topSpeed.Params.Select(entry => $"{entry.Key}={entry.Value}"));

        // Set twice, the trigger calls "Run" once. Replaced or removed, it doesn't call it.
        var runInput = (BlockAttribute<Trigger>)firstFragment.Attributes.First();
        runInput.Value = clock;
        runInput.Value = clock;
        clock.Fire();
        runInput.Value = new Trigger(null, "Other");
        clock.Fire();
        // Connects the clock again, so that the next line tests removal by null and not the
        // earlier replacement.
        runInput.Value = clock;
        runInput.Value = null!;
        clock.Fire();
        Assert.Equal(1, first.Runs);

        var reset = firstFragment.Actions.Single();
        reset.Action();
        Assert.Equal(0, first.Runs);
    }

    private sealed class Beacon : Component
    {
        /// <summary>Shown as a circle of 32 points for each unit.</summary>
        [BuilderField][DrawPath(Color = "0xFF0000")] public float Reach { get; set; } = 0.5f;
    }

    [Fact]
    public void The_editor_shows_a_marked_radius_as_a_circle()
    {
        var block = new SceneObject("Block");
        AutoBindFragment.FromDynamic<Beacon>("Beacon")(block);
        var fragment = block.GetComponent<AutoBindFragment>()!;
        fragment.OnBuild(isBuilder: false);
        Assert.Null(block.GetComponent<BuilderRenderPath>());

        fragment.OnBuild(isBuilder: true);
        var circle = block.GetComponent<BuilderRenderPath>()!;
        var reach = fragment.Attributes.Single();
        const int pointsPerUnit = 32;
        // 32 points for each unit times a radius of 0.5 gives 16 points.
        Assert.Equal(pointsPerUnit / 2, circle.Path.Length); // The default radius is half a unit.
        // The component found above is kept, so these checks also show that a write updates the
        // existing path without another OnBuild.
        reach.Value = 1f;
        Assert.True(new Vector3(0, 0, 1) == circle.Path[pointsPerUnit / 4]); // After a quarter of the circle.
        // 0.01 * 32 is 0.32, which is less than one point, so the path is empty.
        reach.Value = 0.01f;
        Assert.Empty(circle.Path);
    }

    [Fact]
    public void Attributes_accept_only_their_own_type_and_report_every_write()
    {
        var value = 1f;
        var events = new List<string>();
        var attribute = new BlockAttribute<float>(() => value, next => value = next, "Speed");
        attribute.OnValueChanged += next => events.Add($"typed {next}");
        attribute.OnObjectValueChanged += next => events.Add($"untyped {next}");
        IBlockAttribute untyped = attribute;

        // A boxed int can't be unboxed as a float, even though the language converts 2 to 2f
        // elsewhere. The refused writes must not raise events either: the list at the end holds
        // only those of the two valid writes.
        Assert.Throws<InvalidCastException>(() => untyped.Value = 2);
        Assert.ThrowsAny<SystemException>(() => untyped.Value = null);
        untyped.Value = 2f;
        // Writing an equal value still counts as a write, and the typed event comes before the
        // untyped one.
        untyped.Value = 2f;

        Assert.Equal(["typed 2", "untyped 2", "typed 2", "untyped 2"], events);
    }

    [Fact]
    public void Stored_positions_angles_and_scales_are_rounded()
    {
        var block = new SceneObject("Block");
        var fragment = block.AddComponent<TransformFragment>();
        block.Transform.LocalPosition = new Vector3(2.9999998f, 1.004f, -0.0002f);
        block.Transform.LocalEulerAngles = new Vector3(0, -90, 44.1f);
        block.Transform.LocalScale = new Vector3(1, 2.7089996f, 1);
        var saved = new Dictionary<string, string>();

        fragment.Save(saved);

        // Three decimals are kept: 2.7089996 becomes 2.709. The angle -90 is stored as 270, and
        // -0.0002 becomes "0" without a minus sign.
        string[] texts = ["3,1.004,0", "0,270,44.1", "1,2.709,1"];
        Assert.Equal(texts, saved.Values);
        // Rounding applies to the stored text only. Saving must leave the transform as it was.
        Assert.Equal(2.9999998f, block.Transform.LocalPosition.x);

        // A second round trip must give the same texts, or levels would drift each time they are
        // saved.
        fragment.Load(saved);
        fragment.Save(saved);
        Assert.Equal(texts, saved.Values);
    }

    /// <summary>The texts of option sets and curves contain the characters that separate the stored values of a placed group.</summary>
    [Fact]
    public void Copies_of_a_group_keep_their_options_materials_and_triggers()
    {
        // Offered values, as "NAME&ID&GUID:ATTRIBUTE". "Sides" belongs to two blocks.
        const string bindings = "Sides&0000000a&a1b2c3d4:block_0_rendersides%a1b2c3d5:block_0_rendersides"
            + "|Paint&0000000b&a1b2c3d4:renderer_0_materials"
            + "|Goal&0000000c&a1b2c3d4:move_0_start";
        // The start trigger of "One" names the GUID of "Pad" inside the same group, so the
        // reference has to be resolved for the placed copy. In the bindings, "%" separates the
        // targets of one value and "|" separates the values.
        const string group = $$"""
            { "IsGroup": true, "Block": { "Children": [ {
                "Item": { "Name": "Parts", "Attributes": { "expose_0_bindings": "{{bindings}}" } },
                "Children": [
                    { "Item": { "Name": "One", "GUID": "a1b2c3d4", "ID": "Block",
                        "Attributes": { "move_0_start": "a1b2c3d6#TriggerBlockFragment#OnExit" } } },
                    { "Item": { "Name": "Two", "GUID": "a1b2c3d5", "ID": "Block" } },
                    { "Item": { "Name": "Pad", "GUID": "a1b2c3d6", "ID": "Trigger" } } ] } ] } }
            """;
        using var level = new TestLevel("Example").With("blocks/Pair/block.json", group)
            .WithBlocks(""" "Name": "Pair", "GUID": "0000000f", "ID": "Pair", "Group": true """);
        var root = level.Build(forEditor: true);
        var offered = level.Find("0000000f").GetComponent<ConnectorFragment>()!.Attributes.ToDictionary(attribute => attribute.Name);
        offered["Sides"].Value = new Options(["Top", "Left", "Right"], ["Top", "Left"], allowOff: true, allowMultiple: true);
        var newMaterial = level.Resources.MaterialProvider.GetMaterial("FloorAlt")!;
        var paint = (MaterialMap[])offered["Paint"].Value!;
        // Builds a new array from copies of the entries, so the write goes through the attribute
        // and the array that was read stays unchanged.
        offered["Paint"].Value = Array.ConvertAll(paint, entry => entry with { Material = newMaterial });

        // Everything below looks at the second build, which knows the changes only from this text.
        level.Resources.Write("block.json", new LevelSerializer().Serialize(root, ignoreRoot: true));
        level.Build(forEditor: true);

        var blocks = level.Find("0000000f").GetComponentsInChildren<ProceduralBlock>();
        Assert.All(blocks, block => Assert.Equal(["Top", "Left"], block.RenderSides.selectedOptions));
        Assert.Equal("FloorAlt", blocks[0].GetComponent<MeshRenderer>()!.SharedMaterial!.Name);
        // "Paint" is bound to the first block alone, so the second keeps its material.
        Assert.Equal("Floor", blocks[1].GetComponent<MeshRenderer>()!.SharedMaterial!.Name);

        // "Goal" wasn't set, so the block keeps its own trigger.
        var start = blocks[0].GetComponent<MoveFragment>()!.Attributes.First();
        Assert.NotNull(start.Value);
        Assert.Empty(level.Messages);
    }

    /// <summary>
    /// Gaps are closed: 2 and 5 become 0 and 1. Only the number after the fragment's name is
    /// replaced, and a key without one, such as "height", stays. In the third row "move_0_b"
    /// follows "move_1_a" and becomes "move_1_b", so the order of the keys matters and not just
    /// their numbers.
    /// </summary>
    public static TheoryData<string[], string[]> Keys => new()
    {
        { ["transform_0_position", "transform_0_scale", "move_2_speed", "move_5_speed"],
            ["transform_0_position", "transform_0_scale", "move_0_speed", "move_1_speed"] },
        { ["Move Block_3_Ease Type"], ["moveblock_0_easetype"] },
        { ["move_0_a", "move_1_a", "move_0_b"], ["move_0_a", "move_1_a", "move_1_b"] },
        { ["scriptgraph_7_max_speed", "height"], ["scriptgraph_0_max_speed", "height"] },
    };

    /// <summary>
    /// The comparison includes the order of the keys. The values play no part.
    /// </summary>
    [Theory]
    [MemberData(nameof(Keys))]
    public void Keys_of_older_levels_are_renamed_and_renumbered(string[] stored, string[] expected) =>
        Assert.Equal(expected, Migrate.MigrateAttributes(stored.ToDictionary(key => key, _ => "")).Keys);
}
