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
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    private sealed class Machine : Component
    {
        public int Runs;

        [BuilderField(Min = 0, Max = 10, Format = "{0:F2}", Modifier = AttributeModifier.Slider)]
        public float TopSpeed { get; set; } = 1;

        [BuilderField("Old Name")] public bool Renamed { get; set; }

        [BuilderField] public void Run() => Runs++;

        [BuilderAction] public void Reset() => Runs = 0;
    }

    private static (Machine Machine, AutoBindFragment Fragment) AddMachine(SceneObject block) =>
        ((Machine)AutoBindFragment.FromDynamic<Machine>("Big Machine")(block), block.GetComponents<AutoBindFragment>()[^1]);

    [Fact]
    public void Marked_members_become_attributes_inputs_and_actions()
    {
        var block = new SceneObject("Block");
        var (first, fragment) = AddMachine(block);
        var (second, other) = AddMachine(block);
        var saved = new Dictionary<string, string>();
        var clock = new Trigger(null, "Clock");
        second.TopSpeed = 2.5f;

        foreach (var part in block.GetComponents<BlockFragment>()) part.Save(saved);
        Assert.Equal(
            ["bigmachine_0_topspeed=1", "bigmachine_0_oldname=False", "bigmachine_1_topspeed=2.5", "bigmachine_1_oldname=False"],
            saved.Select(entry => $"{entry.Key}={entry.Value}"));
        Assert.Equal(["Run", "TopSpeed", "Old Name"], fragment.Attributes.Select(attribute => attribute.Name));
        Assert.Equal(["min=0", "max=10", "format={0:F2}"],
            other.Attributes.ElementAt(1).Params.Select(entry => $"{entry.Key}={entry.Value}"));

        var input = (BlockAttribute<Trigger>)fragment.Attributes.First();
        input.Value = clock;
        input.Value = clock;
        clock.Fire();
        input.Value = new Trigger(null, "Other");
        clock.Fire();
        input.Value = clock;
        input.Value = null!;
        clock.Fire();
        Assert.Equal(1, first.Runs);
        fragment.Actions.Single().Action();
        Assert.Equal(0, first.Runs);
    }

    private sealed class Beacon : Component
    {
        [BuilderField][DrawPath(Color = "0xFF0000")] public float Reach { get; set; } = 0.5f;
    }

    [Fact]
    public void The_editor_shows_marked_paths_as_they_change()
    {
        var block = new SceneObject("Block");
        AutoBindFragment.FromDynamic<Beacon>("Beacon")(block);
        var fragment = block.GetComponent<AutoBindFragment>()!;
        fragment.OnBuild(isBuilder: false);
        Assert.Null(block.GetComponent<BuilderRenderPath>());

        fragment.OnBuild(isBuilder: true);
        var line = block.GetComponent<BuilderRenderPath>()!;
        Assert.Equal(16, line.Path.Length);
        fragment.Attributes.Single().Value = 1f;
        Assert.True(new Vector3(0, 0, 1) == line.Path[8]);
        fragment.Attributes.Single().Value = 0.01f;
        Assert.Empty(line.Path);
    }

    [Fact]
    public void Attributes_take_their_own_type_and_tell_every_write()
    {
        var value = 1f;
        var events = new List<string>();
        var attribute = new BlockAttribute<float>(() => value, next => value = next, "Speed");
        attribute.OnValueChanged += next => events.Add($"typed {next}");
        attribute.OnObjectValueChanged += next => events.Add($"untyped {next}");
        IBlockAttribute untyped = attribute;

        Assert.Throws<InvalidCastException>(() => untyped.Value = 2);
        Assert.ThrowsAny<SystemException>(() => untyped.Value = null);
        untyped.Value = 2f;
        untyped.Value = 2f;

        Assert.Equal(["typed 2", "untyped 2", "typed 2", "untyped 2"], events);
    }

    [Fact]
    public void A_place_loses_its_noise_when_it_is_stored()
    {
        var block = new SceneObject("Block");
        var fragment = block.AddComponent<TransformFragment>();
        block.Transform.LocalPosition = new Vector3(2.9999998f, 1.004f, -0.0002f);
        block.Transform.LocalEulerAngles = new Vector3(0, -90, 44.1f);
        block.Transform.LocalScale = new Vector3(1, 2.7089996f, 1);
        var saved = new Dictionary<string, string>();

        fragment.Save(saved);

        string[] texts = ["3,1.004,0", "0,270,44.1", "1,2.709,1"];
        Assert.Equal(texts, saved.Values);
        Assert.Equal(2.9999998f, block.Transform.LocalPosition.x);

        fragment.Load(saved);
        fragment.Save(saved);
        Assert.Equal(texts, saved.Values);
    }

    /// <summary>The texts of option sets and curves contain the characters that separate the stored values of a placed group.</summary>
    [Fact]
    public void A_group_offers_any_attribute_and_keeps_the_value_of_its_copies()
    {
        const string bindings = "Sides&0000000a&a1b2c3d4:block_0_rendersides%a1b2c3d5:block_0_rendersides"
            + "|Paint&0000000b&a1b2c3d4:renderer_0_materials"
            + "|Goal&0000000c&a1b2c3d4:move_0_start";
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
        var exposed = level.Find("0000000f").GetComponent<ConnectorFragment>()!.Attributes.ToDictionary(attribute => attribute.Name);
        exposed["Sides"].Value = new Options(["Top", "Left", "Right"], ["Top", "Left"], true, true);
        var other = level.Resources.MaterialProvider.GetMaterial("FloorAlt")!;
        exposed["Paint"].Value = Array.ConvertAll((MaterialMap[])exposed["Paint"].Value!, entry => entry with { Material = other });

        level.Resources.Write("block.json", new LevelSerializer().Serialize(root, ignoreRoot: true));
        level.Build(forEditor: true);

        var blocks = level.Find("0000000f").GetComponentsInChildren<ProceduralBlock>();
        Assert.All(blocks, block => Assert.Equal(["Top", "Left"], block.RenderSides.selectedOptions));
        Assert.Equal("FloorAlt", blocks[0].GetComponent<MeshRenderer>()!.SharedMaterial!.Name);
        Assert.Equal("Floor", blocks[1].GetComponent<MeshRenderer>()!.SharedMaterial!.Name);
        Assert.NotNull(blocks[0].GetComponent<MoveFragment>()!.Attributes.First().Value);
        Assert.Empty(level.Messages);
    }

    public static TheoryData<string[], string[]> Keys => new()
    {
        { ["transform_0_position", "transform_0_scale", "move_2_speed", "move_5_speed"],
            ["transform_0_position", "transform_0_scale", "move_0_speed", "move_1_speed"] },
        { ["Move Block_3_Ease Type"], ["moveblock_0_easetype"] },
        { ["move_0_a", "move_1_a", "move_0_b"], ["move_0_a", "move_1_a", "move_1_b"] },
        { ["scriptgraph_7_max_speed", "height"], ["scriptgraph_0_max_speed", "height"] },
    };

    [Theory]
    [MemberData(nameof(Keys))]
    public void Stored_keys_are_brought_into_their_present_form(string[] stored, string[] expected) =>
        Assert.Equal(expected, Migrate.MigrateAttributes(stored.ToDictionary(key => key, _ => "")).Keys);
}
