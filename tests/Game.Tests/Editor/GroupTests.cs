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
/// What an author has put into a group or card is still there in other levels, and after the group was edited, reopened or unpacked.
/// </summary>
public sealed class GroupTests : IDisposable
{
    private const string Destination = "teleport_0_destination";
    private const string Start = "move_0_start";
    private const string Materials = "renderer_0_materials";

    private static readonly Color red = Color.Rgb(0xFF0000);
    private static readonly Color green = Color.Rgb(0x00FF00);
    private static readonly Color blue = Color.Rgb(0x0000FF);

    private readonly EditorRun editor = new();

    private BuilderManager Builder => editor.Builder;

    public void Dispose()
    {
        var errors = Builder.Logger.Logs.Select(log => log.Message).ToList();
        editor.Dispose();
        Assert.Empty(errors);
    }

    /// <summary>Creates and selects a container with these blocks, at the top level of the open section.</summary>
    private SceneObject Container(string name, params string[] blocks)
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

    private void MakeGroup(string name)
    {
        editor.Select(name);
        Builder.CreateBlock();
        GoBack();
        editor.Select(name);
    }

    private void GoBack()
    {
        while (!Builder.IsRoot) Builder.LoadPrevious();
    }

    private Level OpenAnotherLevel()
    {
        var left = Builder.Level!;
        Builder.SaveCurrentSection();
        Builder.Load(Context.Instance.LevelManager.CreateLevel(Context.Instance.LevelManager.MiscCampaign).Level, LevelBlockSource.RootId);
        return left;
    }

    /// <summary>"Village" holds "Post" and the group "Hut", which is called "Shed" there.</summary>
    private void BuildVillageWithAShed()
    {
        Container("Hut", "Wall");
        MakeGroup("Hut");
        Container("Village", "Post");
        editor.Select("Village");
        editor.Place("Hut", "Shed");
        MakeGroup("Village");
    }

    private void BuildTownOfTwoHuts()
    {
        Container("Hut", "Wall");
        MakeGroup("Hut");
        Container("Town");
        editor.Place("Hut", "First");
        editor.Select("Town");
        editor.Place("Hut", "Second");
    }

    /// <summary>A group that offers the materials of its two blocks as one value.</summary>
    private void BuildHutOfTwoColors()
    {
        Container("Hut", "Wall", "Door");
        Paint("Wall", "Rose", red);
        Paint("Door", "Leaf", green);
        Expose("Hut", Materials, "Wall", "Door");
        MakeGroup("Hut");
    }

    private void Unpack(string name) => Builder.DeconstructSection(editor.Select(name).GetComponent<Block>()!);

    /// <summary>Adds a material to the open section and gives it to a block.</summary>
    private void Paint(string block, string name, Color color)
    {
        var record = LevelMaterial.CreateStandard();
        record.Name = name;
        record.GetProperty("_Color")!.Value = color;
        var materials = Builder.ResourceManager.MaterialProvider;
        materials.Add(record);
        var maps = editor.Find(block).GetComponent<RendererBase>()!.Materials;
        maps.Value = Array.ConvertAll(maps.Value, map => new MaterialMap(map.Key, materials.GetMaterial(name)!));
    }

    /// <summary>Chooses a material for everything that the group offers.</summary>
    private void Pick(string group, string name)
    {
        var material = Builder.ResourceManager.MaterialProvider.GetMaterial(name)!;
        Offered(group).Value = Array.ConvertAll((MaterialMap[])Offered(group).Value!, map => new MaterialMap(map.Key, material));
    }

    private void PaintAll(string group, string slot, string material) =>
        editor.Find(group).GetComponent<RendererBase>()!.Materials.Value =
            [new MaterialMap(slot, Builder.ResourceManager.MaterialProvider.GetMaterial(material)!)];

    private void Delete(string name)
    {
        var materials = Builder.ResourceManager.MaterialProvider;
        materials.Delete(materials.LevelMaterials.Single(record => record.Name == name));
    }

    private IEnumerable<string> PaintOf(string group) =>
        editor.Find(group).GetComponentsInChildren<RendererFragment>().Select(block => block.Materials.Value[0].Name);

    private Color ColorOf(string block) =>
        editor.Find(block).GetComponentInChildren<RendererFragment>()!.Materials.Value[0].Material.Color;

    private List<string> Shown() =>
    [
        .. Builder.GetComponentsInChildren<Renderer>().SelectMany(
            renderer => renderer.SharedMaterials, (renderer, material) => $"{renderer.Name}: {material?.Name} {material?.Color}"),
    ];

    private string GuidOf(string block) => Builder.PrefabProvider.GuidManager.GetGuid(editor.Find(block))!;

    /// <summary>Has a container offer an attribute of several blocks as one value.</summary>
    private void Expose(string container, string key, params string[] blocks)
    {
        Builder.PrefabProvider.AddFragment(editor.Find(container), ExposeFragment.Add);
        Offer(container, key, Array.ConvertAll(blocks, GuidOf));
    }

    private void Offer(string container, string key, params string[] guids)
    {
        List<AdapterBindings.Binding> bindings = [.. guids.Select(guid => new AdapterBindings.Binding { Guid = guid, AttributeId = key })];
        editor.Find(container).GetComponent<ExposeFragment>()!.BindingAttribute.Value =
            new() { CompositeBindings = [new() { Name = "Offer", Id = "000000c1", Bindings = bindings }] };
    }

    private IBlockAttribute Offered(string group) => editor.Find(group).GetComponent<ConnectorFragment>()!.Attributes.Single();

