using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Editor;
using Rollendra.Game.Inspector;
using Rollendra.Game.Objects;
using Rollendra.Game.Procedural;
using Rollendra.Game.Scripting;
using Xunit;
using ITrigger = Rollendra.Game.Blocks.ITrigger;

namespace Rollendra.Game.Tests.Editor;

/// <summary>
/// What an author has put into a group or card is still there in other levels, and after the group was edited, reopened or unpacked. A
/// group can expose attributes of its blocks: each placed copy then has values of its own for them.
/// </summary>
public sealed class GroupTests : IDisposable
{
    private const string Destination = "teleport_0_destination";
    private const string StartTrigger = "move_0_start";
    private const string Materials = "renderer_0_materials";
    private const string Height = "block_0_height";

    /// <summary>In a level's file, this comes before the values that a placed group has for its exposed attributes.</summary>
    private const string StoredValues = "\"connector_0_connector\": \"";

    private static readonly string models = Path.Combine(AppContext.BaseDirectory, "Levels", "Showcase", "Models");
    private static readonly Color red = Color.Rgb(0xFF0000);
    private static readonly Color green = Color.Rgb(0x00FF00);
    private static readonly Color blue = Color.Rgb(0x0000FF);

    private readonly EditorRun editor = new();

    private BuilderManager Builder => editor.Builder;

    private MaterialProvider MaterialProvider => Builder.ResourceManager.MaterialProvider;

    public void Dispose()
    {
        var errors = Builder.Logger.Logs.Select(log => log.Message).ToList();
        editor.Dispose();
        Assert.Empty(errors);
    }

    /// <summary>Creates and selects a container with these blocks, at the top level of the open section.</summary>
    private SceneObject PlaceContainer(string name, params string[] blocks)
    {
        Builder.SelectedPrefab.Value = null;
        Builder.CreateContainer();
        editor.Selected!.Name = name;
        foreach (var block in blocks)
        {
            editor.Select(name);
            editor.Place("Block", block);
        }

        return editor.Select(name);
    }

    private void PlaceIn(string container, string id, string? name = null)
    {
        editor.Select(container);
        editor.Place(id, name);
    }

    /// <summary>Makes a group of a container, which is placed first if its blocks are given.</summary>
    private void MakeGroup(string name, params string[] blocks)
    {
        if (blocks.Length > 0) PlaceContainer(name, blocks);
        editor.Select(name);
        Builder.CreateBlock();
        ReturnToLevel();
        editor.Select(name);
    }

    private void SaveAndReturn()
    {
        Builder.SaveCurrentSection();
        ReturnToLevel();
    }

    private void ReturnToLevel()
    {
        while (!Builder.IsRoot) Builder.LoadPrevious();
    }

    private void OpenNewLevel()
    {
        Builder.SaveCurrentSection();
        Builder.Load(Context.Instance.LevelManager.CreateLevel(Context.Instance.LevelManager.MiscCampaign).Level, LevelBlockSource.RootId);
    }

    /// <summary>Gives a group its own copies of the level's materials and files.</summary>
    private void GiveOwnFiles(string group) => editor.Choose(group, "Create Custom Resource");

    /// <summary>Makes a group available to all levels. Its id then begins with "user_".</summary>
    private void Share(string group) => editor.Choose(group, "Create Global Block");

    /// <summary>"Village" holds "Post" and the group "Hut", which is called "Shed" there.</summary>
    private void BuildVillageWithAShed()
    {
        MakeGroup("Hut", "Wall");
        PlaceContainer("Village", "Post");
        PlaceIn("Village", "Hut", "Shed");
        MakeGroup("Village");
    }

    /// <summary>"Town" holds two copies of the group "Hut".</summary>
    private void BuildTownOfTwoHuts()
    {
        MakeGroup("Hut", "Wall");
        PlaceContainer("Town");
        editor.Place("Hut", "First");
        PlaceIn("Town", "Hut", "Second");
    }

    /// <summary>The red "Rose" and the green "Leaf" are exposed as one value.</summary>
    private void MakeHutWithRoseWallAndLeafDoor()
    {
        PlaceContainer("Hut", "Wall", "Door");
        Paint("Wall", "Rose", red);
        Paint("Door", "Leaf", green);
        Expose("Hut", Materials, "Wall", "Door");
        MakeGroup("Hut");
    }

    private void AddFragment(string block, Func<SceneObject, Component> add) =>
        Builder.PrefabProvider.AddFragment(editor.Find(block), add);

    private void Unpack(string name) => Builder.DeconstructSection(editor.Select(name).GetComponent<Block>()!);

    /// <summary>Adds a material to the open section and gives it to a block.</summary>
    private void Paint(string block, string material, Color color)
    {
        var record = LevelMaterial.CreateStandard();
        record.Name = material;
        record.GetProperty("_Color")!.Value = color;
        MaterialProvider.Add(record);
        var maps = editor.Find(block).GetComponent<RendererBase>()!.Materials;
        maps.Value = Array.ConvertAll(maps.Value, map => new MaterialMap(map.Key, MaterialProvider.GetMaterial(material)!));
    }

    /// <summary>Changes the material "Floor", which all new blocks have.</summary>
    private void RecolorFloor(Color color)
    {
        var floor = MaterialProvider.LevelMaterials.Single(record => record.Name == "Floor");
        floor.GetProperty("_Color")!.Value = color;
        MaterialProvider.Apply(floor);
    }

    /// <summary>Chooses a material for all blocks whose materials the group exposes.</summary>
    private void PaintExposed(string group, string name)
    {
        var material = MaterialProvider.GetMaterial(name)!;
        var exposed = ExposedValue(group);
        exposed.Value = Array.ConvertAll((MaterialMap[])exposed.Value!, map => new MaterialMap(map.Key, material));
    }

    /// <summary>Replaces a material in the group's own list, which contains those of all its blocks.</summary>
    /// <param name="original">The name of the material in the group's definition.</param>
    private void ReplaceMaterial(string group, string original, string replacement) =>
        editor.Find(group).GetComponent<RendererBase>()!.Materials.Value =
            [new MaterialMap(original, MaterialProvider.GetMaterial(replacement)!)];

