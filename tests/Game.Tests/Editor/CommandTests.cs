/*
 * Runs the editor's commands on a real level: placing, copying, grouping, unpacking, sharing and
 * deleting blocks. Many tests save and reopen the level, because references between blocks must
 * survive that, and then look the blocks up again by name. Place leaves the new block selected,
 * and the next command acts on that selection, so the order of calls matters. When a test ends,
 * Dispose also fails it if the editor has logged anything.
 */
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
        // Read before the editor is disposed, but asserted afterwards, so that a failure can't
        // keep the editor from being disposed.
        var errors = Builder.Logger.Logs.Select(log => log.Message).ToList();
        editor.Dispose();
        Assert.Empty(errors);
    }

    /// <summary>
    /// The attribute can hold a component or a scene object. Both are reduced to the scene object,
    /// so that tests can compare them, and an empty attribute gives null.
    /// </summary>
    private static SceneObject? DestinationOf(SceneObject teleport) =>
        EditorRun.Attribute(teleport, Destination).Value switch { Component part => part.SceneObject, var other => (SceneObject?)other };

    private SceneObject PlaceTeleport(string name, SceneObject to)
    {
        var teleport = editor.Place("Teleport", name);
        EditorRun.Attribute(teleport, Destination).Value = to;
        return teleport;
    }

    /// <summary>Places a container with a block "Landing" and a teleport "Door" to it, in this order.</summary>
    private SceneObject PlaceLandingAndDoor(string container)
    {
        Builder.SelectedPrefab.Value = null;
        Builder.CreateContainer();
        editor.Selected!.Name = container;
        // The argument is evaluated first, so "Landing" becomes child 0 and "Door" child 1. Tests
        // rely on this order.
        PlaceTeleport("Door", editor.Place("Block", "Landing"));
        return editor.Select(container);
    }

    /// <summary>
    /// Creating a group from a container opens the group, so this goes back to the level and
    /// selects the group that has replaced the container there.
    /// </summary>
    private void MakeGroupOfLandingAndDoor(string name)
    {
        PlaceLandingAndDoor(name);
        Builder.CreateBlock();
        Builder.LoadPrevious();
        editor.Select(name);
    }

    private List<string> CardIds() => [.. Builder.PrefabProvider.AvailablePrefabCards.Select(card => card.Key)];

    private string MenuOf(string card) => string.Join(
        ", ", Builder.PrefabProvider.AvailablePrefabCards.First(data => data.Key == card).Options.Select(option => option.Text));

    [Fact]
    public void A_block_lands_beside_a_block_and_inside_a_container()
    {
        var block = editor.Selected!;
        Assert.Equal(("Block", "Base"), (block.Name, block.Transform.Parent!.Name));

        var finish = editor.Place("Finish").Transform;
        Assert.Same(block.Transform.Parent, finish.Parent);
        // The new block takes the position of the selected one but not its scale, which is (4,
        // 100, 4) for the first block of a level.
        Assert.Equal((block.Transform.LocalPosition, Vector3.One), (finish.LocalPosition, finish.LocalScale));

        var group = editor.Place(Block.ContainerTemplate, "Group");
        // "Group" is a selected container, so the disc goes into it rather than beside it.
        Assert.Same(group.Transform, editor.Place("Disc").Transform.Parent);
        editor.SaveAndReopen();
        Assert.Equal("Group", editor.Find("Disc").Transform.Parent!.Name);
    }

    [Fact]
    public void Blocks_in_a_container_follow_its_scale()
    {
        const float windLength = 6;
        var scale = new Vector3(2, 1, 3);
        var group = editor.Place(Block.ContainerTemplate, "Group");
        var strip = editor.Place("SpeedStrip");
        var wind = editor.Place("Fan").GetComponentInChildren<ParticleSystem>()!;

        // Set after the blocks were placed, so they have to react to a change of their parent.
        EditorRun.Attribute(group, "transform_0_scale").Value = scale;

        // The pattern repeats on the longer strip instead of stretching.
        Assert.Equal(new Vector2(scale.x, scale.z), strip.GetComponent<MeshFilter>()!.SharedMesh!.Uv[1]);
        // Lifetime times speed is how far a particle flies: 6 at normal size, so 12 at an x scale
        // of 2.
        Assert.Equal(windLength * scale.x, wind.Lifetime * wind.Speed, 3);
    }

    [Theory]
    [InlineData("Curve")]
    [InlineData("Disc")]
    public void A_stretched_block_has_the_same_pattern_after_reopening(string id)
    {
        EditorRun.Attribute(editor.Place(id, "Stretched"), "transform_0_scale").Value = new Vector3(3, 1, 2);
        var uv = Pattern();
        editor.SaveAndReopen();
        Assert.Equal(Pattern(), uv);

        // Searches again on each call, because reopening replaces the scene objects.
        Vector2[] Pattern() => editor.Find("Stretched").GetComponent<MeshFilter>()!.SharedMesh!.Uv;
    }

    [Fact]
    public void A_copy_refers_to_its_own_parts_and_still_to_blocks_outside()
    {
        var pair = PlaceLandingAndDoor("Pair");
        // The container is selected, so this teleport goes into it, and the next one lands beside
        // this one. The pair then holds all three cases: a reference to a part, to a block outside
        // and to the pair itself.
        PlaceTeleport("Way Out", editor.Find("Start"));
        PlaceTeleport("Way Round", pair);
        editor.Select("Pair");
        Builder.DuplicatePrefab();
        editor.Selected!.Name = "Copy";
        editor.SaveAndReopen();

        var parts = editor.Find("Copy").Transform.Children().ConvertAll(part => part.SceneObject);
        var landing = parts[0];
        var teleports = parts.Skip(1); // "Door", "Way Out" and "Way Round"
        // "Door" leads to the copied landing and "Way Round" to the copy, but "Way Out" still to
        // the one "Start" of the level.
        Assert.Equal([landing, editor.Find("Start"), editor.Find("Copy")], teleports.Select(DestinationOf));
        // Copied blocks need new ids. With shared ones, a saved reference couldn't tell the copy
        // from its model.
        Assert.Distinct(Builder.CurrentSnapshot().AllChildren.Select(node => node.Item.GUID));
    }

    [Fact]
    public void A_group_made_of_a_container_keeps_its_behaviour_and_cannot_hold_itself()
    {
        MakeGroupOfLandingAndDoor("Inner");
        var outer = PlaceLandingAndDoor("Outer");
        outer.Transform.Position = Vector3.Up;
        BlockFragment.DynamicComopnents["rotate"](outer);
        // "Outer" is still selected, so the inner group becomes part of it.
        editor.Place("Inner");
        editor.Select("Outer");
        Builder.CreateBlock();
        // The new group is open now, one step below the level it was made in.
        Assert.Equal(["Misc", "New Level", "Outer"], Builder.BreadCrumpts.Value);
        Assert.Contains("Inner", CardIds());

        // When the inner group is reopened, the palette offers neither that group nor what contains it.
        editor.Choose("Inner", "Edit");
        Builder.Reload();
        Assert.Empty(CardIds().Intersect(["Inner", "Outer", "root"]));

        // Back to the outer group, and from there to the level.
        Builder.LoadPrevious();
        Assert.Equal("Outer", Builder.Section);
        Builder.LoadPrevious();
        Assert.True(Builder.IsRoot);

        // The container was replaced by the group, which rotates in the same place.
        var placed = Builder.CurrentSnapshot().Children[^1].Item;
        Assert.True(placed.Group);
        // The rotation was added to the container, and has to move to the placed group instead of
        // getting lost in the replacement.
        Assert.Contains(placed.Attributes.Keys, key => key.StartsWith("rotate_"));
        Assert.Equal(Vector3.Up, editor.Find("Outer").Transform.Position);
    }

    [Fact]
    public void The_card_of_a_single_block_cannot_be_opened_and_places_it_unscaled()
    {
        editor.Selected!.Name = "Pillar";
        Builder.CreateBlock();
        Assert.True(Builder.IsRoot); // A group would be open now.

        // The first block of a new level is 100 deep, and stays as it is.
        Assert.Equal(new Vector3(4, 100, 4), editor.Selected!.Transform.LocalScale);

        var card = CardIds().Single(id => id.StartsWith("Pillar"));
        Assert.Equal("Favorite, Hide, Delete", MenuOf(card)); // without "Edit"
        // The scale belongs to the placed block, not to the card: the pillar keeps (4, 100, 4),
        // while a new one starts at 1.
        Assert.Equal(Vector3.One, editor.Place(card).Transform.LocalScale);
    }

    [Fact]
    public void Two_unpacked_copies_keep_all_references()
    {
        MakeGroupOfLandingAndDoor("Pair");
        var second = editor.Place("Pair");
        PlaceTeleport("From Outside", second);
        // FindAll returns a finished list, so unpacking can change the level while the loop runs.
        foreach (var group in Builder.AllPrefabs.FindAll(block => block.Name == "Pair"))
            Builder.DeconstructSection(group.GetComponent<Block>()!);
        editor.SaveAndReopen();

        // In the order of the copies.
        var doors = Builder.AllPrefabs.FindAll(block => block.Name == "Door");
        Assert.Equal(2, doors.Count);
        // A door and its landing must share a parent. If the copies were mixed up, a door would
        // lead into the other copy.
        Assert.All(doors, door => Assert.Same(door.Transform.Parent, DestinationOf(door)!.Transform.Parent));
        // The teleport referred to the second group as a whole, and now refers to the container
        // that took its place.
        Assert.Same(doors[1].Transform.Parent!.SceneObject, DestinationOf(editor.Find("From Outside")));
    }

    [Fact]
    public void The_tiles_of_a_grid_are_not_listed_as_blocks()
    {
        PlaceLandingAndDoor("Yard");
        var grid = editor.Place("Grid");
        // The grid fills its tiles with copies of "Landing". They have the same name, so the
        // search below would find more than one if tiles were listed.
        EditorRun.Attribute(grid, "gridzone_0_pattern").Value = new SceneObject?[] { editor.Find("Landing") };
        EditorRun.Attribute(grid, "gridzone_0_size").Value = new Vector2(2, 2);
        Assert.Single(Builder.AllPrefabs, block => block.Name == "Landing");

        editor.Select("Yard");
        Builder.CreateBlock();
        Builder.LoadPrevious();
        // Checks the same after packing and unpacking, where a tile could have been stored as a
        // block of its own.
        Builder.DeconstructSection(editor.Select("Yard").GetComponent<Block>()!);
        Assert.Single(Builder.AllPrefabs, block => block.Name == "Landing");
    }

    [Fact]
    public void A_shared_group_stays_in_the_level_and_has_its_own_menu_and_backups()
    {
        MakeGroupOfLandingAndDoor("Pair");
        Assert.Equal("Favorite, Hide, Edit, Create Global Block, Create Custom Resource, Delete", MenuOf("Pair"));
        Builder.backup.Save();

        // A group can also be shared when it has its own files.
        editor.Choose("Pair", "Create Custom Resource");
        editor.Choose("Pair", "Create Global Block");
        // Sharing leaves no unsaved change behind, although the level now refers to the group
        // differently.
        Assert.False(Builder.isUnsaveChanged());
        editor.SaveAndReopen();
        // "Landing" and "Door" are still there, so the reopened level has found the shared group.
        Assert.Equal(2, editor.Find("Pair").Transform.ChildCount);

        editor.Choose("user_Pair", "Favorite");
        Assert.Equal("Unfavorite, Hide, Edit, Copy Global block to this Level, Delete", MenuOf("user_Pair"));

        // The backup above is the level's.
        editor.Choose("user_Pair", "Edit");
        // A shared group opens on its own, not as a step below the level.
        Assert.Equal(["Pair"], Builder.BreadCrumpts.Value);
        Assert.Empty(Builder.backup.Revisions);
    }

    [Theory]
    [InlineData("rigidbody")]
    [InlineData("move")]
    public void A_lamp_shines_but_does_not_move_in_the_editor(string added)
    {
        var lamp = editor.Place("Light", "Lamp");
        editor.Builder.PrefabProvider.AddFragment(lamp, BlockFragment.DynamicComopnents[added]);
        // Gives the lamp a way to go, so that standing still proves that the movement is off in
        // the editor.
        if (added == "move") EditorRun.Attribute(lamp, "move_0_distance").Value = new Vector3(3, 0, 0);
        var position = lamp.Transform.Position;
        editor.Host.Step(0.5f);

        Assert.Equal((true, position), (lamp.GetComponent<Light>()!.Enabled, lamp.Transform.Position));
    }

    [Fact]
    public void Editing_handles_are_neither_saved_copied_nor_listed()
    {
        // Has a handler but no block, like a handle that a block shows for editing.
        var point = new SceneObject("Point", editor.Find("Base").Transform);
        var handler = point.AddComponent<GameObjectEditorHandler>();
        handler.Selecatable = true;
        // DeletePrefab leaves the removal to this callback. The point is gone afterwards, and the
        // level still counts as unchanged.
        handler.OnDelete = () => EngineObject.DestroyNow(point);
        Builder.SelectedPrefab.Value = point;
        Builder.DuplicatePrefab();
        Assert.False(Builder.isUnsaveChanged());
        Assert.DoesNotContain(point, Builder.AllPrefabs);

        Builder.DeletePrefab();
        Assert.False(point.IsAlive || Builder.isUnsaveChanged());
    }

    [Fact]
    public void Blocks_show_a_material_whose_shader_was_changed()
    {
        var materials = Builder.ResourceManager.MaterialProvider;
        var floor = materials.LevelMaterials.First(record => record.Name == "Floor");
        floor.Shader = Material.Unlit;
        materials.Apply(floor);
        var maps = editor.Find("Block").GetComponent<RendererFragment>()!.Materials.Value;
        // Compares the instances: the block must use the very material that the provider returns
        // after the change, not an equal or outdated one.
        Assert.Same(materials.GetMaterial("Floor"), maps.First(map => map.Key == "Floor").Material);
    }

    [Fact]
    public void Following_groups_ends_even_if_one_is_missing_or_contains_itself()
    {
        var definitions = Builder.PrefabProvider.BlockProvider;
        // "A" contains "B" and "B" contains "A", so a search that doesn't remember where it has
        // been would never end.
        definitions.CreateBlock("A", TreeOfGroups("B", "Gone")); // There is no group "Gone".
        definitions.CreateBlock("B", TreeOfGroups("A"));
        var groups = Builder.PrefabProvider.PrefabManipulation;

        // Missing groups are returned twice, which does no harm.
        Assert.Equal(["Gone", "Gone"], groups.GroupDependencies(TreeOfGroups("Gone")));
        // Following the circle, "A" is also a parent of itself. The result is sorted here, so the
        // test doesn't depend on its order.
        Assert.Equal(["A", "B"], groups.GetGroupParents("A").Order());

        // Each group follows its content. Unpacked groups have no id any more; the "A" inside "B" and the missing "Gone" keep theirs.
        var unpacked = groups.ImportLocalDependencies(TreeOfGroups("A")).AllChildren;
        // Unpacking "A" brings in "B" and "Gone", and unpacking "B" brings in another "A". That
        // one stays packed, which ends the circle.
        Assert.Equal([("A", "A"), ("B", null), ("Gone", "Gone"), ("A", null)], unpacked.Select(node => (node.Item.Name, node.Item.ID)));
        // Unpacking clears ids only in its result. The stored definition of "A" still refers to
        // "B".
        Assert.Equal("B", definitions.Get("A")!.Block!.Children[0].Item.ID);

        static TreeNode<SerializedBlock> TreeOfGroups(params string[] ids) =>
            new(null, [.. ids.Select(id => new TreeNode<SerializedBlock>(new SerializedBlock { Name = id, ID = id, Group = true }))]);
    }
}