    /// <summary>Saves the level, changes the stored value of what its last group offers, and reopens it. Returns its file's text.</summary>
    private string OpenWithStored(string offered)
    {
        Builder.SaveLevel();
        const string key = "\"connector_0_connector\": \"";
        var lines = File.ReadAllText(editor.BlockFile).Split('\n');
        var index = Array.FindLastIndex(lines, line => line.Contains(key));
        lines[index] = lines[index][..(lines[index].IndexOf(key) + key.Length)] + offered + "\"";
        var level = string.Join('\n', lines);
        File.WriteAllText(editor.BlockFile, level);
        Context.Instance.LevelManager.Reload();
        Builder.Reload();
        return level;
    }

    private IEnumerable<float> Heights(string group) =>
        editor.Find(group).GetComponentsInChildren<ProceduralBlock>().Select(block => block.Height).Order();

    private void StartBy(string mover, string pad)
    {
        Builder.PrefabProvider.AddFragment(editor.Find(mover), MoveFragment.Add);
        EditorRun.Attribute(editor.Find(mover), Start).Value =
            editor.Find(pad).GetComponent<TriggerBlockFragment>()!.Triggers.First(trigger => trigger.Name == "OnEnter");
    }

    private static SceneObject? Starter(SceneObject mover) => ((ITrigger?)EditorRun.Attribute(mover, Start).Value)?.Component?.SceneObject;

    /// <summary>"Wall" is painted inside a group, "Hut" is a painted group, and fans and finishes colour some parts themselves.</summary>
    [Theory]
    [InlineData("Floor")]
    [InlineData("Oak")]
    [InlineData("Elm")]
    [InlineData("Fir")]
    [InlineData("Ash")]
    public void ADeletedMaterialLeavesTheViewAsIfTheLevelWereReopened(string name)
    {
        Container("Shed", "Wall");
        Paint("Wall", "Oak", red);
        MakeGroup("Shed");
        Container("Hut", "Wall");
        Paint("Wall", "Oak 2", red);
        MakeGroup("Hut");
        Paint("Hut", "Elm", green);
        foreach (var id in LevelDeserializer.Prefabs.Keys) editor.Place(id);
        Builder.SaveCurrentSection();
        Builder.Reload();
        Paint("Fan", "Fir", green);
        Paint("Finish", "Ash", green);
        var painted = Shown();
        Builder.SaveCurrentSection();
        Builder.Reload();
        Assert.Equal(Shown(), painted);
        var materials = Builder.ResourceManager.MaterialProvider;

        var deleted = materials.LevelMaterials.First(record => record.Name == name);
        materials.Delete(deleted);

        var names = Shown();
        Assert.False(Builder.isUnsaveChanged());
        Builder.Reload();
        Assert.Equal(Shown(), names);

        // If the author adds the material again, the blocks have it back at once.
        Builder.ResourceManager.MaterialProvider.Add(deleted);
        Assert.Equal(painted, Shown());
        Assert.False(Builder.isUnsaveChanged());
    }

    [Fact]
    public void ASharedGroupKeepsTheMaterialsOfItsLevelWhenItIsSavedInAnother()
    {
        Container("Hut", "Wall");
        Paint("Wall", "Lava", red);
        MakeGroup("Hut");
        Container("Village");
        editor.Place("Hut");
        MakeGroup("Village");
        editor.Choose("Village", "Create Global Block");
        var user = new User(editor.Host);
        Assert.Contains(user.Texts, text => text.Contains("HAS: LAVA.", StringComparison.OrdinalIgnoreCase));
        user.Click(GoogleIcons.check);

        var home = OpenAnotherLevel();
        editor.Choose("user_Village", "Edit");
        Assert.NotEqual(red, ColorOf("Hut"));
        Unpack("Hut");
        editor.Select("Wall");
        Builder.DuplicatePrefab();
        Builder.SaveCurrentSection();

        Builder.Load(home, LevelBlockSource.RootId);
        Assert.All(
            editor.Find("Village").GetComponentsInChildren<RendererFragment>(),
            block => Assert.Equal(red, block.Materials.Value[0].Material.Color));
    }

    [Fact]
    public void AGroupThatOffersItsOwnMaterialsKeepsThemAndIsSharedWithoutAQuestion()
    {
        Container("Hut", "Wall");
        MakeGroup("Hut");
        editor.Choose("Hut", "Create Custom Resource");
        editor.Choose("Hut", "Edit");
        Paint("Wall", "Oak", red);
        Expose("Wall", Materials, "Wall");
        Builder.SaveCurrentSection();
        GoBack();
        editor.Place("Block", "Post");
        Paint("Post", "Oak", green);
        editor.SaveAndReopen();
        Assert.Equal([red, green], new[] { "Hut", "Post" }.Select(ColorOf));

        Container("Village");
        editor.Place("Hut");
        MakeGroup("Village");
        foreach (var group in new[] { "Hut", "Village" })
        {
            editor.Choose(group, "Create Global Block");
            Assert.Contains("user_" + group, Builder.PrefabProvider.AllPrefabIds);
        }
    }

    [Fact]
    public void WhatLeavesAGroupWithItsOwnMaterialsLooksAsBefore()
    {
        Container("Hut", "Wall", "Door", "Post");
        MakeGroup("Hut");
        editor.Choose("Hut", "Create Custom Resource");
        Paint("Block", "Lava", green);
        editor.Choose("Hut", "Edit");
        Paint("Wall", "Lava", red);
        Paint("Post", "Moss", green);
        Paint("Door", "Rust", red);
        var materials = Builder.ResourceManager.MaterialProvider;
        materials.Delete(materials.LevelMaterials[^1]);
        var floor = materials.LevelMaterials.Single(record => record.Name == "Floor");
        floor.GetProperty("_Color")!.Value = blue;
        materials.Apply(floor);
        editor.Select("Post");
        Builder.CreateBlock();
        Container("Corner", "Stone");
        Paint("Stone", "Moss Too", green);
        editor.Select("Corner");
        Builder.CreateBlock();
        Assert.Equal(green, ColorOf("Stone"));

        GoBack();
        Unpack("Hut");
        Builder.SelectedPrefab.Value = null;
        editor.Place(Builder.PrefabProvider.AllPrefabIds.Single(id => id.StartsWith("Post")), "Card");
        editor.SaveAndReopen();
        Assert.Equal([red, green, green, green, blue], new[] { "Wall", "Post", "Corner", "Card", "Door" }.Select(ColorOf));
    }