    private void DeleteMaterial(string name) =>
        MaterialProvider.Delete(MaterialProvider.LevelMaterials.Single(record => record.Name == name));

    /// <summary>The first material of each block.</summary>
    private IEnumerable<string> MaterialsIn(string group) =>
        editor.Find(group).GetComponentsInChildren<RendererFragment>().Select(block => block.Materials.Value[0].Name);

    private List<Color> ColorsIn(string group) =>
        editor.Find(group).GetComponentsInChildren<RendererFragment>().ConvertAll(block => block.Materials.Value[0].Material.Color);

    private IEnumerable<Color> ColorsOf(params string[] blocks) => blocks.Select(block => ColorsIn(block)[0]);

    private List<string> ShownMaterials() =>
    [
        .. Builder.GetComponentsInChildren<Renderer>().SelectMany(
            renderer => renderer.SharedMaterials, (renderer, material) => $"{renderer.Name}: {material?.Name} {material?.Color}"),
    ];

    private string GuidOf(string block) => Builder.PrefabProvider.GuidManager.GetGuid(editor.Find(block))!;

    /// <summary>Lets a container expose an attribute of several blocks as one value.</summary>
    private void Expose(string container, string key, params string[] blocks)
    {
        AddFragment(container, ExposeFragment.Add);
        BindExposed(container, key, Array.ConvertAll(blocks, GuidOf));
    }

    private void BindExposed(string container, string key, params string[] guids)
    {
        List<AdapterBindings.Binding> bindings = [.. guids.Select(guid => new AdapterBindings.Binding { Guid = guid, AttributeId = key })];
        editor.Find(container).GetComponent<ExposeFragment>()!.BindingAttribute.Value =
            new() { CompositeBindings = [new() { Name = "Offer", Id = "000000c1", Bindings = bindings }] };
    }

    private IBlockAttribute ExposedValue(string group) => editor.Find(group).GetComponent<ConnectorFragment>()!.Attributes.Single();

    /// <summary>Reopens the level with other exposed values of the last group in its file, and returns the new text.</summary>
    private string ReopenWithExposedValue(string value)
    {
        Builder.SaveLevel();
        var oldText = File.ReadAllText(editor.BlockFile);
        var start = oldText.LastIndexOf(StoredValues, StringComparison.Ordinal) + StoredValues.Length;
        var nextLine = oldText.IndexOf('\n', start);
        var level = oldText[..start] + value + "\"" + oldText[nextLine..];
        File.WriteAllText(editor.BlockFile, level);
        Context.Instance.LevelManager.Reload();
        Builder.Reload();
        return level;
    }

    private IEnumerable<float> HeightsIn(string group) =>
        editor.Find(group).GetComponentsInChildren<ProceduralBlock>().Select(block => block.Height).Order();

    /// <summary>Lets a block move when a ball enters the pad.</summary>
    private void MoveOnEnter(string mover, string pad)
    {
        AddFragment(mover, MoveFragment.Add);
        EditorRun.Attribute(editor.Find(mover), StartTrigger).Value =
            editor.Find(pad).GetComponent<TriggerBlockFragment>()!.Triggers.First(trigger => trigger.Name == "OnEnter");
    }

    private static SceneObject? StarterOf(SceneObject mover) =>
        ((ITrigger?)EditorRun.Attribute(mover, StartTrigger).Value)?.Component?.SceneObject;

    /// <summary>Returns the path of a new, empty script "door".</summary>
    private string AddDoorScript()
    {
        var folder = Directory.CreateDirectory(Path.Combine(Builder.Level!.Path!, "scripts")).FullName;
        var file = Path.Combine(folder, "door.json");
        File.WriteAllText(file, """{ "Nodes": [] }""");
        return file;
    }

    [Theory]
    [InlineData("Floor")]
    [InlineData("Oak")] // of a block in a group
    [InlineData("Elm")] // of a whole group
    [InlineData("Fir")] // of a fan, which colours some parts itself
    [InlineData("Ash")] // of a finish, which does that too
    public void Deleting_a_material_looks_like_reopening_the_level_without_it(string name)
    {
        PlaceContainer("Shed", "Wall");
        Paint("Wall", "Oak", red);
        MakeGroup("Shed");
        PlaceContainer("Hut", "Wall");
        Paint("Wall", "Oak 2", red);
        MakeGroup("Hut");
        Paint("Hut", "Elm", green); // covers "Oak 2"
        foreach (var id in LevelDeserializer.Prefabs.Keys) editor.Place(id);
        Builder.SaveCurrentSection();
        Builder.Reload();
        Paint("Fan", "Fir", green);
        Paint("Finish", "Ash", green);
        var before = ShownMaterials();

        // Reopening alone changes no material.
        Builder.SaveCurrentSection();
        Builder.Reload();
        Assert.Equal(ShownMaterials(), before);

        var deleted = MaterialProvider.LevelMaterials.First(record => record.Name == name);
        MaterialProvider.Delete(deleted);
        var afterDeletion = ShownMaterials();
        Assert.False(Builder.isUnsaveChanged());
        Builder.Reload();
        Assert.Equal(ShownMaterials(), afterDeletion);

        // If the author adds the material again, the blocks have it back at once.
        MaterialProvider.Add(deleted);
        Assert.Equal(before, ShownMaterials());
        Assert.False(Builder.isUnsaveChanged());
    }

