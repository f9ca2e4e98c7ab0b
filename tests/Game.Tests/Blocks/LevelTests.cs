/*
 * Each test loads block JSON through TestLevel, builds scene objects from it and then checks the
 * running scene, the log or the JSON that comes out again. Positions and triggers only change
 * while the host is stepped, so tests that need movement build first, step and then look. The
 * saving tests go through Save, which builds for the editor and serializes the result, and through
 * AssertHolds, which compares two trees by content. Faulty content is placed next to a sound
 * block, to show that one bad block costs neither its neighbours nor its own stored text.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Rollendra.Game.Procedural;
using Xunit;

namespace Rollendra.Game.Tests.Blocks;

public sealed class LevelTests
{
    /// <summary>In the example level, the pad opens the gate within 1.5 seconds.</summary>
    private const string PadGuid = "7d21c0aa", GateGuid = "90ab12cd", TrackGuid = "1f2e3d4c", BridgeGuid = "33445566";
    /// <summary>
    /// Heights of the gate's own position, compared to three decimals. Opening lowers the gate by
    /// 2.05 units.
    /// </summary>
    private const float ClosedHeight = 2, OpenHeight = -0.05f;

    [Fact]
    public void A_trigger_opens_the_gate_of_the_example()
    {
        using var level = new TestLevel("Example");
        level.Build();
        var pad = level.Find(PadGuid);
        var gate = level.Find(GateGuid);

        // One second without any trigger has to leave the gate closed. Otherwise a gate that opens
        // by itself would pass the rest of the test.
        level.Host.Step(1);
        Assert.Empty(level.Messages);
        Assert.Equal(ClosedHeight, gate.Transform.Position.y, 3);

        // Writing to a trigger fires it.
        var onEnter = pad.GetComponent<TriggerBlockFragment>()!.Triggers.Single(trigger => trigger.Name == "OnEnter");
        onEnter.Value = null;
        // After 0.8 of 1.5 seconds the gate has to be on its way, between 0.5 and 1.5. A gate that
        // jumps or has not started fails here. The next second brings the total to 1.8, past the
        // end of the move.
        level.Host.Step(0.8f);
        Assert.InRange(gate.Transform.Position.y, 0.5f, 1.5f);
        level.Host.Step(1);
        Assert.Equal(OpenHeight, gate.Transform.Position.y, 3);
        Assert.Equal(-2, gate.Transform.Position.x, 3); // It moves only down.
    }

    [Fact]
    public void A_marble_on_the_pad_opens_the_gate_and_the_gate_is_solid()
    {
        using var level = new TestLevel("Example");
        level.Build();
        var gate = level.Find(GateGuid);
        level.Host.Step(0.1f);
        // The ray at height 1 meets the closed gate. The same ray is cast again at the end and has
        // to miss, which shows that the collider moves along with the gate and not just its
        // position.
        Assert.True(Casts.Ray(new Vector3(0, 1, 10), Vector3.Forward, out var hit));
        Assert.Same(gate, hit.Collider.SceneObject);

        var marble = new SceneObject("Marble");
        // The centre lies one radius above zero, so the marble starts out touching height 0
        // instead of falling onto the pad. Here physics has to fire the trigger, which the test
        // above fires by hand.
        marble.Transform.Position = new Vector3(0, 0.41f, 11);
        marble.AddComponent<SphereCollider>().Radius = 0.41f;
        marble.AddComponent<Rigidbody>();
        marble.AddComponent<GameEntity>();
        // Long enough for the contact and the whole move of at most 1.5 seconds.
        level.Host.Step(2);

        Assert.Equal(OpenHeight, gate.Transform.Position.y, 3);
        Assert.False(Casts.Ray(new Vector3(0, 1, 10), Vector3.Forward, out _));
    }

    [Fact]
    public void A_block_uses_the_materials_of_its_level()
    {
        using var level = new TestLevel("Example");
        level.Build();
        var materials = level.Find(TrackGuid).GetComponent<MeshRenderer>()!.SharedMaterials;

        // The track has "FloorAlt" in place of "Floor", and "Medium" by default.
        Assert.Same(level.Resources.MaterialProvider.GetMaterial("FloorAlt"), materials[0]);
        // Both checks ask for the same instance, so a block that made its own copy of a material
        // would fail even if it looked alike.
        Assert.Same(level.Resources.MaterialProvider.GetMaterial("Medium"), materials[1]);
    }

    [Fact]
    public void A_copy_of_a_group_can_set_values_that_the_group_offers()
    {
        using var level = new TestLevel("Example");
        level.Build();
        var bridge = level.Find(BridgeGuid);
        var plank = bridge.GetComponentInChildren<Move>()!;

        // The placed bridge sets the duration to 2.5 seconds. All else comes from the group.
        Assert.Equal(new Vector3(0, 1, 0), plank.Distance);
        Assert.Equal(2.5f, plank.Duration);
        // Only the value that was set on this placement is listed. The distance is not, though the
        // plank has one, because it comes from the group.
        Assert.Equal(["Duration"], bridge.GetComponent<ConnectorFragment>()!.Attributes.Select(attribute => attribute.Name));
        Assert.NotEqual(level.Guids, plank.GetComponent<BlockContext>()!.BlockGuidManager); // GUIDs repeat in each copy.
    }

    [Fact]
    public void Saving_a_level_twice_gives_the_same_file()
    {
        using var level = new TestLevel("Example");
        // Read before anything is saved, since the test writes to the same path below.
        var stored = level.Resources.Read<TreeNode<SerializedBlock>>("block.json")!;

        var first = Save(level);
        // The first save is compared by content only, because it may hold more keys than the
        // stored level. Its text then becomes the measure for the second save.
        AssertHolds(stored, first);
        level.Resources.Write("block.json", first);
        var text = level.Read("block.json");
        // Save builds the level again from the file just written, so this is a full round of
        // reading and writing. Text that changes here would change with each save of an untouched
        // level.
        level.Resources.Write("block.json", Save(level));

        Assert.Equal(text, level.Read("block.json"));
        Assert.Empty(level.Messages);
    }

    /// <summary>
    /// Builds the level anew from its stored files on each call, so edits to objects of an earlier
    /// build are not part of the result. With ignoreRoot, the root's own name and GUID are left out
    /// and its children remain.
    /// </summary>
    private static TreeNode<SerializedBlock> Save(TestLevel level) =>
        new LevelSerializer().Serialize(level.Build(forEditor: true), ignoreRoot: true)!;

    /// <summary>Every stored block and key is there, with an equal value.</summary>
    private static void AssertHolds(TreeNode<SerializedBlock> stored, TreeNode<SerializedBlock> saved)
    {
        // Zip below stops at the shorter list, so a lost block would go unnoticed without this
        // check.
        Assert.Equal(stored.Children.Count, saved.Children.Count);
        // A node without an item, such as the root of a level, only has its children compared.
        if (stored.Item is { } item)
        {
            Assert.Equal((item.Name, item.GUID, item.ID, item.Group), (saved.Item!.Name, saved.Item.GUID, saved.Item.ID, saved.Item.Group));
            // Goes through the stored keys only, so the saved block may have additional ones.
            // Values are compared as text with their key in front, so that a failure names the
            // key.
            foreach (var (key, value) in item.Attributes)
                Assert.Equal($"{key}={value}", $"{key}={saved.Item.Attributes.GetValueOrDefault(key)}");
        }

        // Children are paired by position. Blocks that change places among their siblings
        // therefore count as a difference.
        foreach (var (before, after) in stored.Children.Zip(saved.Children)) AssertHolds(before, after);
    }

    /// <summary>
    /// Fixed, so that tests can find the block after a build and the "GUID" case below can claim
    /// the same GUID for a second block.
    /// </summary>
    private const string BystanderGuid = "0000000b";
    /// <summary>
    /// The members of one item without the braces around them, which is the form that WithBlocks
    /// takes. The position 1,2,3 is what tests look for to see that this block was built properly.
    /// </summary>
    private const string Bystander =
        $$""" "Name": "Bystander", "GUID": "{{BystanderGuid}}", "ID": "Block", "Attributes": { "transform_0_position": "1,2,3" } """;

    /// <summary>
    /// Each row has a label, the members of the faulty item and the message it has to cause. The
    /// end of a message names the block, from the inside out: Odd places the group Endless, whose
    /// block Inner places Endless again, so the loop is found at "Inner/Odd". The level itself goes
    /// by the ID "root", so a block that places it is refused one step earlier, at "Odd".
    /// </summary>
    public static TheoryData<string, string, string> StrangeBlocks => new()
    {
        {
            "template",
            """ "Name": "Odd", "ID": "Spike", "Attributes": { "transform_0_position": "3,0,0", "spike_0_length": "4" } """,
            "Prefab not found for [Spike] (Odd)"
        },
        {
            "group",
            """ "Name": "Odd", "ID": "Nowhere", "Group": true, "Attributes": { "connector_0_connector": "0f3a9c21:2.5" } """,
            "Group [Nowhere] does not exist. (Odd)"
        },
        { "endless group", """ "Name": "Odd", "ID": "Endless", "Group": true """, "Group [Endless] contains itself. (Inner/Odd)" },
        { "level in itself", """ "Name": "Odd", "ID": "root", "Group": true """, "Group [root] contains itself. (Odd)" },
        {
            "fragment",
            """ "Name": "Odd", "ID": "Block", "Attributes": { "shrink_0_speed": "1", "shrink_0_max_size": "2" } """,
            "Dynamic component [shrink] does not exist. (Odd)"
        },
        {
            "attribute",
            """ "Name": "Odd", "ID": "Block", "Attributes": { "block_0_weight": "1" } """,
            "Following attributes were not decoded on Odd: block_0_weight"
        },
        {
            "key",
            """ "Name": "Odd", "ID": "Block", "Attributes": { "height": "1" } """,
            "Following attributes were not decoded on Odd: height"
        },
        {
            "value",
            """ "Name": "Odd", "ID": "Block", "Attributes": { "block_0_height": "tall", "block_0_slope": "1" } """,
            "Failed to deserialize [FloatTransform] in [block_0_height / AutoBindFragment / Odd]"
        },
        {
            "value of another kind",
            """ "Name": "Odd", "ID": "Block", "Group": "no", "Attributes": { "block_0_height": { "tall": [1] }, "block_0_slope": 1.5 } """,
            "Failed to deserialize [FloatTransform] in [block_0_height / AutoBindFragment / Odd]"
        },
        {
            "number",
            """ "Name": "Odd", "ID": "Block", "Attributes": { "transform_0_position": "NaN,1e99,0" } """,
            "Failed to deserialize [Vector3Transform] in [transform_0_position / TransformFragment / Odd]"
        },
        { "GUID", $""" "Name": "Odd", "GUID": "{BystanderGuid}", "ID": "Block" """, "Unable to set GUID (Odd)" },
    };

    [Theory]
    [MemberData(nameof(StrangeBlocks))]
    public void Content_that_cannot_be_read_is_reported_and_kept(string fault, string item, string message)
    {
        // Each expected message has the name Odd in it, so this one word covers all rows.
        LoggedErrors.Allow("Odd");
        // The group Endless is there in each case, but only the row "endless group" places it.
        using var level = new TestLevel().WithBlocks(Bystander, item)
            .With("blocks/Endless/block.json", """
                { "IsGroup": true, "Block": { "Children": [ { "Item": { "Name": "Inner", "ID": "Endless", "Group": true } } ] } }
                """);
        var stored = level.Resources.Read<TreeNode<SerializedBlock>>("block.json")!;

        var saved = Save(level);

        Assert.Contains(message, level.Messages);
        // One fault may not set off a flood of messages. The label is shown if this fails, to tell
        // which row it was.
        Assert.True(level.Log.Logs.Count <= 2, fault);
        Assert.Equal(new Vector3(1, 2, 3), level.Find(BystanderGuid).Transform.Position);

        // Only the GUID may differ: a missing one is added, and one that is taken is replaced.
        var (storedItem, savedItem) = (stored.Children[1].Item!, saved.Children[1].Item!);
        // Makes the two GUIDs equal before the comparison. In the "GUID" row the saved block gets
        // back the GUID it had claimed. In the others the stored block has none and takes over the
        // one it was given on saving.
        if (fault == "GUID") savedItem.GUID = BystanderGuid;
        else storedItem.GUID = savedItem.GUID;
        AssertHolds(stored, saved);
        // What could not be read has to survive a second round too, now starting from a file that
        // the serializer made.
        level.Resources.Write("block.json", saved);
        Assert.Equal(saved, Save(level));
    }

    /// <summary>A few small files can ask for more blocks than a machine can hold.</summary>
    [Fact]
    public void Nested_groups_cannot_exceed_the_budget_of_a_level()
    {
        LoggedErrors.Expect("makes the level too large");
        LoggedErrors.Allow("Group [12] does not exist");
        // Group 1 holds 30 blocks of group 2, and so on up to group 11, which asks for group 12.
        // In full that would be 30 to the power of 11, or about 18 million billion, references to
        // group 12. That group is not defined, hence the second message allowed above.
        using var level = new TestLevel().WithBlocks(""" "Name": "Top", "ID": "1", "Group": true """, Bystander);
        for (var i = 1; i < 12; i++)
        {
            var next = $$"""{ "Item": { "Name": "More", "ID": "{{i + 1}}", "Group": true } }""";
            var children = string.Join(", ", Enumerable.Repeat(next, 30));
            level.With($"blocks/{i}/block.json", $$"""{ "IsGroup": true, "Block": { "Children": [{{children}}] } }""");
        }

        level.Build();

        // There are far fewer messages than groups.
        Assert.InRange(level.Log.Logs.Count(log => log.Message!.Contains("makes the level too large")), 1, 500);
        // The bystander comes after the huge group and still has to be built.
        Assert.Equal(new Vector3(1, 2, 3), level.Find(BystanderGuid).Transform.Position);
    }

    [Fact]
    public void Unreadable_values_are_kept_until_the_author_changes_them()
    {
        LoggedErrors.Expect("Failed to deserialize");
        // Two values that are no numbers, and a start that points to a block this level does not
        // have.
        using var level = new TestLevel().WithBlocks("""
            "Name": "Odd", "GUID": "0000000a", "ID": "Block",
            "Attributes": { "block_0_height": "tall", "block_0_slope": "steep", "move_0_start": "12345678#TriggerBlockFragment#OnEnter" }
            """);
        var root = level.Build(forEditor: true);
        var odd = level.Find("0000000a");
        // The test changes one of the two unreadable values and removes the fragment that owns the
        // third. The height stays untouched.
        odd.GetComponent<ProceduralBlock>()!.Slope = 0.5f;
        // Destroyed at once, because the level is serialized without a step in between.
        EngineObject.DestroyNow(odd.GetComponent<MoveFragment>());

        var attributes = new LevelSerializer().Serialize(root, ignoreRoot: true)!.Children[0].Item!.Attributes;

        // An untouched value keeps its stored text, a changed one is written from the property,
        // and the keys of a removed fragment go with it.
        Assert.Equal("tall", attributes["block_0_height"]);
        Assert.Equal("0.5", attributes["block_0_slope"]);
        Assert.DoesNotContain(attributes.Keys, key => key.StartsWith("move"));
    }

    [Fact]
    public void An_empty_level_is_one_object_without_an_item()
    {
        using var level = new TestLevel().With("block.json", "{}");
        var root = level.Build();

        Assert.Equal("NoItem", root.Name);
        // The file has no GUID for the root, so the build gave it one of eight characters.
        Assert.Equal(8, level.Guids.GetGuid(root)!.Length);
        // Neither the name "NoItem" nor the new GUID may get into the file, so an empty level
        // stays "{}".
        level.Resources.Write("block.json", new LevelSerializer().Serialize(root, ignoreRoot: true));
        Assert.Equal("{}", level.Read("block.json"));
    }

    [Fact]
    public void Inactive_blocks_are_not_saved_but_blocks_in_templates_are()
    {
        using var level = new TestLevel().With("block.json", """
            { "Children": [
                { "Item": { "Name": "Gate", "GUID": "0000000a", "ID": "Checkpoint" },
                  "Children": [ { "Item": { "Name": "Flag", "ID": "Block" } } ] },
                { "Item": { "Name": "Off", "GUID": "0000000b" }, "Children": [ { "Item": { "Name": "Hidden" } } ] } ] }
            """);
        var root = level.Build();
        // Only the outer block is switched off, yet its child Hidden has to be missing from the
        // save as well. Flag lies inside a block made from a template and has to be kept.
        level.Find("0000000b").Active = false;

        var saved = new LevelSerializer().Serialize(root, ignoreRoot: true)!;
        Assert.Equal(["Flag", "Gate"], saved.AllChildren.Select(node => node.Item!.Name)); // Inner blocks come first.
    }
}