    [Fact]
    public void AGroupOfItsOwnFilesIsAlsoUnpackedWhenThoseAreDamaged()
    {
        LoggedErrors.Expect("Cannot load model [new (1).glb]");
        LoggedErrors.Expect("Cannot load script [door (1)]");
        LoggedErrors.Expect("Script [door (1)] does not exist.");
        var level = Builder.Level!.Path!;
        File.Copy(Path.Combine(AppContext.BaseDirectory, "Levels", "Showcase", "Models", "sign.glb"), Path.Combine(level, "new.glb"));
        Directory.CreateDirectory(Path.Combine(level, "scripts"));
        File.WriteAllText(Path.Combine(level, "scripts", "door.json"), """{ "Nodes": [] }""");
        Container("Hut", "Wall");
        Builder.PrefabProvider.AddFragment(editor.Find("Wall"), ScriptGraphFragment.FromGraph("door"));
        editor.Place("Model", "Sign");
        EditorRun.Attribute(editor.Selected!, "model_0_path").Value = "new.glb";
        MakeGroup("Hut");
        editor.Choose("Hut", "Create Custom Resource");
        editor.SaveAndReopen();
        foreach (var file in new[] { "new.glb", "scripts/door.json" }) File.WriteAllText(Path.Combine(level, "blocks", "Hut", file), "");

        Unpack("Hut");
        Assert.Contains(Builder.AllPrefabs, block => block.Name == "Sign");
    }

    /// <summary>The group has no material "Medium", and the level's file "new.glb" contains another model than the group's.</summary>
    [Fact]
    public void WhatLeavesAGroupWithItsOwnFilesIsShownAsAfterReopening()
    {
        var models = Path.Combine(AppContext.BaseDirectory, "Levels", "Showcase", "Models");
        var file = Path.Combine(Builder.Level!.Path!, "new.glb");
        File.Copy(Path.Combine(models, "bridge.glb"), file);
        Container("Hut", "Wall", "Post");
        editor.Place("Model", "Bridge");
        EditorRun.Attribute(editor.Selected!, "model_0_path").Value = "new.glb";
        MakeGroup("Hut");
        editor.Choose("Hut", "Create Custom Resource");
        editor.Choose("Hut", "Edit");
        Delete("Medium");
        Paint("Post", "Rose", red);
        editor.Place("Block", "Door");
        PaintAll("Door", "Floor", "Rose");
        Builder.SaveCurrentSection();
        GoBack();
        Paint("Block", "Rose", green);
        Builder.SelectedPrefab.Value = null;
        editor.Place("Hut", "Copy");
        File.Copy(Path.Combine(models, "sign.glb"), file, overwrite: true);

        Unpack("Hut");
        var files = Files();
        Unpack("Copy");
        Assert.Equal(files, Files());
        var names = Shown();
        Assert.Equal(2, names.Count(place => place.Contains("Wood")));
        Assert.Equal([red, red], new[] { "Post", "Door" }.Select(ColorOf));
        editor.SaveAndReopen();
        Assert.Equal(Shown(), names);

        string[] Files() => Directory.GetFiles(Builder.Level!.Path!, "*", SearchOption.AllDirectories);
    }

    /// <summary>The village lists the materials of the hut's wall and of the post under one name, "Floor".</summary>
    [Fact]
    public void ABlockBesideAGroupWithItsOwnMaterialsStaysAsItWasPaintedWhenTheOneRoundTheirsIsUnpacked()
    {
        Container("Hut", "Wall");
        MakeGroup("Hut");
        editor.Choose("Hut", "Create Custom Resource");
        Container("Village");
        editor.Place("Hut");
        editor.Select("Village");
        editor.Place("Block", "Post");
        MakeGroup("Village");
        Container("Town");
        editor.Place("Village");
        MakeGroup("Town");
        editor.Choose("Town", "Create Custom Resource");
        editor.SaveAndReopen();
        var materials = Builder.ResourceManager.MaterialProvider;
        var floor = materials.LevelMaterials.Single(record => record.Name == "Floor");
        floor.GetProperty("_Color")!.Value = blue;
        materials.Apply(floor);

        Unpack("Town");
        editor.SaveAndReopen();
        Assert.All(editor.Find("Town").GetComponentsInChildren<RendererFragment>(),
            block => Assert.Equal(Color.White, block.Materials.Value[0].Material.Color));
    }

    [Fact]
    public void AGroupWithinAnUnpackedOneStaysAsItWasPainted()
    {
        BuildVillageWithAShed();

        Paint("Village", "Moss", green);
        Unpack("Village");
        editor.SaveAndReopen();
        Assert.Equal([green, green], new[] { "Post", "Shed" }.Select(ColorOf));
    }

    [Fact]
    public void WhatAGroupOffersAsOneValueStaysAsItWasPaintedWhenTheOneRoundItIsUnpacked()
    {
        BuildHutOfTwoColors();
        Container("Yard");
        editor.Place("Hut", "Old");
        editor.Select("Yard");
        editor.Place("Hut", "New");
        Pick("New", "Light");
        MakeGroup("Yard");
        editor.Choose("Yard", "Create Custom Resource");
        PaintAll("Yard", "Rose", "Medium");
        editor.SaveAndReopen();

        Unpack("Yard");
        editor.SaveAndReopen();
        Assert.Equal(["Medium", "Leaf", "Light", "Light"], PaintOf("Yard"));
    }