    [Fact]
    public void Saving_a_shared_group_in_another_level_keeps_its_materials()
    {
        PlaceContainer("Hut", "Wall");
        Paint("Wall", "Lava", red);
        MakeGroup("Hut");
        PlaceContainer("Village");
        editor.Place("Hut");
        MakeGroup("Village");

        // The author accepts that other levels have no "Lava".
        Share("Village");
        var user = new User(editor.Host);
        Assert.Contains(user.Texts, text => text.Contains("HAS: LAVA.", StringComparison.OrdinalIgnoreCase));
        user.Click(GoogleIcons.check);

        var home = Builder.Level!;
        OpenNewLevel();
        editor.Choose("user_Village", "Edit");
        Assert.NotEqual(red, ColorsIn("Hut")[0]);
        Unpack("Hut");
        editor.Select("Wall");
        Builder.DuplicatePrefab();
        Builder.SaveCurrentSection();

        Builder.Load(home, LevelBlockSource.RootId);
        Assert.All(ColorsIn("Village"), color => Assert.Equal(red, color));
    }

    [Fact]
    public void A_group_with_its_own_materials_keeps_them_and_is_shared_without_a_warning()
    {
        MakeGroup("Hut", "Wall");
        GiveOwnFiles("Hut");
        editor.Choose("Hut", "Edit");
        Paint("Wall", "Oak", red);
        Expose("Wall", Materials, "Wall"); // Levels can now replace the wall's materials. This one doesn't.
        SaveAndReturn();
        editor.Place("Block", "Post");
        Paint("Post", "Oak", green);
        editor.SaveAndReopen();
        Assert.Equal([red, green], ColorsOf("Hut", "Post"));

        PlaceContainer("Village");
        editor.Place("Hut");
        MakeGroup("Village");
        foreach (var group in new[] { "Hut", "Village" })
        {
            Share(group);
            Assert.Contains("user_" + group, Builder.PrefabProvider.AllPrefabIds);
        }
    }

    [Fact]
    public void Blocks_that_leave_a_group_with_its_own_materials_keep_their_colors()
    {
        MakeGroup("Hut", "Wall", "Door", "Post");
        GiveOwnFiles("Hut");
        Paint("Block", "Lava", green);

        // The group's own "Lava" is red. Without "Rust", the door shows the group's "Floor", which becomes blue.
        editor.Choose("Hut", "Edit");
        Paint("Wall", "Lava", red);
        Paint("Post", "Moss", green);
        Paint("Door", "Rust", red);
        DeleteMaterial("Rust");
        RecolorFloor(blue);

        // A block and a container of the group become cards.
        editor.Select("Post");
        Builder.CreateBlock();
        PlaceContainer("Corner", "Stone");
        Paint("Stone", "Moss Too", green);
        editor.Select("Corner");
        Builder.CreateBlock();
        Assert.Equal([green], ColorsOf("Stone"));

        ReturnToLevel();
        Unpack("Hut");
        Builder.SelectedPrefab.Value = null;
        editor.Place(Builder.PrefabProvider.AllPrefabIds.Single(id => id.StartsWith("Post")), "Card");
        editor.SaveAndReopen();
        Assert.Equal([red, blue], ColorsOf("Wall", "Door")); // "Lava" and "Floor"
        Assert.Equal([green, green, green], ColorsOf("Post", "Corner", "Card")); // "Moss" and "Moss Too"
    }

    [Fact]
    public void A_group_whose_files_are_damaged_can_still_be_unpacked()
    {
        LoggedErrors.Expect("Cannot load model [new (1).glb]");
        LoggedErrors.Expect("Cannot load script [door (1)]");
        LoggedErrors.Expect("Script [door (1)] does not exist.");
        var level = Builder.Level!.Path!;
        File.Copy(Path.Combine(models, "sign.glb"), Path.Combine(level, "new.glb"));
        AddDoorScript();
        PlaceContainer("Hut", "Wall");
        AddFragment("Wall", ScriptGraphFragment.FromGraph("door"));
        editor.Place("Model", "Sign");
        EditorRun.Attribute(editor.Selected!, "model_0_path").Value = "new.glb";
        MakeGroup("Hut");
        GiveOwnFiles("Hut");
        editor.SaveAndReopen();
        foreach (var file in new[] { "new.glb", "scripts/door.json" }) File.WriteAllText(Path.Combine(level, "blocks", "Hut", file), "");

        Unpack("Hut");
        Assert.Contains(Builder.AllPrefabs, block => block.Name == "Sign");
    }

    [Fact]
    public void Unpacked_groups_bring_their_files_once_and_keep_their_look()
    {
        var modelInLevel = Path.Combine(Builder.Level!.Path!, "new.glb");
        File.Copy(Path.Combine(models, "bridge.glb"), modelInLevel);
        PlaceContainer("Hut", "Wall", "Post");
        editor.Place("Model", "Bridge");
        EditorRun.Attribute(editor.Selected!, "model_0_path").Value = "new.glb";
        MakeGroup("Hut");
        GiveOwnFiles("Hut");

        // The group's "Rose" is red, and that of the level green. Only the level has a "Medium".
        editor.Choose("Hut", "Edit");
        DeleteMaterial("Medium");
        Paint("Post", "Rose", red);
        editor.Place("Block", "Door");
        ReplaceMaterial("Door", "Floor", "Rose");
        SaveAndReturn();
        Paint("Block", "Rose", green);
        Builder.SelectedPrefab.Value = null;
        editor.Place("Hut", "Copy");

        // In the level, "new.glb" is now a sign. In the group, it's still the wooden bridge.
        File.Copy(Path.Combine(models, "sign.glb"), modelInLevel, overwrite: true);
        Unpack("Hut");
        var files = LevelFiles();
        Unpack("Copy");
        Assert.Equal(files, LevelFiles());

        var shown = ShownMaterials();
        Assert.Equal(2, shown.Count(material => material.Contains("Wood"))); // both bridges
        Assert.Equal([red, red], ColorsOf("Post", "Door"));
        editor.SaveAndReopen();
        Assert.Equal(ShownMaterials(), shown);

        string[] LevelFiles() => Directory.GetFiles(Builder.Level!.Path!, "*", SearchOption.AllDirectories);
    }

