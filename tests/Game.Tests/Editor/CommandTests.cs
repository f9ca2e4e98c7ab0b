using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Editor;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

public sealed class CommandTests : IDisposable
{
    private const string Destination = "teleport_0_destination";

    private readonly EditorRun editor = new();

    private BuilderManager Builder => editor.Builder;

    public void Dispose()
    {
        var errors = Builder.Logger.Logs.Select(log => log.Message).ToList();
        editor.Dispose();
        Assert.Empty(errors);
    }

    private static SceneObject? Target(SceneObject teleport) =>
        EditorRun.Attribute(teleport, Destination).Value switch { Component part => part.SceneObject, var other => (SceneObject?)other };

    private SceneObject Teleport(string name, SceneObject to)
    {
        var teleport = editor.Place("Teleport", name);
        EditorRun.Attribute(teleport, Destination).Value = to;
        return teleport;
    }

    /// <summary>A container with a block and a teleport to it.</summary>
    private SceneObject Pair(string name)
    {
        Builder.SelectedPrefab.Value = null;
        Builder.CreateContainer();
        editor.Selected!.Name = name;
        Teleport("Door", editor.Place("Block", "Landing"));
        return editor.Select(name);
    }

    private void MakeGroup(string name)
    {
        Pair(name);
        Builder.CreateBlock();
        Builder.LoadPrevious();
        editor.Select(name);
    }

    private List<string> Cards() => [.. Builder.PrefabProvider.AvailablePrefabCards.Select(card => card.Key)];

    private string Options(string card) => string.Join(
        ", ", Builder.PrefabProvider.AvailablePrefabCards.First(data => data.Key == card).Options.Select(option => option.Text));

    [Fact]
    public void ABlockLandsBesideABlockAndInsideAContainer()
    {
        var block = editor.Selected!;
        Assert.Equal(("Block", "Base"), (block.Name, block.Transform.Parent!.Name));

        var finish = editor.Place("Finish").Transform;
        Assert.Same(block.Transform.Parent, finish.Parent);
        Assert.Equal((block.Transform.LocalPosition, Vector3.One), (finish.LocalPosition, finish.LocalScale));

        var group = editor.Place(Block.ContainerTemplate, "Group");
        Assert.Same(group.Transform, editor.Place("Disc").Transform.Parent);
        editor.SaveAndReopen();
        Assert.Equal("Group", editor.Find("Disc").Transform.Parent!.Name);
    }

    [Fact]
    public void WhatWasPlacedInAContainerFollowsItsScale()
    {
        var group = editor.Place(Block.ContainerTemplate, "Group");
        var strip = editor.Place("SpeedStrip");
        var wind = editor.Place("Fan").GetComponentInChildren<ParticleSystem>()!;
        EditorRun.Attribute(group, "transform_0_scale").Value = new Vector3(2, 1, 3);
        Assert.Equal(new Vector2(2, 3), strip.GetComponent<MeshFilter>()!.SharedMesh!.Uv[1]);
        Assert.Equal(12, wind.Lifetime * wind.Speed, 3);
    }

    [Theory]
    [InlineData("Curve")]
    [InlineData("Disc")]
    public void AStretchedBlockHasThePatternThatTheNextOpeningShows(string id)
    {
        EditorRun.Attribute(editor.Place(id, "Stretched"), "transform_0_scale").Value = new Vector3(3, 1, 2);
        var uv = Pattern();
        editor.SaveAndReopen();
        Assert.Equal(Pattern(), uv);

        Vector2[] Pattern() => editor.Find("Stretched").GetComponent<MeshFilter>()!.SharedMesh!.Uv;
    }

    [Fact]
    public void ACopyRefersToItsOwnPartsAndStillToBlocksOutside()
    {
        var pair = Pair("Pair");
        Teleport("Way Out", editor.Find("Start"));
        Teleport("Way Round", pair);
        editor.Select("Pair");
        Builder.DuplicatePrefab();
        editor.Selected!.Name = "Copy";
        editor.SaveAndReopen();

        var parts = editor.Find("Copy").Transform.Children().ConvertAll(part => part.SceneObject);
        Assert.Equal([parts[0], editor.Find("Start"), editor.Find("Copy")], parts.Skip(1).Select(Target));
        Assert.Distinct(Builder.CurrentSnapshot().AllChildren.Select(node => node.Item.GUID));
    }

    [Fact]
    public void AContainerBecomesAGroupThatOpensAndCannotHoldItself()
    {
        MakeGroup("Inner");
        var outer = Pair("Outer");
        outer.Transform.Position = Vector3.Up;
        BlockFragment.DynamicComopnents["rotate"](outer);
        editor.Place("Inner");
        editor.Select("Outer");
        Builder.CreateBlock();
        Assert.Equal(["Misc", "New Level", "Outer"], Builder.BreadCrumpts.Value);
        Assert.Contains("Inner", Cards());

        editor.Choose("Inner", "Edit");
        Builder.Reload();
        Assert.Empty(Cards().Intersect(["Inner", "Outer", "root"]));

        Builder.LoadPrevious();
        Assert.Equal("Outer", Builder.Section);
        Builder.LoadPrevious();
        var placed = Builder.CurrentSnapshot().Children[^1].Item;
        Assert.True(Builder.IsRoot && placed.Group && placed.Attributes.Keys.Any(key => key.StartsWith("rotate_")));
        Assert.Equal(Vector3.Up, editor.Find("Outer").Transform.Position);
    }