    /// <summary>A material was only chosen for the wall. The door has the one that the outer group gives to both.</summary>
    [Fact]
    public void WhatAGroupDoesNotOfferStaysAsItWasPaintedWhenTheOneRoundItIsUnpacked()
    {
        Container("Hut", "Wall", "Door");
        Expose("Hut", Materials, "Wall");
        MakeGroup("Hut");
        Container("Yard");
        editor.Place("Hut", "Shed");
        Pick("Shed", "Light");
        MakeGroup("Yard");
        PaintAll("Yard", "Floor", "Medium");

        Unpack("Yard");
        editor.SaveAndReopen();
        Assert.Equal(["Light", "Medium"], PaintOf("Yard"));
    }

    /// <summary>Without the outer group, the shed would have other materials.</summary>
    [Fact]
    public void WhatAGroupShowsInsteadOfADeletedMaterialStaysWhenTheOneRoundItIsUnpacked()
    {
        BuildHutOfTwoColors();
        Container("Yard");
        editor.Place("Hut", "Shed");
        Expose("Yard", "connector_0_offer", "Shed");
        MakeGroup("Yard");
        PaintAll("Yard", "Rose", "Medium");
        PaintAll("Yard", "Leaf", "Medium");
        Pick("Yard", "Light");
        Delete("Light");

        Unpack("Yard");
        editor.SaveAndReopen();
        Assert.Equal(["Medium", "Medium"], PaintOf("Yard"));
    }

    [Fact]
    public void SoundsThatAGroupOffersAsOneValueStayAsTheyWereWhenTheOneRoundItIsUnpacked()
    {
        const string path = "soundclip_0_path";
        Container("Hut", "Wall", "Door");
        foreach (var block in new[] { "Wall", "Door" })
        {
            Builder.PrefabProvider.AddFragment(editor.Find(block), BlockFragment.DynamicComopnents["soundclip"]);
            EditorRun.Attribute(editor.Find(block), path).Value = block + ".ogg";
        }

        Expose("Hut", path, "Wall", "Door");
        MakeGroup("Hut");
        Container("Yard");
        editor.Place("Hut");
        editor.Select("Yard");
        editor.Place("Hut", "New");
        Offered("New").Value = "Bell.ogg";
        MakeGroup("Yard");
        var bell = Path.Combine(Builder.Level!.Path!, "Bell.ogg");
        File.WriteAllText(bell, "the group's");
        editor.Choose("Yard", "Create Custom Resource");
        File.WriteAllText(bell, "the level's");
        editor.SaveAndReopen();

        Unpack("Yard");
        editor.SaveAndReopen();
        Assert.Equal(["Wall.ogg", "Door.ogg", "Bell (1).ogg", "Bell (1).ogg"],
            editor.Find("Yard").GetComponentsInChildren<SoundClip>().Select(clip => clip.Path));
    }

    /// <summary>When the group is unpacked, the level has another script of the same name.</summary>
    [Theory]
    [InlineData(false, "door (1)")]
    [InlineData(true, "door")]
    public void AScriptThatAGroupOffersStaysWhenTheOneRoundItIsUnpacked(bool hasOwnFiles, string name)
    {
        var script = Path.Combine(Directory.CreateDirectory(Path.Combine(Builder.Level!.Path!, "scripts")).FullName, "door.json");
        File.WriteAllText(script, """{ "Nodes": [] }""");
        Container("Hut", "Wall");
        Builder.PrefabProvider.AddFragment(editor.Find("Wall"), ScriptGraphFragment.FromGraph("door"));
        Expose("Hut", "scriptgraph_0_graph", "Wall");
        MakeGroup("Hut");
        Container("Yard");
        editor.Place("Hut", "Shed");
        MakeGroup("Yard");
        foreach (var group in hasOwnFiles ? new[] { "Hut", "Yard" } : ["Yard"]) editor.Choose(group, "Create Custom Resource");
        editor.SaveAndReopen();
        File.WriteAllText(script, "{}");

        Unpack("Yard");
        editor.SaveAndReopen();
        Assert.Equal(["door", name], new[] { "Hut", "Shed" }.Select(group => ((Script)Offered(group).Value!).Name));
    }

    [Fact]
    public void AGroupWithItsOwnMaterialsKeepsTheLevelsThatWasChosenAlsoIfBothHaveOneName()
    {
        BuildVillageWithAShed();
        editor.Choose("Hut", "Create Custom Resource");
        editor.SaveAndReopen();

        var materials = Builder.ResourceManager.MaterialProvider;
        var floor = materials.LevelMaterials.Single(record => record.Name == "Floor");
        floor.GetProperty("_Color")!.Value = red;
        materials.Apply(floor);
        Assert.Equal(Color.White, editor.Find("Village").GetComponentsInChildren<RendererFragment>()[1].Materials.Value[0].Material.Color);
        editor.Find("Village").GetComponent<RendererBase>()!.Materials.Value = [new MaterialMap("Medium", materials.GetMaterial("Light")!)];
        editor.SaveAndReopen();
        Assert.Equal(Color.White, editor.Find("Village").GetComponentsInChildren<RendererFragment>()[1].Materials.Value[0].Material.Color);

        materials = Builder.ResourceManager.MaterialProvider;
        foreach (var record in materials.LevelMaterials)
        {
            record.Shader = Material.Unlit;
            materials.Apply(record);
        }

        Assert.Equal(Color.White, editor.Find("Village").GetComponentsInChildren<RendererFragment>()[1].Materials.Value[0].Material.Color);
        var maps = editor.Find("Village").GetComponent<RendererBase>()!.Materials;
        maps.Value = [new MaterialMap("Floor", materials.GetMaterial("Floor")!)];
        editor.SaveAndReopen();
        Assert.All(editor.Find("Village").GetComponentsInChildren<RendererFragment>(),
            block => Assert.Equal(red, block.Materials.Value[0].Material.Color));

        Unpack("Village");
        Builder.SelectedPrefab.Value = null;
        editor.Place("Hut", "New");
        materials = Builder.ResourceManager.MaterialProvider;
        editor.Find("New").GetComponent<RendererBase>()!.Materials.Value = [new MaterialMap("Floor", materials.GetMaterial("Floor")!)];
        editor.SaveAndReopen();
        Assert.Equal([red, red, Color.White, red], new[] { "Post", "Shed", "Hut", "New" }.Select(ColorOf));
    }