    [Fact]
    public void Unpacked_blocks_keep_the_floor_materials_of_their_groups()
    {
        MakeGroup("Hut", "Wall");
        GiveOwnFiles("Hut");
        PlaceContainer("Village");
        editor.Place("Hut");
        PlaceIn("Village", "Block", "Post");
        MakeGroup("Village");
        PlaceContainer("Town");
        editor.Place("Village");
        MakeGroup("Town");
        GiveOwnFiles("Town");
        editor.SaveAndReopen();

        // The "Floor" of the hut and that of the town stay white.
        RecolorFloor(blue);
        Unpack("Town");
        editor.SaveAndReopen();
        Assert.All(ColorsIn("Town"), color => Assert.Equal(Color.White, color));
    }

    [Fact]
    public void Unpacking_a_group_keeps_its_material_on_its_inner_group()
    {
        BuildVillageWithAShed();

        Paint("Village", "Moss", green);
        Unpack("Village");
        editor.SaveAndReopen();
        Assert.Equal([green, green], ColorsOf("Post", "Shed"));
    }

    [Fact]
    public void Unpacking_a_group_keeps_the_exposed_materials_of_its_inner_groups()
    {
        MakeHutWithRoseWallAndLeafDoor();
        PlaceContainer("Yard");
        editor.Place("Hut", "Old");
        PlaceIn("Yard", "Hut", "New");
        PaintExposed("New", "Light");
        MakeGroup("Yard");
        GiveOwnFiles("Yard");
        ReplaceMaterial("Yard", "Rose", "Medium");
        editor.SaveAndReopen();

        Unpack("Yard");
        editor.SaveAndReopen();
        Assert.Equal(["Medium", "Leaf", "Light", "Light"], MaterialsIn("Yard")); // wall and door of each hut
    }

    [Fact]
    public void Unpacking_a_group_keeps_materials_that_its_inner_group_does_not_expose()
    {
        PlaceContainer("Hut", "Wall", "Door");
        Expose("Hut", Materials, "Wall");
        MakeGroup("Hut");
        PlaceContainer("Yard");
        editor.Place("Hut", "Shed");
        PaintExposed("Shed", "Light");
        MakeGroup("Yard");
        ReplaceMaterial("Yard", "Floor", "Medium"); // on the door, since the wall is "Light"

        Unpack("Yard");
        editor.SaveAndReopen();
        Assert.Equal(["Light", "Medium"], MaterialsIn("Yard"));
    }

    [Fact]
    public void Unpacking_a_group_keeps_what_it_shows_instead_of_a_deleted_material()
    {
        MakeHutWithRoseWallAndLeafDoor();
        PlaceContainer("Yard");
        editor.Place("Hut", "Shed");
        Expose("Yard", "connector_0_offer", "Shed"); // what the shed itself exposes
        MakeGroup("Yard");
        ReplaceMaterial("Yard", "Rose", "Medium");
        ReplaceMaterial("Yard", "Leaf", "Medium");

        // "Light" covers "Medium" until it's deleted.
        PaintExposed("Yard", "Light");
        DeleteMaterial("Light");

        Unpack("Yard");
        editor.SaveAndReopen();
        Assert.Equal(["Medium", "Medium"], MaterialsIn("Yard"));
    }

    [Fact]
    public void Unpacking_a_group_keeps_the_exposed_sounds_of_its_inner_groups()
    {
        const string path = "soundclip_0_path";
        PlaceContainer("Hut", "Wall", "Door");
        foreach (var block in new[] { "Wall", "Door" })
        {
            AddFragment(block, BlockFragment.DynamicComopnents["soundclip"]);
            EditorRun.Attribute(editor.Find(block), path).Value = block + ".ogg";
        }

        Expose("Hut", path, "Wall", "Door");
        MakeGroup("Hut");
        PlaceContainer("Yard");
        editor.Place("Hut");
        PlaceIn("Yard", "Hut", "New");
        ExposedValue("New").Value = "Bell.ogg";
        MakeGroup("Yard");

        // The group's file will be copied beside the level's, under another name.
        var bell = Path.Combine(Builder.Level!.Path!, "Bell.ogg");
        File.WriteAllText(bell, "the group's");
        GiveOwnFiles("Yard");
        File.WriteAllText(bell, "the level's");
        editor.SaveAndReopen();

        Unpack("Yard");
        editor.SaveAndReopen();
        Assert.Equal(["Wall.ogg", "Door.ogg", "Bell (1).ogg", "Bell (1).ogg"],
            editor.Find("Yard").GetComponentsInChildren<SoundClip>().Select(clip => clip.Path));
    }

    [Theory]
    [InlineData(false, "door (1)")] // The yard's script is copied into the level under a free name.
    [InlineData(true, "door")] // The hut keeps using its own.
    public void Unpacking_a_group_keeps_the_exposed_script_of_its_inner_group(bool hutHasOwnFiles, string expectedScript)
    {
        var script = AddDoorScript();
        PlaceContainer("Hut", "Wall");
        AddFragment("Wall", ScriptGraphFragment.FromGraph("door"));
        Expose("Hut", "scriptgraph_0_graph", "Wall");
        MakeGroup("Hut");
        PlaceContainer("Yard");
        editor.Place("Hut", "Shed");
        MakeGroup("Yard");
        if (hutHasOwnFiles) GiveOwnFiles("Hut");
        GiveOwnFiles("Yard");
        editor.SaveAndReopen();
        File.WriteAllText(script, "{}"); // The level's script now differs.

        Unpack("Yard");
        editor.SaveAndReopen();
        Assert.Equal(["door", expectedScript], new[] { "Hut", "Shed" }.Select(group => ((Script)ExposedValue(group).Value!).Name));
    }