    [Fact]
    public void ASingleBlockBecomesADefinitionWithoutItsPlace()
    {
        editor.Selected!.Name = "Pillar";
        Builder.CreateBlock();
        Assert.True(Builder.IsRoot);
        Assert.Equal(new Vector3(4, 100, 4), editor.Selected!.Transform.LocalScale);

        var card = Cards().Single(id => id.StartsWith("Pillar"));
        Assert.Equal("Favorite, Hide, Delete", Options(card));
        Assert.Equal(Vector3.One, editor.Place(card).Transform.LocalScale);
    }

    [Fact]
    public void TwoUnpackedCopiesKeepAllReferences()
    {
        MakeGroup("Pair");
        var second = editor.Place("Pair");
        Teleport("From Outside", second);
        foreach (var group in Builder.AllPrefabs.FindAll(block => block.Name == "Pair"))
            Builder.DeconstructSection(group.GetComponent<Block>()!);
        editor.SaveAndReopen();

        var doors = Builder.AllPrefabs.FindAll(block => block.Name == "Door");
        Assert.Equal(2, doors.Count);
        Assert.All(doors, door => Assert.Same(door.Transform.Parent, Target(door)!.Transform.Parent));
        Assert.Same(doors[1].Transform.Parent!.SceneObject, Target(editor.Find("From Outside")));
    }

    [Fact]
    public void TheTilesOfAGridAreNoBlocks()
    {
        Pair("Yard");
        var grid = editor.Place("Grid");
        EditorRun.Attribute(grid, "gridzone_0_pattern").Value = new SceneObject?[] { editor.Find("Landing") };
        EditorRun.Attribute(grid, "gridzone_0_size").Value = new Vector2(2, 2);
        Assert.Single(Builder.AllPrefabs, block => block.Name == "Landing");

        editor.Select("Yard");
        Builder.CreateBlock();
        Builder.LoadPrevious();
        Builder.DeconstructSection(editor.Select("Yard").GetComponent<Block>()!);
        Assert.Single(Builder.AllPrefabs, block => block.Name == "Landing");
    }

    [Fact]
    public void AGroupThatBecomesGlobalStaysInTheLevel()
    {
        MakeGroup("Pair");
        Assert.Equal("Favorite, Hide, Edit, Create Global Block, Create Custom Resource, Delete", Options("Pair"));
        Builder.backup.Save();
        editor.Choose("Pair", "Create Custom Resource");
        editor.Choose("Pair", "Create Global Block");
        Assert.False(Builder.isUnsaveChanged());
        editor.SaveAndReopen();
        Assert.Equal(2, editor.Find("Pair").Transform.ChildCount);

        editor.Choose("user_Pair", "Favorite");
        Assert.Equal("Unfavorite, Hide, Edit, Copy Global block to this Level, Delete", Options("user_Pair"));
        editor.Choose("user_Pair", "Edit");
        Assert.Equal(["Pair"], Builder.BreadCrumpts.Value);
        Assert.Empty(Builder.backup.Revisions);
    }

    [Theory]
    [InlineData("rigidbody")]
    [InlineData("move")]
    public void ALampShinesInTheEditorButGoesNowhere(string added)
    {
        var lamp = editor.Place("Light", "Lamp");
        editor.Builder.PrefabProvider.AddFragment(lamp, BlockFragment.DynamicComopnents[added]);
        if (added == "move") EditorRun.Attribute(lamp, "move_0_distance").Value = new Vector3(3, 0, 0);
        var position = lamp.Transform.Position;
        editor.Host.Step(0.5f);

        Assert.Equal((true, position), (lamp.GetComponent<Light>()!.Enabled, lamp.Transform.Position));
    }

    [Fact]
    public void WhatOnlyHelpsEditingIsNeitherSavedCopiedNorListed()
    {
        var point = new SceneObject("Point", editor.Find("Base").Transform);
        var handler = point.AddComponent<GameObjectEditorHandler>();
        handler.Selecatable = true;
        handler.OnDelete = () => EngineObject.DestroyNow(point);
        Builder.SelectedPrefab.Value = point;
        Builder.DuplicatePrefab();
        Assert.False(Builder.isUnsaveChanged());
        Assert.DoesNotContain(point, Builder.AllPrefabs);

        Builder.DeletePrefab();
        Assert.False(point.IsAlive || Builder.isUnsaveChanged());
    }

    [Fact]
    public void BlocksKnowAMaterialAfterItsShaderChanged()
    {
        var materials = Builder.ResourceManager.MaterialProvider;
        var floor = materials.LevelMaterials.First(record => record.Name == "Floor");
        floor.Shader = Material.Unlit;
        materials.Apply(floor);
        var maps = editor.Find("Block").GetComponent<RendererFragment>()!.Materials.Value;
        Assert.Same(materials.GetMaterial("Floor"), maps.First(map => map.Key == "Floor").Material);
    }

    [Fact]
    public void WalksThroughGroupsEndAlsoWhenOneHoldsItselfOrIsMissing()
    {
        var blocks = Builder.PrefabProvider.BlockProvider;
        blocks.CreateBlock("A", Tree("B", "Gone"));
        blocks.CreateBlock("B", Tree("A"));
        var walks = Builder.PrefabProvider.PrefabManipulation;
        Assert.Equal(["Gone", "Gone"], walks.GroupDependencies(Tree("Gone")));
        Assert.Equal(["A", "B"], walks.GetGroupParents("A").Order());

        var inlined = walks.ImportLocalDependencies(Tree("A")).AllChildren.Select(node => $"{node.Item.Name}={node.Item.ID}");
        Assert.Equal(["A=A", "B=", "Gone=Gone", "A="], inlined);
        Assert.Equal("B", blocks.Get("A")!.Block!.Children[0].Item.ID);

        static TreeNode<SerializedBlock> Tree(params string[] groups) =>
            new(null, [.. groups.Select(id => new TreeNode<SerializedBlock>(new SerializedBlock { Name = id, ID = id, Group = true }))]);
    }
}