    [Fact]
    public void ASharedGroupIsWholeInEveryLevel()
    {
        Container("Inner", "Post");
        MakeGroup("Inner");
        Container("Outer", "Wall");
        editor.Place("Inner");
        MakeGroup("Outer");
        editor.Choose("Outer", "Create Global Block");
        Assert.False(Builder.isUnsaveChanged());

        // The shared group accepts a new group that is created inside it, but refuses one that only this level has.
        Container("Local", "Stone");
        MakeGroup("Local");
        editor.Choose("user_Outer", "Edit");
        Container("New", "Tile");
        Builder.CreateBlock();
        Builder.LoadPrevious();
        Assert.Contains("Create Global Block", Assert.Throws<InvalidOperationException>(() => editor.Place("Local")).Message);

        OpenAnotherLevel();
        var blocks = editor.Place("user_Outer").GetComponentsInChildren<ProceduralBlock>();
        Assert.Equal(["Wall", "Post", "Tile"], blocks.Select(block => block.Name));
    }

    [Fact]
    public void AGroupOffersWhatItsContainerExposed()
    {
        editor.Place("Trigger", "Pad");
        Container("Gate", "Bar");
        StartBy("Bar", "Pad");
        Expose("Gate", Start, "Bar");
        MakeGroup("Gate");

        editor.SaveAndReopen();
        Assert.Same(editor.Find("Pad"), ((ITrigger)Offered("Gate").Value!).Component!.SceneObject);
        Assert.Same(editor.Find("Pad"), Starter(editor.Find("Gate").GetComponentInChildren<MoveFragment>()!.SceneObject));
    }

    [Fact]
    public void EveryCopyExposesItsOwnBlocks()
    {
        Container("Parts", "Post");
        Expose("Parts", "block_0_height", "Post");
        Builder.DuplicatePrefab();
        MakeGroup("Parts");
        editor.Place("Parts", "Second");
        Offered("Second").Value = 5f;
        Unpack("Second");
        Unpack("Parts");
        editor.SaveAndReopen();

        var exposing = Builder.GetComponentsInChildren<ExposeFragment>();
        Assert.Equal([1, 1, 5], exposing.Select(expose => expose.GetComponentInChildren<ProceduralBlock>()!.Height).Order());
        Assert.Equal(3, exposing.Count);
        Assert.All(exposing, expose =>
        {
            expose.GenerateAttributes().Single().Attribute.Value = 7f;
            Assert.Equal(7, expose.GetComponentInChildren<ProceduralBlock>()!.Height);
            expose.GetComponentInChildren<ProceduralBlock>()!.Height = 1;
        });
    }

    /// <summary>The walls of the unpacked hut and of the other hut have the same GUID.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void WhatIsOfferedOfOneBlockLeavesItsTwinAlone(bool isUnpackedFirst)
    {
        BuildTownOfTwoHuts();
        Unpack(isUnpackedFirst ? "First" : "Second");
        Expose("Town", "block_0_height", "Wall");
        MakeGroup("Town");
        editor.SaveAndReopen();

        editor.Place("Town", "Other");
        Offered("Other").Value = 5f;
        editor.SaveAndReopen();
        Assert.Equal([1, 1], Heights("Town"));
        Assert.Equal([1, 5], Heights("Other"));

        editor.Choose("Town", "Edit");
        editor.Select("Wall");
        Builder.DeletePrefab();
        Builder.SaveCurrentSection();
        GoBack();
        Assert.Equal([1], Heights("Other"));
    }

    [Fact]
    public void MaterialsThatAreDeletedLeaveEachBlockWithWhatItsGroupHasForIt()
    {
        BuildHutOfTwoColors();
        Pick("Hut", "Light");
        Delete("Rose");
        Assert.Equal(["Light", "Light"], PaintOf("Hut"));

        Delete("Light");
        Assert.All(Door(), color => Assert.Equal(green, color));
        editor.SaveAndReopen();
        Assert.All(Door(), color => Assert.Equal(green, color));
        Unpack("Hut");
        editor.SaveAndReopen();
        Assert.All(Door(), color => Assert.Equal(green, color));

        IEnumerable<Color> Door() => editor.Find("Hut").GetComponentsInChildren<RendererFragment>()[1]
            .GetComponentsInChildren<Renderer>().SelectMany(part => part.SharedMaterials, (_, material) => material!.Color);
    }

    /// <summary>The tilting plate brings its own material "Medium".</summary>
    [Fact]
    public void APaintedGroupKeepsTheMaterialsThatWereMadeAfterTheLevelWasOpened()
    {
        Container("Hut", "Wall");
        editor.Select("Hut");
        editor.Place("internal_Tilting Plate");
        MakeGroup("Hut");
        Delete("Medium");
        editor.SaveAndReopen();
        editor.Place("Block", "Post");
        Paint("Post", "Medium", red);

        PaintAll("Hut", "Floor", "Light");
        var names = Shown();
        editor.SaveAndReopen();
        Assert.Equal(Shown(), names);
    }