    [Fact]
    public void A_group_with_its_own_floor_shows_the_levels_floor_only_if_that_is_chosen()
    {
        const int shed = 1;
        BuildVillageWithAShed();
        GiveOwnFiles("Hut");
        editor.SaveAndReopen();

        // The shed keeps the hut's white "Floor", whatever else changes.
        RecolorFloor(red);
        Assert.Equal(Color.White, ColorsIn("Village")[shed]);
        ReplaceMaterial("Village", "Medium", "Light");
        editor.SaveAndReopen();
        Assert.Equal(Color.White, ColorsIn("Village")[shed]);

        // Another shader for the level's materials doesn't matter either.
        foreach (var record in MaterialProvider.LevelMaterials)
        {
            record.Shader = Material.Unlit;
            MaterialProvider.Apply(record);
        }

        Assert.Equal(Color.White, ColorsIn("Village")[shed]);

        // The author chooses the level's "Floor" for the whole village, in place of the "Floor" of each group.
        ReplaceMaterial("Village", original: "Floor", replacement: "Floor");
        editor.SaveAndReopen();
        Assert.All(ColorsIn("Village"), color => Assert.Equal(red, color));

        // Of two other huts, the one that became the group stays white, and "New" gets it too.
        Unpack("Village");
        Builder.SelectedPrefab.Value = null;
        editor.Place("Hut", "New");
        ReplaceMaterial("New", "Floor", "Floor");
        editor.SaveAndReopen();
        Assert.Equal([red, red, Color.White, red], ColorsOf("Post", "Shed", "Hut", "New"));
    }

    [Fact]
    public void A_shared_group_is_complete_in_every_level()
    {
        MakeGroup("Inner", "Post");
        PlaceContainer("Outer", "Wall");
        editor.Place("Inner");
        MakeGroup("Outer");
        Share("Outer");
        Assert.False(Builder.isUnsaveChanged());
        MakeGroup("Local", "Stone");

        // The shared group accepts a new group that is created inside it, but refuses one that only this level has.
        editor.Choose("user_Outer", "Edit");
        PlaceContainer("New", "Tile");
        Builder.CreateBlock();
        Builder.LoadPrevious();
        Assert.Contains("Create Global Block", Assert.Throws<InvalidOperationException>(() => editor.Place("Local")).Message);

        OpenNewLevel();
        var blocks = editor.Place("user_Outer").GetComponentsInChildren<ProceduralBlock>();
        Assert.Equal(["Wall", "Post", "Tile"], blocks.Select(block => block.Name));
    }

    [Fact]
    public void A_group_keeps_a_connection_that_its_container_exposed()
    {
        editor.Place("Trigger", "Pad");
        PlaceContainer("Gate", "Bar");
        MoveOnEnter("Bar", "Pad");
        Expose("Gate", StartTrigger, "Bar");
        MakeGroup("Gate");

        editor.SaveAndReopen();
        var pad = editor.Find("Pad");
        var bar = editor.Find("Gate").GetComponentInChildren<MoveFragment>()!.SceneObject;
        Assert.Same(pad, ((ITrigger)ExposedValue("Gate").Value!).Component!.SceneObject);
        Assert.Same(pad, StarterOf(bar));
    }

    [Fact]
    public void Every_copy_exposes_its_own_blocks()
    {
        // In the end, three containers expose their post: a duplicate, and two unpacked groups.
        PlaceContainer("Parts", "Post");
        Expose("Parts", Height, "Post");
        Builder.DuplicatePrefab();
        MakeGroup("Parts");
        editor.Place("Parts", "Second");
        ExposedValue("Second").Value = 5f;
        Unpack("Second");
        Unpack("Parts");
        editor.SaveAndReopen();

        var exposing = Builder.GetComponentsInChildren<ExposeFragment>();
        Assert.Equal([1, 1, 5], exposing.Select(expose => PostIn(expose).Height).Order());
        Assert.Equal(3, exposing.Count);
        Assert.All(exposing, expose =>
        {
            expose.GenerateAttributes().Single().Attribute.Value = 7f;
            Assert.Equal(7, PostIn(expose).Height);
            PostIn(expose).Height = 1;
        });

        static ProceduralBlock PostIn(ExposeFragment container) => container.GetComponentInChildren<ProceduralBlock>()!;
    }

    /// <summary>The walls of the unpacked hut and of the other hut have the same GUID.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void An_exposed_value_does_not_change_another_block_with_the_same_guid(bool isFirstUnpacked)
    {
        BuildTownOfTwoHuts();
        Unpack(isFirstUnpacked ? "First" : "Second");
        Expose("Town", Height, "Wall");
        MakeGroup("Town");
        editor.SaveAndReopen();

        editor.Place("Town", "Other");
        ExposedValue("Other").Value = 5f;
        editor.SaveAndReopen();
        Assert.Equal([1, 1], HeightsIn("Town"));
        Assert.Equal([1, 5], HeightsIn("Other"));

        // Even when the exposed wall is deleted, the other one doesn't get its value.
        editor.Choose("Town", "Edit");
        editor.Select("Wall");
        Builder.DeletePrefab();
        SaveAndReturn();
        Assert.Equal([1], HeightsIn("Other"));
    }

    [Fact]
    public void Deleting_an_exposed_material_brings_back_that_of_the_group()
    {
        MakeHutWithRoseWallAndLeafDoor();
        PaintExposed("Hut", "Light");
        DeleteMaterial("Rose");
        Assert.Equal(["Light", "Light"], MaterialsIn("Hut"));

        // Without "Light", the door is of the green "Leaf" again.
        DeleteMaterial("Light");
        AssertDoorIsGreen();
        editor.SaveAndReopen();
        AssertDoorIsGreen();
        Unpack("Hut");
        editor.SaveAndReopen();
        AssertDoorIsGreen();

        void AssertDoorIsGreen() => Assert.All(
            editor.Find("Hut").GetComponentsInChildren<RendererFragment>()[1].GetComponentsInChildren<Renderer>(),
            part => Assert.All(part.SharedMaterials, material => Assert.Equal(green, material!.Color)));
    }

    [Fact]
    public void A_painted_group_looks_the_same_after_reopening_when_a_missing_material_was_added()
    {
        PlaceContainer("Hut", "Wall");
        PlaceIn("Hut", "internal_Tilting Plate");
        MakeGroup("Hut");

        // The tilting plate shows its own "Medium" until the level has one again.
        DeleteMaterial("Medium");
        editor.SaveAndReopen();
        editor.Place("Block", "Post");
        Paint("Post", "Medium", red);

        ReplaceMaterial("Hut", "Floor", "Light");
        var shown = ShownMaterials();
        editor.SaveAndReopen();
        Assert.Equal(ShownMaterials(), shown);
    }

