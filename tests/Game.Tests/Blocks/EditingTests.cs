/*
 * Checks that levels survive being opened, edited and saved, above all the values that groups
 * offer to their copies, references between blocks, and materials. A test writes the items as JSON
 * with WithBlocks and Define, builds the level for the editor, changes attributes, and then uses
 * Save to look at the stored text or Reopen to look at the rebuilt scene. An offer names
 * attributes inside a group, and the ConnectorFragment of each placed group shows it as an
 * attribute of its own. Reopening builds new objects, so blocks and attributes have to be looked
 * up again afterwards.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Rollendra.Game.Procedural;
using Rollendra.Game.Tests.Scripting;
using Xunit;

namespace Rollendra.Game.Tests.Blocks;

/// <summary>What a level holds after it was opened, changed and saved.</summary>
public sealed class EditingTests : IDisposable
{
    private const string PadGuid = "0000000a";
    private const string GateGuid = "0000000b";
    private const string Pad = $""" "Name": "Pad", "GUID": "{PadGuid}", "ID": "Trigger" """;

    /// <summary>
    /// The start input names a trigger as block GUID, component type and trigger name, separated by
    /// "#". Here that is the pad's OnEnter.
    /// </summary>
    private const string Gate = $$"""
        "Name": "Gate", "GUID": "{{GateGuid}}", "ID": "Block", "Attributes": { "move_0_start": "{{PadGuid}}#TriggerBlockFragment#OnEnter" }
        """;

    /// <summary>The GUID of <see cref="Placed"/> groups. GUIDs may be the same in different groups.</summary>
    private const string PlacedGuid = "0000000f";

    private readonly TestLevel level = new();

    public void Dispose() => level.Dispose();

    /// <summary>
    /// Leaves out the root's own item, so Children[0] is the first block of the level.
    /// </summary>
    private static TreeNode<SerializedBlock> Save(SceneObject root) => new LevelSerializer().Serialize(root, ignoreRoot: true)!;

    /// <summary>
    /// The level's file is overwritten, so each call goes on from the state that the one before has
    /// saved. Blocks of the old scene must not be used for later checks.
    /// </summary>
    private SceneObject Reopen(SceneObject root)
    {
        level.Resources.Write("block.json", Save(root));
        return level.Build(forEditor: true);
    }

    /// <summary>A value may survive the first saving, but get lost when the reopened level is saved.</summary>
    private SceneObject ReopenTwice(SceneObject root) => Reopen(Reopen(root));

    /// <param name="offers">What copies of the group can set: <see cref="Offer"/>s, separated by "|".</param>
    private void Define(string name, string offers, params string[] items) => level.With($"blocks/{name}/block.json", $$"""
        { "IsGroup": true, "Block": { "Children": [ {
            "Item": { "Name": "Parts", "Attributes": { "expose_0_bindings": "{{offers}}" } },
            "Children": [{{string.Join(", ", items.Select(item => $$"""{ "Item": { {{item}} } }"""))}}] } ] } }
        """);

    /// <param name="attributes">Each as "GUID:ATTRIBUTE".</param>
    private static string Offer(string name, string id, params string[] attributes) => $"{name}&{id}&{string.Join('%', attributes)}";

    /// <summary>
    /// The attributes are the values that this copy sets, while the group's definition stays
    /// unchanged. Pass another GUID if two copies stand side by side.
    /// </summary>
    private static string Placed(string group, string attributes = "", string guid = PlacedGuid) =>
        $$""" "Name": "Placed", "GUID": "{{guid}}", "ID": "{{group}}", "Group": true, "Attributes": { {{attributes}} } """;

    [Fact]
    public void A_group_can_offer_a_value_of_an_inner_group()
    {
        Define("Inner", Offer("Height", "000000c1", "0000000a:block_0_height"), """ "GUID": "0000000a", "ID": "Block" """);
        // The offer passes through two connectors: "Size" of the outer group sets "Height" of the
        // inner one, which sets the height of the block.
        Define("Outer", Offer("Size", "000000c2", PlacedGuid + ":connector_0_height"), Placed("Inner"));
        var root = level.WithBlocks(Placed("Outer")).Build(forEditor: true);
        // The group in the level and the one inside "Outer" have the same GUID. The level's search
        // has to return the outer one.
        var connector = level.Find(PlacedGuid).GetComponent<ConnectorFragment>()!;
        var size = connector.Attributes.Single();

        size.Value = connector.Load(size, "2.5", size.Value); // Reads the text as from a stored level.
        Assert.Equal("2.5", connector.Save(size));

        // The height reaches the innermost block only if both groups pass it on when the level is
        // built.
        Assert.Equal(2.5f, Reopen(root).GetComponentInChildren<ProceduralBlock>()!.Height);
        Assert.Empty(level.Messages);
    }

    [Fact]
    public void An_offered_list_can_mix_blocks_of_the_group_and_of_the_level()
    {
        // "Dark" has the same GUID as the level's pad.
        Define(
            "Floor", Offer("Tiles", "000000c1", "00000001:gridzone_0_pattern"),
            """ "GUID": "00000001", "ID": "Grid", "Attributes": { "gridzone_0_pattern": "0000000a|00000003" } """,
            """ "Name": "Dark", "GUID": "0000000a", "ID": "Block" """,
            """ "Name": "Light", "GUID": "00000003", "ID": "Block" """);
        var root = Reopen(level.WithBlocks(Placed("Floor"), Pad).Build(forEditor: true));
        var grid = root.GetComponentInChildren<GridZone>()!;
        // Inside the group, 0000000a means "Dark", although the level's pad has that GUID too.
        Assert.Equal(["Dark", "Light"], grid.Pattern.Select(tile => tile?.Name));

        // Mixes tiles of the group, an empty place and a block of the level. A stored GUID alone
        // could not tell the pad from "Dark", so the saved list has to record where each one
        // belongs.
        grid.Pattern = [grid.Pattern[1], null, level.Find(PadGuid), grid.Pattern[0]];

        grid = Reopen(root).GetComponentInChildren<GridZone>()!;
        Assert.Equal(["Light", null, "Pad", "Dark"], grid.Pattern.Select(tile => tile?.Name));
    }

    [Theory]
    [InlineData("Block", "move_0_start", PadGuid + "#TriggerBlockFragment#OnEnter")]
    [InlineData("Teleport", "teleport_0_destination", PadGuid)]
    public void An_offered_reference_to_a_block_of_the_group_can_be_cleared(string template, string key, string reference)
    {
        Define(
            "Door", Offer("Link", "000000c1", $"{GateGuid}:{key}"), Pad,
            $$""" "GUID": "{{GateGuid}}", "ID": "{{template}}", "Attributes": { "{{key}}": "{{reference}}" } """);
        // Looks the attribute up anew at each call, because reopening replaces the block.
        IBlockAttribute Link() => level.Find(PlacedGuid).GetComponent<ConnectorFragment>()!.Attributes.Single();
        var root = Reopen(level.WithBlocks(Placed("Door")).Build(forEditor: true));
        Assert.NotNull(Link().Value);

        Link().Value = null;
        ReopenTwice(root);

        // An empty value has to be stored as a choice of its own. If it were left out, the
        // reference in the group's definition would come back.
        Assert.Null(Link().Value);
        Assert.Empty(level.Messages);
    }

    [Fact]
    public void A_connection_to_one_of_two_movers_is_restored()
    {
        // Both movers are components of the same type on the same block, so the type name in a
        // reference isn't enough to tell them apart.
        var root = level
            .WithBlocks(""" "GUID": "0000000a", "ID": "Block", "Attributes": { "move_0_delay": "1", "move_1_delay": "2" } """, Gate)
            .Build(forEditor: true);
        for (var i = 0; i < 2; i++)
        {
            // Connects the gate to the first mover and then to the second, and reopens the level
            // each time.
            Start().Value = Movers()[i].Triggers.First();
            root = Reopen(root);
            // Movers() looks in the reopened scene, so this compares the trigger's component with
            // the new mover at the same index.
            Assert.Same(Movers()[i], ((ITrigger)Start().Value!).Component);
        }

        List<MoveFragment> Movers() => level.Find("0000000a").GetComponents<MoveFragment>();
        IBlockAttribute Start() => level.Find(GateGuid).GetComponent<MoveFragment>()!.Attributes.First();
    }

    [Fact]
    public void A_placed_group_gains_newly_offered_values_and_keeps_earlier_ones()
    {
        Define("Step", Offer("Height", "000000c1", "0000000a:block_0_height"), """ "GUID": "0000000a", "ID": "Block" """);
        // The stored value belongs to the id 000000c0, which the group doesn't offer, as if its
        // offers had changed since the level was saved.
        var root = level.WithBlocks(Placed("Step", """ "connector_0_connector": "000000c0:7" """)).Build(forEditor: true);

        // The values are stored as "ID:VALUE", separated by "|". The unknown 7 is kept, and the
        // new offer begins with the block's present height of 1.
        Assert.Equal("000000c0:7|000000c1:1", Save(root).Children[0].Item!.Attributes["connector_0_connector"]);
    }

    /// <summary>The group "Yard" contains a fence, and offers the height that the fence offers.</summary>
    [Theory]
    [InlineData("Fence")]
    [InlineData("Yard")]
    public void Blocks_keep_their_heights_until_the_offered_one_is_set(string placed)
    {
        // One offer sets two blocks whose heights differ, so there is no single value that
        // describes both.
        Define("Fence", Offer("Height", "0000000a", "a1b2c3d4:block_0_height", "a1b2c3d5:block_0_height"),
            """ "GUID": "a1b2c3d4", "ID": "Block", "Attributes": { "block_0_height": "2" } """,
            """ "GUID": "a1b2c3d5", "ID": "Block", "Attributes": { "block_0_height": "3" } """);
        Define("Yard", Offer("Height", "0000000b", PlacedGuid + ":connector_0_height"), Placed("Fence"));
        var root = ReopenTwice(level.WithBlocks(Placed(placed)).Build(forEditor: true));
        // Nothing was picked. If saving stored the height of one block as the offered value, both
        // would have it after reopening.
        Assert.Equal([2, 3], Heights(root));

        // From now on a value is set, so it replaces both the 2 and the 3. For "Yard" it goes
        // through the connector of the inner fence as well.
        root.GetComponentInChildren<ConnectorFragment>()!.Attributes.Single().Value = 4f;
        Assert.Equal([4, 4], Heights(Reopen(root)));

        static List<float> Heights(SceneObject root) => root.GetComponentsInChildren<ProceduralBlock>().ConvertAll(block => block.Height);
    }

    [Fact]
    public void Blocks_keep_their_materials_until_the_offered_one_is_picked()
    {
        foreach (var name in new[] { "Floor", "Moss", "Rust" }) level.With($"materials/{name}.json", $$"""{ "Name": "{{name}}" }""");
        // The third block has no matching material. It must neither prevent the others from being
        // painted nor cause trouble itself.
        string[] painted = ["a1b2c3d4:renderer_0_materials", "a1b2c3d5:renderer_0_materials", "a1b2c3d6:renderer_0_materials"];
        Define("Hut", Offer("Paint", "0000000a", painted),
            """ "GUID": "a1b2c3d4", "ID": "Block", "Attributes": { "renderer_0_materials": "Floor=Moss" } """,
            """ "GUID": "a1b2c3d5", "ID": "Block", "Attributes": { "renderer_0_materials": "Floor=Rust" } """,
            """ "GUID": "a1b2c3d6", "ID": "Fan" """); // Has no material called "Floor".
        var root = ReopenTwice(level.WithBlocks(Placed("Hut")).Build(forEditor: true));
        // Until a material is picked, each block shows the one from the group's definition.
        Assert.Equal(["Moss", "Rust"], Shown());

        // "Floor" is the special case: the material is replaced by the one of its own name. This
        // must still count as picked, or "Moss" and "Rust" from the definition would return.
        foreach (var name in new[] { "Moss", "Floor" })
        {
            root.GetComponentInChildren<ConnectorFragment>()!.Attributes.Single().Value =
                new[] { new MaterialMap("Floor", level.Resources.MaterialProvider.GetMaterial(name)!) };
            root = Reopen(root);
            Assert.Equal([name, name], Shown());
        }

        // Uses the variable root, so it sees the scene of the last reopening.
        IEnumerable<string> Shown() => root.GetComponentsInChildren<RendererFragment>().SelectMany(block => block.Materials.Value)
            .Where(map => map.Key == "Floor").Select(map => map.Material.Name);
    }

    /// <summary>The group offers the materials of both models, and the file of the second one. Signs have a material "Print".</summary>
    [Fact]
    public void A_model_whose_file_was_changed_keeps_the_material_picked_for_it()
    {
        Utils.CopyDirectory(Path.Combine(AppContext.BaseDirectory, "Levels/Showcase/Models"), level.Resources.Path);
        var paint = Offer("Paint", "0000000a", "a1b2c3d4:renderer_0_materials", "a1b2c3d5:renderer_0_materials");
        var file = Offer("File", "0000000b", "a1b2c3d5:model_0_path");
        Define("Hut", $"{paint}|{file}",
            """ "GUID": "a1b2c3d4", "ID": "Model", "Attributes": { "model_0_path": "sign.glb" } """,
            """ "GUID": "a1b2c3d5", "ID": "Model", "Attributes": { "model_0_path": "bridge.glb" } """);
        var root = level.WithBlocks(Placed("Hut")).Build(forEditor: true);
        var offered = root.GetComponentInChildren<ConnectorFragment>()!.Attributes.ToDictionary(attribute => attribute.Name);

        // The file comes first, because "Print" is a material of the sign and the second model is
        // still a bridge until then.
        offered["File"].Value = "sign.glb";
        offered["Paint"].Value = new[] { new MaterialMap("Print", level.Resources.MaterialProvider.GetMaterial("Light")!) };

        var models = Reopen(root).GetComponentsInChildren<RendererFragment>();
        // On opening, the second model begins as the bridge of the definition. The picked file has
        // to be loaded before the picked material can be applied to it.
        Assert.Equal(["Light", "Light"], models.Select(model => model.Materials.Value.Single().Name));
    }

    /// <summary>The model in "Hut" is a bridge, but the group "Yard" changes it to a sign for its own hut.</summary>
    [Fact]
    public void A_model_in_nested_groups_gets_its_materials_when_its_file_is_picked()
    {
        Utils.CopyDirectory(Path.Combine(AppContext.BaseDirectory, "Levels/Showcase/Models"), level.Resources.Path);
        Define("Hut", Offer("File", "000000c1", "0000000a:model_0_path"),
            """
            "GUID": "0000000a", "ID": "Model", "Attributes": { "model_0_path": "bridge.glb", "renderer_0_materials": "Wood=Light" }
            """);
        // Three files compete for the model: "Hut" says bridge, "Yard" says sign, and the copy in
        // the level can pick another.
        Define(
            "Yard", Offer("File", "000000c2", PlacedGuid + ":connector_0_file"),
            Placed("Hut", """ "connector_0_connector": "000000c1:sign.glb" """));
        var root = level.WithBlocks(Placed("Yard")).Build(forEditor: true);

        root.GetComponentInChildren<ConnectorFragment>()!.Attributes.Single().Value = "bridge.glb";
        // The scene isn't reopened here. The material stored for "Wood" has to be applied as soon
        // as the bridge is loaded again.
        Assert.Equal("Light", root.GetComponentInChildren<RendererFragment>()!.Materials.Value[0].Name);
    }

    [Fact]
    public void Saving_changes_neither_the_angles_nor_the_scene()
    {
        var root = level.WithBlocks([.. Enumerable.Repeat(""" "ID": "Block" """, 200)]).Build(forEditor: true);
        var blocks = root.GetComponentsInChildren<TransformFragment>().Select(block => block.Transform).ToArray();
        // A fixed seed makes a failure repeatable.
        var random = new SeededRandom(3);
        // The same rotation can be written as different sets of angles, and converting rounds
        // them. Many random ones make it likely that an unstable conversion is noticed.
        foreach (var block in blocks) block.EulerAngles = new Vector3(random.Range(0f, 360), random.Range(0f, 360), random.Range(0f, 360));
        var turns = Array.ConvertAll(blocks, block => block.LocalRotation);

        var first = Save(root);

        // Saving reads the angles but must not write them back, which could turn the blocks a
        // little each time.
        Assert.Equal(turns, blocks.Select(block => block.LocalRotation));
        Assert.Equal(first, Save(root));

        // Blocks in the editor keep the texts from which they were read. For playing, they don't, so the angles are converted anew.
        Reopen(root);
        Assert.Equal(first, Save(level.Build()));
    }

    [Theory, InlineData(true), InlineData(false)]
    public void An_input_whose_trigger_is_gone_is_saved_without_it(bool deletedNow)
    {
        // Covers a pad deleted in the editor and one that is already missing from the file.
        var root = level.WithBlocks(deletedNow ? [Gate, Pad] : [Gate]).Build(forEditor: true);
        EngineObject.DestroyNow(level.Find(PadGuid));

        // After reopening, the attribute is left out altogether, and the loss isn't reported as an
        // error.
        Assert.DoesNotContain("move_0_start", Save(Reopen(root)).Children[0].Item!.Attributes.Keys);
        Assert.Empty(level.Messages);
    }

    [Fact]
    public void A_lost_input_is_not_connected_to_a_later_block_with_its_GUID()
    {
        // The gate's input names a GUID that the pad gets only after loading.
        const string firstGuid = "0000000c";
        var root = level.WithBlocks(Gate, Pad.Replace(PadGuid, firstGuid)).Build(forEditor: true);
        var pad = level.Find(firstGuid);
        // The old GUID is given up first, so that the pad is known only by the one that the gate
        // names.
        level.Guids.Remove(pad);
        level.Guids.SetGuid(PadGuid, pad);

        // The reference was looked up while loading and found nothing. Saving its text again would
        // connect the gate to the pad at the next opening.
        Assert.Equal("", Save(root).Children[0].Item!.Attributes["move_0_start"]);
    }

    [Fact]
    public void An_input_stays_connected_to_a_block_that_cannot_be_built()
    {
        LoggedErrors.Expect("Prefab not found");
        var root = level.WithBlocks(Gate, Pad.Replace("Trigger", "Unknown")).Build(forEditor: true);

        // The block is still in the file, so the reference is kept, unlike one to a block that is
        // gone. It works again once the block can be built.
        Assert.Equal(PadGuid + "#TriggerBlockFragment#OnEnter", Save(root).Children[0].Item!.Attributes["move_0_start"]);
    }

    [Fact]
    public void A_material_that_the_level_lacks_is_ignored_and_kept()
    {
        var root = level.WithBlocks(""" "ID": "Block", "Attributes": { "renderer_0_materials": "Floor=Lava" } """).Build(forEditor: true);

        // The name is kept as it was written, so the material appears if the level gets it later.
        Assert.Equal("Floor=Lava", Save(Reopen(root)).Children[0].Item!.Attributes["renderer_0_materials"]);
        Assert.Empty(level.Messages);
    }

    /// <summary>Finishes used to store their light's material as "Glow", which still counts. The level has no material "Lava".</summary>
    [Theory, InlineData("", "Light Curtain"), InlineData("Glow=Moss", "Moss"), InlineData("Glow=Lava", "Light Curtain")]
    public void Only_a_stored_material_replaces_the_light_over_a_finish(string stored, string expectedMaterial)
    {
        level.With("materials/Glow.json", """{ "Name": "Glow" }""").With("materials/Moss.json", """{ "Name": "Moss" }""");
        Define("Goal", Offer("Paint", "0000000c", "0000000a:renderer_0_materials"), """ "GUID": "0000000a", "ID": "Finish" """);

        // Stored for a finish itself, for its whole group, and for a value that the group offers.
        var root = level.WithBlocks(
            $$""" "GUID": "0000000b", "ID": "Finish", "Attributes": { "renderer_0_materials": "{{stored}}" } """,
            Placed("Goal", $$""" "renderer_0_materials": "{{stored}}" """),
            Placed("Goal", $$""" "connector_0_connector": "0000000c:{{stored}}" """, guid: "0000000e")).Build(forEditor: true);

        // The first round checks the level as it was written, the second one as it was saved.
        for (var opened = 0; opened < 2; opened++, root = Reopen(root))
        {
            var lights = root.GetComponentsInChildren<MeshRenderer>().Where(part => part.Name == "Light");
            // There are three finishes, one for each way of storing the material, and each has one
            // part called "Light".
            Assert.Equal(Enumerable.Repeat(expectedMaterial, 3), lights.Select(light => light.SharedMaterial!.Name));
        }
    }

    [Fact]
    public void Replacing_a_groups_Glow_material_keeps_the_light_of_its_finish()
    {
        level.With("materials/Glow.json", """{ "Name": "Glow" }""").With("materials/Moss.json", """{ "Name": "Moss" }""");
        // "Glow" is shown by the block in the group, but it is also the old name for the light of
        // a finish. Only the block may follow the change.
        Define("Goal", "", """ "ID": "Finish" """, """ "ID": "Block", "Attributes": { "renderer_0_materials": "Floor=Glow" } """);
        var root = level.WithBlocks(Placed("Goal")).Build(forEditor: true);
        // On a whole group, a material is replaced by its name wherever the group's blocks show
        // it.
        root.GetComponentInChildren<CompositeRenderFragment>()!.Materials.Value =
            [new MaterialMap("Glow", level.Resources.MaterialProvider.GetMaterial("Moss")!)];

        var renderers = Reopen(root).GetComponentsInChildren<MeshRenderer>();
        var materials = renderers.SelectMany(renderer => renderer.SharedMaterials).Select(material => material?.Name);
        Assert.Contains("Moss", materials);
        Assert.Contains("Light Curtain", materials); // The light's own material.
    }

    /// <summary>The level lacks the material "Lava" of the block in the group, and the placed group replaces it by "Moss".</summary>
    [Fact]
    public void A_group_keeps_the_replacement_for_a_missing_material()
    {
        // "Lava" can't be found, so the block shows its own "Floor". That is the name under which
        // the placed group replaces it.
        const string content = """ { "Item": { "ID": "Block", "Attributes": { "renderer_0_materials": "Floor=Lava" } } } """;
        level.With("blocks/Hut/block.json", $$"""{ "IsGroup": true, "Block": { "Children": [{{content}}] } }""")
            .WithBlocks(""" "ID": "Hut", "Group": true, "Attributes": { "renderer_0_materials": "Floor=Moss" } """);
        level.With("materials/Moss.json", """{ "Name": "Moss" }""");

        var root = Reopen(level.Build(forEditor: true));

        Assert.Equal("Moss", root.GetComponentInChildren<RendererFragment>()!.Materials.Value[0].Material.Name);
    }

    /// <summary>The block's values were set when the script still had "Speed" and "Size".</summary>
    /// <param name="script">Its present attributes, as "NAME:@TYPE=DEFAULT".</param>
    [Theory]
    [InlineData("Speed:@float=1 Size:@float=1", "graph=Spin size=2 speed=90")]
    [InlineData("Pace:@float=1 Size:@float=1", "graph=Spin pace=1 size=2")]
    [InlineData("Speed:@vector3= Size:@float=1", "graph=Spin size=2 speed=0,0,0")]
    [InlineData(null, "graph=Spin size=2 speed=90")]
    public void Values_of_removed_script_attributes_are_dropped_unless_the_script_is_missing(string? script, string kept)
    {
        LoggedErrors.Allow("scriptgraph_0_speed");
        // The script has to be loaded before the level is built, because its attributes decide
        // which stored values are still valid.
        if (script != null) level.With("scripts/Spin.json", ScriptNotation.ToFileContent(script)).Resources.ScriptProvider.Load();
        else LoggedErrors.Expect("Spin");
        const string prefix = "scriptgraph_0_";
        const string attributes = $""" "{prefix}graph": "Spin", "{prefix}speed": "90", "{prefix}size": "2" """;

        var root = Reopen(level.WithBlocks($$""" "ID": "Block", "Attributes": { {{attributes}} } """).Build(forEditor: true));
        // Counted after the first reopening, so the next one shows whether anything is reported
        // again.
        var messagesBefore = level.Messages.Count();
        var values = Save(Reopen(root)).Children[0].Item!.Attributes.Where(value => value.Key.StartsWith(prefix));

        // With "Pace" instead of "Speed", the stored 90 is dropped and "Pace" has its default of
        // 1. As a vector, "Speed" can't take 90 and becomes 0,0,0. Without the script nothing can
        // be checked, so the values stay as they are.
        Assert.Equal(kept, string.Join(' ', values.Select(value => $"{value.Key[prefix.Length..]}={value.Value}").Order()));

        // Dropped values are reported only the first time that the level opens, but a missing script each time.
        Assert.Equal(script != null, level.Messages.Count() == messagesBefore);
    }

    [Fact]
    public void References_use_the_GUIDs_of_the_manager_that_blocks_moved_to()
    {
        var root = level.WithBlocks(Gate, Pad).Build(forEditor: true);
        var other = new BlockGuidManager();
        foreach (var block in level.Guids.GameObjects)
        {
            // Each block is registered and then told of its new manager, which it uses from then
            // on. The old manager still knows the blocks, so level.Find works below.
            other.Register(block);
            block.GetComponent<BlockContext>()!.BlockGuidManager = other;
        }

        // The reference is written with the GUID that the pad has in the new manager now, and not
        // copied from the text that was loaded.
        Assert.StartsWith(other.GetGuid(level.Find(PadGuid)), Save(root).Children[0].Item!.Attributes["move_0_start"]);
    }
}