    /// <summary>The new block has the wall's original material, not the one that was chosen for the wall of this shed.</summary>
    [Fact]
    public void BlocksThatAGroupGetsLaterLookAsItsAuthorPaintedThem()
    {
        BuildHutOfTwoColors();
        editor.Place("Hut", "Shed");
        Pick("Shed", "Light");
        editor.SaveAndReopen();

        editor.Choose("Hut", "Edit");
        editor.Select("Wall");
        Builder.DuplicatePrefab();
        Builder.SaveCurrentSection();
        GoBack();
        Assert.Equal(["Light", "Light", "Rose"], PaintOf("Shed"));
    }

    /// <summary>Even if the copy was given the material that the wall has by default.</summary>
    [Fact]
    public void ACopyStaysAsItWasPaintedWhenItsGroupIsPaintedAnew()
    {
        BuildHutOfTwoColors();
        PaintAll("Hut", "Rose", "Floor");
        PaintAll("Hut", "Leaf", "Floor");
        editor.Choose("Hut", "Edit");
        Paint("Wall", "Plum", blue);
        Builder.SaveCurrentSection();
        GoBack();
        Assert.Equal(["Floor", "Floor"], PaintOf("Hut"));
    }

    /// <summary>The outer group offers the materials with which the shed was painted, so it stores this older choice once more.</summary>
    [Fact]
    public void WhatWasPickedOverAPaintedGroupStaysWhenTheOneRoundItOffersThePaint()
    {
        BuildHutOfTwoColors();
        Container("Yard");
        editor.Place("Hut", "Shed");
        PaintAll("Shed", "Rose", "Medium");
        Pick("Shed", "Light");
        Expose("Yard", Materials, "Shed");
        MakeGroup("Yard");
        editor.SaveAndReopen();
        Assert.Equal(["Light", "Light"], PaintOf("Yard"));
    }

    [Fact]
    public void AnOfferedBlockKeepsItsFirstMaterialThatIsPickedAgainAfterTheGroupWasPainted()
    {
        Container("Hut", "Wall", "Door");
        Expose("Hut", Materials, "Door");
        MakeGroup("Hut");
        PaintAll("Hut", "Floor", "Light");
        Pick("Hut", "Floor");
        editor.SaveAndReopen();
        Assert.Equal(["Light", "Floor"], PaintOf("Hut"));
    }

    /// <summary>
    /// The group lists all materials of the wall under one name, so painting the wall replaces both materials that were chosen for it.
    /// One of these is the material that the wall had before.
    /// </summary>
    [Fact]
    public void AllThatWasPickedForAnOfferedValueStaysWhereOnlyAPartOfItIsPaintedAnew()
    {
        Container("Hut", "Wall", "Door");
        Paint("Wall", "Rose", red);
        Expose("Hut", Materials, "Wall", "Door");
        MakeGroup("Hut");
        var materials = Builder.ResourceManager.MaterialProvider;
        Offered("Hut").Value =
            new MaterialMap[] { new("Floor", materials.GetMaterial("Light")!), new("Medium", materials.GetMaterial("Rose")!) };
        PaintAll("Hut", "Rose", "FloorAlt");

        editor.SaveAndReopen();
        var slots = editor.Find("Hut").GetComponentsInChildren<RendererFragment>().SelectMany(block => block.Materials.Value);
        Assert.Equal(["FloorAlt", "FloorAlt", "Light", "Rose"], slots.Select(map => map.Name));
    }

    /// <summary>The group lists the door's material under the same name as the post's, for which nothing was chosen.</summary>
    [Fact]
    public void AColorThatALevelCannotStoreIsNotShownEither()
    {
        Container("Hut", "Wall", "Door", "Post");
        Paint("Wall", "Rose", red);
        Expose("Hut", Materials, "Wall", "Door");
        MakeGroup("Hut");
        Pick("Hut", "Light");
        PaintAll("Hut", "Rose", "Medium");
        Assert.Equal(["Medium", "Floor", "Floor"], PaintOf("Hut"));
        editor.SaveAndReopen();
        Assert.Equal(["Medium", "Floor", "Floor"], PaintOf("Hut"));
    }

    /// <summary>The group itself doesn't list the lamp's materials.</summary>
    [Fact]
    public void AnOfferedBlockThatLiesBelowAnotherKeepsWhatWasPickedForIt()
    {
        Container("Hut", "Wall", "Lamp");
        editor.Find("Lamp").Transform.SetParent(editor.Find("Wall").Transform);
        Expose("Hut", Materials, "Lamp");
        MakeGroup("Hut");
        Pick("Hut", "Light");
        PaintAll("Hut", "Floor", "Medium");
        editor.SaveAndReopen();
        Assert.Equal(["Medium", "Light"], PaintOf("Hut"));
    }

    [Fact]
    public void WhatAGroupWithinOffersIsShownAsTheOneRoundItWasPaintedAndCanBeTakenBack()
    {
        Container("Hut", "Wall");
        MakeGroup("Hut");
        Container("Yard", "Post");
        editor.Select("Yard");
        editor.Place("Hut", "Shed");
        Expose("Yard", Materials, "Shed");
        MakeGroup("Yard");
        PaintAll("Yard", "Floor", "Light");
        var offered = (BlockAttribute<MaterialMap[]>)Offered("Yard");
        Assert.Equal("Light", offered.Value[0].Name);

        offered.Value = [new MaterialMap("Floor", Builder.ResourceManager.MaterialProvider.GetMaterial("Floor")!)];
        editor.SaveAndReopen();
        Assert.Equal(["Light", "Floor"], PaintOf("Yard"));
    }