    [Fact]
    public void A_block_that_is_added_to_a_group_has_its_original_material_in_a_painted_copy()
    {
        MakeHutWithRoseWallAndLeafDoor();
        editor.Place("Hut", "Shed");
        PaintExposed("Shed", "Light");
        editor.SaveAndReopen();

        editor.Choose("Hut", "Edit");
        editor.Select("Wall");
        Builder.DuplicatePrefab();
        SaveAndReturn();
        Assert.Equal(["Light", "Light", "Rose"], MaterialsIn("Shed"));
    }

    [Fact]
    public void A_placed_group_keeps_its_materials_when_its_definition_gets_others()
    {
        MakeHutWithRoseWallAndLeafDoor();
        ReplaceMaterial("Hut", "Rose", "Floor");
        ReplaceMaterial("Hut", "Leaf", "Floor");
        editor.Choose("Hut", "Edit");
        Paint("Wall", "Plum", blue);
        SaveAndReturn();

        // Although "Floor" is also what new blocks have.
        Assert.Equal(["Floor", "Floor"], MaterialsIn("Hut"));
    }

    [Fact]
    public void Exposing_the_materials_of_an_inner_group_does_not_uncover_its_older_ones()
    {
        MakeHutWithRoseWallAndLeafDoor();
        PlaceContainer("Yard");
        editor.Place("Hut", "Shed");
        ReplaceMaterial("Shed", "Rose", "Medium");
        PaintExposed("Shed", "Light"); // covers "Medium"
        Expose("Yard", Materials, "Shed");
        MakeGroup("Yard");
        editor.SaveAndReopen();
        Assert.Equal(["Light", "Light"], MaterialsIn("Yard"));
    }

    [Fact]
    public void An_exposed_block_can_get_its_original_material_back_in_a_painted_group()
    {
        PlaceContainer("Hut", "Wall", "Door");
        Expose("Hut", Materials, "Door");
        MakeGroup("Hut");
        ReplaceMaterial("Hut", "Floor", "Light"); // on both blocks
        PaintExposed("Hut", "Floor"); // on the door
        editor.SaveAndReopen();
        Assert.Equal(["Light", "Floor"], MaterialsIn("Hut"));
    }

    [Fact]
    public void Replacing_the_material_of_one_block_keeps_the_exposed_ones_of_the_other()
    {
        PlaceContainer("Hut", "Wall", "Door");
        Paint("Wall", "Rose", red);
        Expose("Hut", Materials, "Wall", "Door");
        MakeGroup("Hut");

        // Each block has two materials. Both get "Light" for "Floor" and "Rose" for "Medium".
        ExposedValue("Hut").Value = new MaterialMap[]
        {
            new("Floor", MaterialProvider.GetMaterial("Light")!), new("Medium", MaterialProvider.GetMaterial("Rose")!),
        };

        // In the group's definition, both materials of the wall are "Rose". The door has none of that name there.
        ReplaceMaterial("Hut", "Rose", "FloorAlt");
        editor.SaveAndReopen();
        var slots = editor.Find("Hut").GetComponentsInChildren<RendererFragment>().SelectMany(block => block.Materials.Value);
        Assert.Equal(["FloorAlt", "FloorAlt", "Light", "Rose"], slots.Select(map => map.Name));
    }

    [Fact]
    public void A_material_that_the_level_cannot_store_is_not_shown()
    {
        PlaceContainer("Hut", "Wall", "Door", "Post");
        Paint("Wall", "Rose", red);
        Expose("Hut", Materials, "Wall", "Door");
        MakeGroup("Hut");
        PaintExposed("Hut", "Light");

        // The exposed value can only store one material for wall and door. When the wall gets its own, the door loses "Light".
        ReplaceMaterial("Hut", "Rose", "Medium");
        Assert.Equal(["Medium", "Floor", "Floor"], MaterialsIn("Hut"));
        editor.SaveAndReopen();
        Assert.Equal(["Medium", "Floor", "Floor"], MaterialsIn("Hut"));
    }

    [Fact]
    public void Painting_a_group_keeps_the_exposed_material_of_a_block_below_another()
    {
        PlaceContainer("Hut", "Wall", "Lamp");
        editor.Find("Lamp").Transform.SetParent(editor.Find("Wall").Transform);
        Expose("Hut", Materials, "Lamp");
        MakeGroup("Hut");
        PaintExposed("Hut", "Light");
        ReplaceMaterial("Hut", "Floor", "Medium"); // Only on the wall, since the group's list leaves out blocks below others.
        editor.SaveAndReopen();
        Assert.Equal(["Medium", "Light"], MaterialsIn("Hut"));
    }

    [Fact]
    public void An_exposed_inner_group_of_a_painted_one_can_get_its_material_back()
    {
        MakeGroup("Hut", "Wall");
        PlaceContainer("Yard", "Post");
        PlaceIn("Yard", "Hut", "Shed");
        Expose("Yard", Materials, "Shed");
        MakeGroup("Yard");
        ReplaceMaterial("Yard", "Floor", "Light");
        var exposed = (BlockAttribute<MaterialMap[]>)ExposedValue("Yard");
        Assert.Equal("Light", exposed.Value[0].Name);

        exposed.Value = [new MaterialMap("Floor", MaterialProvider.GetMaterial("Floor")!)];
        editor.SaveAndReopen();
        Assert.Equal(["Light", "Floor"], MaterialsIn("Yard"));
    }

    [Fact]
    public void Painting_a_group_stores_nothing_for_its_exposed_inner_groups()
    {
        MakeGroup("Hut", "Wall");
        PlaceContainer("Yard");
        editor.Place("Hut", "Shed");
        ReplaceMaterial("Shed", "Floor", "Light");
        PlaceIn("Yard", "Hut", "Barn");
        Expose("Yard", Materials, "Shed", "Barn");
        MakeGroup("Yard");
        ReplaceMaterial("Yard", "Light", "Floor");
        Builder.SaveLevel();

        // No value is stored for the two huts that the yard exposes, so they keep following it.
        Assert.Contains(StoredValues + "\"", File.ReadAllText(editor.BlockFile));
    }