    /// <summary>This way they keep following the outer group.</summary>
    [Fact]
    public void NothingIsStoredForOfferedGroupsThatWereOnlyPaintedWithTheOneRoundThem()
    {
        Container("Hut", "Wall");
        MakeGroup("Hut");
        Container("Yard");
        editor.Place("Hut", "Shed");
        PaintAll("Shed", "Floor", "Light");
        editor.Select("Yard");
        editor.Place("Hut", "Barn");
        Expose("Yard", Materials, "Shed", "Barn");
        MakeGroup("Yard");
        PaintAll("Yard", "Light", "Floor");
        Builder.SaveLevel();
        Assert.Contains("\"connector_0_connector\": \"\"", File.ReadAllText(editor.BlockFile));
    }

    [Fact]
    public void GroupsWithinTakeAnOfferedColorThatOneOfThemHasAlready()
    {
        Container("Hut", "Wall");
        MakeGroup("Hut");
        Container("Yard", "Post");
        editor.Select("Yard");
        editor.Place("Hut", "Shed");
        PaintAll("Shed", "Floor", "Light");
        editor.Select("Yard");
        editor.Place("Hut", "Barn");
        Expose("Yard", Materials, "Shed", "Barn");
        MakeGroup("Yard");
        Pick("Yard", "Light");
        editor.SaveAndReopen();
        Assert.Equal(["Floor", "Light", "Light"], PaintOf("Yard"));
    }

    /// <summary>In old levels, stored values of a group and of a block in it can apply to the same material, here the door's.</summary>
    [Fact]
    public void OfSeveralStoredColorsForAPlaceThatOfTheInnermostBlockIsShown()
    {
        Container("Hut", "Wall", "Door");
        PaintAll("Door", "Floor", "Light");
        Expose("Hut", Materials, "Wall", "Door");
        MakeGroup("Hut");
        Container("Yard");
        editor.Place("Hut", "Shed");
        Expose("Yard", Materials, "Shed");
        editor.Find("Yard").GetComponent<ExposeFragment>()!.BindingAttribute.Value.CompositeBindings[0].Bindings.Add(
            new() { Guid = GuidOf("Shed"), AttributeId = "connector_0_offer" });
        MakeGroup("Yard");
        var stored = OpenWithStored(@"000000c1:\\Floor=FloorAlt\\pLight=Finish");
        Assert.Equal(["FloorAlt", "FloorAlt"], PaintOf("Yard"));

        Builder.SaveLevel();
        Assert.Equal(stored, File.ReadAllText(editor.BlockFile));
    }

    /// <summary>The author can paint a group through the value that it offers or through its own list of materials.</summary>
    [Fact]
    public void AGroupStaysAsItWasPaintedLast()
    {
        BuildHutOfTwoColors();
        Container("Yard");
        editor.Place("Hut", "Shed");
        Expose("Yard", Materials, "Shed");
        MakeGroup("Yard");
        foreach (var group in new[] { "Hut", "Yard" })
        {
            Pick(group, "Light");
            PaintAll(group, "Rose", "Medium");
        }

        editor.SaveAndReopen();
        Assert.Equal(["Medium", "Light"], PaintOf("Hut"));
        Assert.Equal(["Medium", "Light"], PaintOf("Yard"));
    }

    [Fact]
    public void TheInspectorShowsWhatAGroupOffersAsItIsPainted()
    {
        BuildHutOfTwoColors();
        Pick("Hut", "Light");
        editor.Select("Hut");
        PaintAll("Hut", "Rose", "Medium");
        Assert.Equal("Medium", BuilderUi.Instance.GetComponentsInChildren<LevelMaterialsField>()[^1].Value[0].Name);
    }

    /// <summary>Nothing is logged, neither for materials that only one of the blocks has, nor for values no longer offered.</summary>
    [Fact]
    public void WhatAGroupOffersMayFitOneKindOfBlockOrNone()
    {
        Container("Shop", "Wall");
        editor.Select("Shop");
        editor.Place("Fan", "Blower");
        Expose("Shop", Materials, "Wall", "Blower");
        MakeGroup("Shop");
        Container("Stairs", "Post");
        editor.Select("Stairs");
        editor.Place("internal_Hidden Step", "Step");
        MakeGroup("Stairs");
        editor.SaveAndReopen();

        editor.Choose("Stairs", "Edit");
        editor.Select("Step");
        Builder.DeletePrefab();
        Builder.SaveCurrentSection();
        GoBack();
        editor.SaveAndReopen();
        Assert.Null(editor.Find("Stairs").GetComponent<ConnectorFragment>());
    }

    [Fact]
    public void ASoundThatAPadStartsHasACard()
    {
        editor.Place("Trigger", "Pad");
        var bell = editor.Place("Block", "Bell");
        Builder.PrefabProvider.AddFragment(bell, BlockFragment.DynamicComopnents["soundclip"]);
        EditorRun.Attribute(bell, "soundclip_0_play").Value =
            editor.Find("Pad").GetComponent<TriggerBlockFragment>()!.Triggers.First(trigger => trigger.Name == "OnEnter");
        editor.Select("Bell");
        Builder.CreateBlock();

        var card = Builder.PrefabProvider.AllPrefabIds.Single(id => id.StartsWith("Bell"));
        Builder.PrefabProvider.CreatePrefabFromId(card, placeholder: true);
        Assert.Equal("Pad", ((ITrigger)EditorRun.Attribute(editor.Place(card), "soundclip_0_play").Value!).Component!.SceneObject.Name);
    }

    [Fact]
    public void TheMarksOfASingleBlockStayOnItsCard()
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
    public void NoCardPutsAGroupIntoItself()
    {
        Container("Tower", "Brick");
        MakeGroup("Tower");
        editor.Find("Tower").Name = "Leaning Tower";
        Builder.CreateBlock();
        Assert.Equal(["Leaning Tower", "Tower"], Towers());

        editor.Choose("Tower", "Edit");
        Assert.Empty(Towers());

        IEnumerable<string> Towers() =>
            Builder.PrefabProvider.AvailablePrefabCards.Select(card => card.Name).Where(name => name.EndsWith("Tower")).Order();
    }

    [Fact]
    public void TheCardOfAPlacedGroupFollowsThatWhenItIsShared()
    {
        Container("Tower", "Brick");
        MakeGroup("Tower");
        editor.Find("Tower").Name = "Leaning Tower";
        Builder.CreateBlock();
        editor.Choose("Tower", "Create Global Block");
        editor.SaveAndReopen();

        var card = Builder.PrefabProvider.AvailablePrefabCards.Single(card => card.Name == "Leaning Tower");
        Assert.Equal(1, editor.Place(card.Key).Transform.ChildCount);
    }

    [Fact]
    public void TheScriptOfAGroupIsEditedWhereTheGroupHasIt()
    {
        var scripts = Directory.CreateDirectory(Path.Combine(Builder.Level!.Path!, "scripts")).FullName;
        File.WriteAllText(Path.Combine(scripts, "door.json"), """{ "Nodes": [] }""");
        Container("Gate", "Bar");
        MakeGroup("Gate");
        editor.Choose("Gate", "Create Custom Resource");
        editor.Choose("Gate", "Edit");
        Builder.PrefabProvider.AddFragment(editor.Find("Bar"), ScriptGraphFragment.FromGraph("door"));
        Builder.SaveLevel();
        editor.Find("Bar").GetComponent<ScriptGraphFragment>()!.Actions.Single().Action();
        Assert.Equal(new(Path.Combine(Builder.CurrentBlockGroup!.Path!, "scripts"), "door"), GraphEditor.GraphEditorContext);
    }

    [Fact]
    public void AnOfferedValueStillReachesAllCopiesAfterOneWasUnpacked()
    {
        BuildTownOfTwoHuts();
        Builder.PrefabProvider.AddFragment(editor.Find("Town"), ExposeFragment.Add);
        var wall = editor.Find("First").GetComponentInChildren<ProceduralBlock>()!.SceneObject;
        Offer("Town", "block_0_height", wall.GetComponent<BlockContext>()!.BlockGuidManager!.GetGuid(wall)!);
        Unpack("First");
        MakeGroup("Town");

        Offered("Town").Value = 5f;
        editor.SaveAndReopen();
        Assert.Equal([5, 5], Heights("Town"));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void ATeleportStillLeadsToWhatBecameACard(bool isGroup)
    {
        var teleport = editor.Place("Teleport", "Way");
        var landing = isGroup ? Container("Landing", "Post") : editor.Place("Block", "Landing");
        EditorRun.Attribute(teleport, Destination).Value = landing;
        MakeGroup("Landing");
        Assert.Same(editor.Find("Landing"), EditorRun.Attribute(editor.Find("Way"), Destination).Value);
    }

    [Fact]
    public void AGroupPassesOnWhatOneInItOffersAlsoBesideAGridOfThose()
    {
        Container("Hut");
        editor.Place("Teleport", "Way");
        Expose("Hut", Destination, "Way");
        MakeGroup("Hut");
        Container("Yard");
        var grid = editor.Place("Grid");
        var shed = editor.Place("Hut", "Shed");
        Offered("Shed").Value = editor.Find("Start");
        EditorRun.Attribute(grid, "gridzone_0_pattern").Value = new SceneObject?[] { shed };
        EditorRun.Attribute(grid, "gridzone_0_size").Value = Vector2.One;

        MakeGroup("Yard");
        Assert.Same(editor.Find("Start"), Offered("Yard").Value);
    }

    [Fact]
    public void ALiftThatStartsWhenItIsEnteredGoesIntoItsGroupAsAWhole()
    {
        Container("Lift", "Floor").Transform.LocalEulerAngles = new Vector3(0, 90, 0);
        editor.Find("Lift").Transform.Position = Vector3.Up;
        editor.Place("Trigger", "Pad");
        StartBy("Lift", "Pad");
        MakeGroup("Lift");

        Assert.True(editor.Find("Lift").GetComponent<Block>()!.Group);
        var lift = editor.Find("Lift").GetComponentInChildren<MoveFragment>()!;
        Assert.Equal("Pad", Starter(lift.SceneObject)?.Name);
        Assert.Equal((Vector3.Up, new Vector3(0, 90, 0)), (lift.Transform.Position, lift.Transform.EulerAngles));
    }

    [Theory]
    [InlineData(GoogleIcons.clear, false)]
    [InlineData(GoogleIcons.delete, true)]
    public void ConnectionsThatAGroupCannotKeepAreOnlyCutWhenTheAuthorAgrees(string answer, bool isMade)
    {
        editor.Place("Trigger", "Pad");
        Container("Gate", "Bar");
        StartBy("Bar", "Pad");
        editor.Select("Gate");
        Builder.CreateBlock();

        var user = new User(editor.Host);
        Assert.Contains(user.Texts, text => text.Contains("Bar - Start - Pad", StringComparison.OrdinalIgnoreCase));
        user.Click(answer);
        Assert.Equal(isMade ? "Gate" : LevelBlockSource.RootId, Builder.Section);
        Assert.Equal(isMade ? null : "Pad", Starter(editor.Find("Bar"))?.Name);
    }
}