    [Fact]
    public void An_exposed_material_reaches_all_inner_groups_even_if_one_has_it_already()
    {
        MakeGroup("Hut", "Wall");
        PlaceContainer("Yard", "Post");
        PlaceIn("Yard", "Hut", "Shed");
        ReplaceMaterial("Shed", "Floor", "Light");
        PlaceIn("Yard", "Hut", "Barn");
        Expose("Yard", Materials, "Shed", "Barn");
        MakeGroup("Yard");
        PaintExposed("Yard", "Light");
        editor.SaveAndReopen();
        Assert.Equal(["Floor", "Light", "Light"], MaterialsIn("Yard")); // post, shed, barn
    }

    [Fact]
    public void A_material_stored_for_a_block_wins_over_one_stored_for_its_group()
    {
        PlaceContainer("Hut", "Wall", "Door");
        ReplaceMaterial("Door", "Floor", "Light");
        Expose("Hut", Materials, "Wall", "Door");
        MakeGroup("Hut");

        // One value of the yard stands for the shed's list of materials and for what the shed exposes.
        PlaceContainer("Yard");
        editor.Place("Hut", "Shed");
        Expose("Yard", Materials, "Shed");
        editor.Find("Yard").GetComponent<ExposeFragment>()!.BindingAttribute.Value.CompositeBindings[0].Bindings.Add(
            new() { Guid = GuidOf("Shed"), AttributeId = "connector_0_offer" }); // what the shed exposes
        MakeGroup("Yard");

        // A stored value begins with its id. "FloorAlt" is for the "Floor" of each block, and "Finish" for the "Light" in the shed's list.
        // Both mean the door.
        const string separator = @"\\p"; // an escaped "|"
        var file = ReopenWithExposedValue(@"000000c1:\\Floor=FloorAlt" + separator + "Light=Finish");
        Assert.Equal(["FloorAlt", "FloorAlt"], MaterialsIn("Yard"));

        Builder.SaveLevel();
        Assert.Equal(file, File.ReadAllText(editor.BlockFile));
    }

    /// <summary>They can be changed through the exposed value or the group's own list.</summary>
    [Fact]
    public void The_last_change_of_a_groups_materials_wins()
    {
        MakeHutWithRoseWallAndLeafDoor();
        PlaceContainer("Yard");
        editor.Place("Hut", "Shed");
        Expose("Yard", Materials, "Shed");
        MakeGroup("Yard");
        foreach (var group in new[] { "Hut", "Yard" })
        {
            PaintExposed(group, "Light");
            ReplaceMaterial(group, "Rose", "Medium"); // only on the wall
        }

        editor.SaveAndReopen();
        Assert.Equal(["Medium", "Light"], MaterialsIn("Hut"));
        Assert.Equal(["Medium", "Light"], MaterialsIn("Yard"));
    }

    [Fact]
    public void The_inspector_updates_exposed_materials_when_the_group_is_painted()
    {
        MakeHutWithRoseWallAndLeafDoor();
        PaintExposed("Hut", "Light");
        editor.Select("Hut");
        ReplaceMaterial("Hut", "Rose", "Medium");
        Assert.Equal("Medium", BuilderUi.Instance.GetComponentsInChildren<LevelMaterialsField>()[^1].Value[0].Name);
    }

    /// <summary>Fails at the end if anything was logged.</summary>
    [Fact]
    public void Exposed_values_that_fit_only_some_blocks_or_none_cause_no_errors()
    {
        // The wall and the fan have different materials.
        PlaceContainer("Shop", "Wall");
        PlaceIn("Shop", "Fan", "Blower");
        Expose("Shop", Materials, "Wall", "Blower");
        MakeGroup("Shop");

        // The stairs expose a value of the hidden step, until that is deleted.
        PlaceContainer("Stairs", "Post");
        PlaceIn("Stairs", "internal_Hidden Step", "Step");
        MakeGroup("Stairs");
        editor.SaveAndReopen();
        editor.Choose("Stairs", "Edit");
        editor.Select("Step");
        Builder.DeletePrefab();
        SaveAndReturn();
        editor.SaveAndReopen();
        Assert.Null(editor.Find("Stairs").GetComponent<ConnectorFragment>());
    }

    [Fact]
    public void The_card_of_a_sound_keeps_the_trigger_that_starts_it()
    {
        editor.Place("Trigger", "Pad");
        var bell = editor.Place("Block", "Bell");
        Builder.PrefabProvider.AddFragment(bell, BlockFragment.DynamicComopnents["soundclip"]);
        EditorRun.Attribute(bell, "soundclip_0_play").Value =
            editor.Find("Pad").GetComponent<TriggerBlockFragment>()!.Triggers.First(trigger => trigger.Name == "OnEnter");
        editor.Select("Bell");
        Builder.CreateBlock();

        // Building a copy for the card's picture must cause no error.
        var card = Builder.PrefabProvider.AllPrefabIds.Single(id => id.StartsWith("Bell"));
        Builder.PrefabProvider.CreatePrefabFromId(card, placeholder: true);

        var trigger = (ITrigger)EditorRun.Attribute(editor.Place(card), "soundclip_0_play").Value!;
        Assert.Equal("Pad", trigger.Component!.SceneObject.Name);
    }

    [Fact]
    public void The_card_of_a_block_stays_a_favourite_and_hidden()
    {
        editor.Place("Block", "Pillar");
        Builder.CreateBlock();
        editor.Choose(Pillar().Key, "Favorite");
        editor.Choose(Pillar().Key, "Hide");
        editor.SaveAndReopen();
        Assert.Equal((true, true), (Pillar().Favorite, Pillar().Hidden));

        // A new card of the same name must not be hidden, or the author would lose it at once.
        Builder.PrefabProvider.BlockProvider.Remove(Pillar().Key);
        editor.Select("Pillar");
        Builder.CreateBlock();
        Assert.False(Pillar().Hidden);

        PrefabCardData Pillar() => Builder.PrefabProvider.AvailablePrefabCards.Single(card => card.Name == "Pillar");
    }

    [Fact]
    public void A_palette_in_a_group_has_no_cards_that_place_that_group()
    {
        MakeGroup("Tower", "Brick");

        // Makes a second card, which places a renamed copy of the group.
        editor.Find("Tower").Name = "Leaning Tower";
        Builder.CreateBlock();
        Assert.Equal(["Leaning Tower", "Tower"], Towers());

        editor.Choose("Tower", "Edit");
        Assert.Empty(Towers());

        IEnumerable<string> Towers() =>
            Builder.PrefabProvider.AvailablePrefabCards.Select(card => card.Name).Where(name => name.EndsWith("Tower")).Order();
    }

    [Fact]
    public void The_card_of_a_placed_group_still_works_when_the_group_is_shared()
    {
        MakeGroup("Tower", "Brick");
        editor.Find("Tower").Name = "Leaning Tower";
        Builder.CreateBlock(); // makes a card of the renamed copy
        Share("Tower");
        editor.SaveAndReopen();

        var card = Builder.PrefabProvider.AvailablePrefabCards.Single(card => card.Name == "Leaning Tower");
        Assert.Equal(1, editor.Place(card.Key).Transform.ChildCount);
    }

    [Fact]
    public void The_script_of_a_group_is_edited_in_the_groups_own_folder()
    {
        AddDoorScript();
        MakeGroup("Gate", "Bar");
        GiveOwnFiles("Gate");
        editor.Choose("Gate", "Edit");
        AddFragment("Bar", ScriptGraphFragment.FromGraph("door"));
        Builder.SaveLevel();

        var edit = editor.Find("Bar").GetComponent<ScriptGraphFragment>()!.Actions.Single();
        edit.Action();
        Assert.Equal(new(Path.Combine(Builder.CurrentBlockGroup!.Path!, "scripts"), "door"), GraphEditor.GraphEditorContext);
    }

    [Fact]
    public void An_exposed_value_still_reaches_all_copies_after_one_was_unpacked()
    {
        BuildTownOfTwoHuts();

        // The wall is inside a group, where it has the same GUID in both copies.
        AddFragment("Town", ExposeFragment.Add);
        var wall = editor.Find("First").GetComponentInChildren<ProceduralBlock>()!.SceneObject;
        var guidInGroup = wall.GetComponent<BlockContext>()!.BlockGuidManager!.GetGuid(wall)!;
        BindExposed("Town", Height, guidInGroup);
        Unpack("First");
        MakeGroup("Town");

        ExposedValue("Town").Value = 5f;
        editor.SaveAndReopen();
        Assert.Equal([5, 5], HeightsIn("Town"));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_teleport_still_leads_to_a_block_that_became_a_card(bool isGroup)
    {
        var teleport = editor.Place("Teleport", "Way");
        var landing = isGroup ? PlaceContainer("Landing", "Post") : editor.Place("Block", "Landing");
        EditorRun.Attribute(teleport, Destination).Value = landing;
        MakeGroup("Landing");
        Assert.Same(editor.Find("Landing"), EditorRun.Attribute(editor.Find("Way"), Destination).Value);
    }

    [Fact]
    public void A_group_also_exposes_the_value_of_an_inner_group_that_a_grid_repeats()
    {
        PlaceContainer("Hut");
        editor.Place("Teleport", "Way");
        Expose("Hut", Destination, "Way");
        MakeGroup("Hut");
        PlaceContainer("Yard");
        var grid = editor.Place("Grid");
        var shed = editor.Place("Hut", "Shed");
        ExposedValue("Shed").Value = editor.Find("Start");

        // The grid's tile is a copy of the shed, which exposes the same value.
        EditorRun.Attribute(grid, "gridzone_0_pattern").Value = new SceneObject?[] { shed };
        EditorRun.Attribute(grid, "gridzone_0_size").Value = Vector2.One;

        // A group that exposes nothing itself takes over what its inner group exposes.
        MakeGroup("Yard");
        Assert.Same(editor.Find("Start"), ExposedValue("Yard").Value);
    }

    [Fact]
    public void A_lift_becomes_a_group_together_with_its_movement_and_its_trigger()
    {
        var angles = new Vector3(0, 90, 0);
        PlaceContainer("Lift", "Floor").Transform.LocalEulerAngles = angles;
        editor.Find("Lift").Transform.Position = Vector3.Up;
        editor.Place("Trigger", "Pad");
        MoveOnEnter("Lift", "Pad");
        MakeGroup("Lift");

        Assert.True(editor.Find("Lift").GetComponent<Block>()!.Group);
        var movement = editor.Find("Lift").GetComponentInChildren<MoveFragment>()!;
        Assert.Equal("Pad", StarterOf(movement.SceneObject)?.Name);
        Assert.Equal((Vector3.Up, angles), (movement.Transform.Position, movement.Transform.EulerAngles));
    }

    [Theory]
    [InlineData(GoogleIcons.clear, false)]
    [InlineData(GoogleIcons.delete, true)]
    public void Connections_out_of_a_new_group_are_only_cut_if_the_author_agrees(string answer, bool isMade)
    {
        editor.Place("Trigger", "Pad");
        PlaceContainer("Gate", "Bar");
        MoveOnEnter("Bar", "Pad");
        editor.Select("Gate");
        Builder.CreateBlock();

        var user = new User(editor.Host);
        Assert.Contains(user.Texts, text => text.Contains("Bar - Start - Pad", StringComparison.OrdinalIgnoreCase));
        user.Click(answer);
        Assert.Equal(isMade ? "Gate" : LevelBlockSource.RootId, Builder.Section);
        Assert.Equal(isMade ? null : "Pad", StarterOf(editor.Find("Bar"))?.Name);
    }
}
