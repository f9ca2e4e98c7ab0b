/*
 * Checks how blocks are found, created, saved, shared and removed across the templates, the
 * level's own folder and shared folders. Each test writes block.json files into two temporary
 * places, the example level and the shared folder, and then makes a catalogue that reads them. The
 * shared sources are passed as pairs of a prefix and a storage, and the prefix becomes part of the
 * ids, as in "user_Gate". Many tests then look at the files as well as the catalogue, because a
 * failed operation has to leave both as they were. Files are mostly written before the catalogue
 * is made, since a source sees later changes only when it reloads.
 */
using Rollendra.Engine.App;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Blocks;

public sealed class BlockSourceTests : IDisposable
{
    /// <summary>
    /// Has no "IsGroup", so it is loaded as a basic block instead of a group.
    /// </summary>
    private const string Single = """{ "Block": { "Item": { "ID": "Block", "Attributes": { "block_0_height": "2" } } } }""";
    private static readonly string group = GroupWith(""" "Name": "One", "ID": "Block" """);

    private readonly TemporaryFolder shared = new();

    /// <summary>The example has a group "Bridge" and the materials "Floor", "FloorAlt" and "Medium".</summary>
    private readonly TestLevel level = new("Example");

    public void Dispose()
    {
        level.Dispose();
        shared.Dispose();
    }

    /// <param name="members">Further members of the file, each followed by a comma.</param>
    private static string GroupWith(string item, string members = "") =>
        $$"""{ {{members}} "IsGroup": true, "Block": { "Children": [ { "Item": { {{item}} } } ] } }""";

    /// <summary>
    /// Makes the root even if no blocks are named, so that a test can begin with an empty source.
    /// Blocks that were put there earlier stay, unless they are named again.
    /// </summary>
    private JsonFileStorage Shared(string folder, params string[] blocks)
    {
        var storage = new JsonFileStorage(shared[folder]);
        Directory.CreateDirectory(storage.Root);
        foreach (var block in blocks) Put(folder, block, group);
        return storage;
    }

    private void Put(string folder, string block, string content)
    {
        Directory.CreateDirectory(shared[$"{folder}/{block}"]);
        File.WriteAllText(shared[$"{folder}/{block}/block.json"], content);
    }

    /// <summary>
    /// The root has no item of its own. The content of a group begins with the root's children.
    /// </summary>
    private static TreeNode<SerializedBlock> Tree(string name = "One") =>
        new(null, [new(new SerializedBlock { Name = name, ID = "Block" })]);

    [Fact]
    public void Ids_are_found_in_templates_then_the_level_then_shared_blocks()
    {
        LoggedErrors.Expect("[broken]");
        // "user_Gate" is deliberately both a folder of the level and the id of the shared "Gate",
        // to show which of them wins.
        level.With("blocks/user_Gate/block.json", group).With("blocks/my tile/block.json", Single).With("blocks/broken/block.json", "{}");
        var catalogue = level.Catalogue(("internal", Shared("internal", "Gate")), ("user", Shared("user", "Gate", "Lift")));

        // The template's id is "Block", so the search ignores case.
        Assert.Equal(BlockSourceType.BuildIn, catalogue.Get("block")!.BlockSourceType);
        Assert.Equal(BlockSourceType.Level, catalogue.Get("user_Gate")!.BlockSourceType);

        // Without a prefix, the game's own blocks are found first.
        Assert.Equal("internal_Gate", catalogue.Get("_gate")!.Id);
        Assert.Equal("user_Lift", catalogue.Get("_Lift")!.Id);

        // A block that isn't a group is found by its id only, which ends in 16 random digits. A damaged one is left out.
        Assert.Null(catalogue.Get("my tile"));
        var idLength = "my tile".Length + 16;
        Assert.Contains(catalogue.Definitions, block => block.Name == "My Tile" && block.Id.Length == idLength);
        Assert.Equal(["Unable to load local block [broken]"], level.Messages);
    }

    /// <summary>If a group had the name of a template, or of the level's "root", the game would find that instead of the group.</summary>
    [Theory]
    [InlineData("Start", "Start (1)")]
    [InlineData("root", "root (1)")]
    [InlineData("bridge", "bridge (1)")]
    [InlineData("Tower", "Tower")]
    public void A_new_group_gets_a_free_name(string requestedName, string actualName)
    {
        // "bridge" differs from the example's group "Bridge" only in case, but still counts as
        // taken and gets a number.
        var created = level.Catalogue().CreateBlock(requestedName, Tree());

        Assert.Equal((actualName, actualName), (created.Id, created.Name));
        Assert.Contains($"\"Version\": \"{Application.Version}\"", level.Read($"blocks/{actualName}/block.json"));
    }

    [Theory]
    [InlineData("../../outside")]
    [InlineData("..")]
    [InlineData("a/b")]
    [InlineData("")]
    public void A_name_that_cannot_be_a_folder_is_refused(string name)
    {
        // The folder has a valid name, but the title inside the file is the bad one. Sharing has
        // to refuse it too, so checking the name of the folder alone would not be enough.
        level.With("blocks/Evil/block.json", GroupWith(""" "Name": "One", "ID": "Block" """, $"\"Name\": \"{name}\","));
        var catalogue = level.Catalogue(("user", Shared("user")));

        Assert.ThrowsAny<Exception>(() => catalogue.CreateBlock(name, Tree()));
        Assert.ThrowsAny<Exception>(() => catalogue.CreateBlockLevelToGlobal("Evil"));
        // The refused sharing must not have moved the group out of the level.
        Assert.NotNull(level.Read("blocks/Evil/block.json"));
    }

    [Fact]
    public void A_name_that_begins_with_an_underscore_is_refused()
    {
        // The folder "_wall" in the source "user" has the id "user__wall". In a search, a leading
        // underscore means that the source was left out, so a group called "_wall" could not be
        // told from a shared "wall".
        Put("user", "_wall", group);
        var catalogue = level.Catalogue(("user", Shared("user")));

        Assert.Throws<ArgumentException>(() => catalogue.CreateBlock("_wall", Tree()));
        Assert.Throws<ArgumentException>(() => catalogue.TransferBlockGlobalToLevel("user__wall"));
    }

    [Fact]
    public void A_definition_is_saved_into_the_folder_it_came_from()
    {
        level.With("blocks/my bridge/block.json", group);
        var catalogue = level.Catalogue();

        catalogue.Save(Tree("Changed"), "my bridge");

        Assert.Contains("Changed", level.Read("blocks/my bridge/block.json"));
        // A second catalogue reads the file again, so this checks what was stored and not what the
        // first one remembers.
        Assert.Equal("Changed", level.Catalogue().Get("my bridge")!.Block!.Children[0].Item!.Name);
    }

    [Fact]
    public void A_level_uses_a_group_that_it_has_shared()
    {
        // Comes first in the list but can't be written to, so sharing has to pick "user" instead
        // of simply the first source.
        var emptyReadOnly = new JsonAssetStorage("nothing");
        var catalogue = level.Catalogue(("internal", emptyReadOnly), ("user", Shared("user")));

        catalogue.CreateBlockLevelToGlobal("Bridge");

        Assert.Null(catalogue.Get("Bridge"));
        Assert.Equal(BlockSourceType.Global, catalogue.Get("user_Bridge")!.BlockSourceType);
        // The blocks of the level that used the group now name the shared one, and the level's
        // file is saved with that.
        Assert.Contains("\"ID\": \"user_Bridge\"", level.Read("block.json"));
        // The group has moved out of the level, so there is nothing left to share under this name.
        Assert.Throws<ArgumentException>(() => catalogue.CreateBlockLevelToGlobal("Bridge"));

        catalogue.TransferBlockGlobalToLevel("user_Bridge");
        Assert.Equal(BlockSourceType.Level, catalogue.Get("Bridge")!.BlockSourceType);
    }

    [Fact]
    public void Sharing_a_group_updates_shared_groups_that_contain_it()
    {
        Put("user", "Town", GroupWith(""" "Name": "One", "ID": "Bridge", "Group": true """));
        level.WithBlocks(""" "ID": "user_Town", "Group": true """); // Only shared groups that the level uses are updated.

        level.Catalogue(("user", Shared("user"))).CreateBlockLevelToGlobal("Bridge");

        // The town named the level's "Bridge", which another level wouldn't have. Its reference
        // has to follow the group to its new id.
        Assert.Contains("\"ID\": \"user_Bridge\"", File.ReadAllText(shared["user/Town/block.json"]));
    }

    [Fact]
    public void Sharing_never_overwrites_the_folder_of_a_block_with_another_title()
    {
        var user = Shared("user");
        // The folder is called "Bridge" like the group to be shared, but its title shows that it
        // is a different block.
        Put("user", "Bridge", GroupWith(""" "Name": "One", "ID": "Block" """, "\"Name\": \"Viaduct\","));

        Assert.Throws<ArgumentException>(() => level.Catalogue(("user", user)).CreateBlockLevelToGlobal("Bridge"));
        Assert.Contains("Viaduct", File.ReadAllText(shared["user/Bridge/block.json"]));
    }

    /// <summary>
    /// The game may get a template with the name of an existing group. Then its card is "Fan" and the group's card "level/Fan", but levels
    /// that contain "Fan" still mean the group.
    /// </summary>
    [Fact]
    public void A_group_with_the_name_of_a_template_still_works()
    {
        level.With("blocks/Fan/block.json", group).WithBlocks(""" "Name": "Mine", "ID": "Fan", "Group": true """);

        // The first child is the placed block "Mine", and its own first child comes from the
        // group's content. A fan made from the template would have other parts.
        Assert.Equal("One", level.Build().Transform.GetChild(0).GetChild(0).Name);
        Assert.Empty(level.Messages);

        // "Light" is the name of a template, too.
        var catalogue = level.Catalogue(("user", Shared("user", "Light")));
        // The transferred group would be called "Light" like the template, so its card gets the
        // prefix "level/" too.
        catalogue.TransferBlockGlobalToLevel("user_Light");
        Assert.Equal(["level/Fan", "level/Light"], catalogue.Ids.Where(id => id.Contains('/')).Order());
        Assert.Equal((false, true), (catalogue.Get("Fan")!.IsGroup, catalogue.Get("level/Fan")!.IsGroup));

        // Saving and GetGroup take the plain name and mean the group, while Get returns the
        // template for it. Remove is given the id of the card.
        catalogue.Save(Tree("Two"), "Fan");
        Assert.Contains("Two", level.Read("blocks/Fan/block.json"));
        catalogue.Remove("level/Fan");
        Assert.Null(catalogue.GetGroup("Fan"));
        // Only the group is gone. The template of the same name must still be found.
        Assert.NotNull(catalogue.Get("Fan"));
    }

    [Fact]
    public void Groups_in_a_linked_folder_are_not_offered()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Making links needs special rights.");
        // Shows that the groups are found in a real folder, so that the empty result below can
        // only come from the link.
        Assert.NotEmpty(LevelBlockSource.GroupsOf(level.Level));
        var groups = Path.Combine(level.Resources.Path, "blocks");
        // The link takes the place of the folder and leads to the same files, so nothing but the
        // kind of entry has changed.
        Directory.Move(groups, shared["elsewhere"]);
        Directory.CreateSymbolicLink(groups, shared["elsewhere"]);

        // Links aren't followed, because they could lead out of the level.
        Assert.Empty(LevelBlockSource.GroupsOf(level.Level));
    }

    [Fact]
    public void A_block_of_the_game_cannot_be_removed()
    {
        // The game's own files are read-only.
        var catalogue = level.Catalogue(("internal", new JsonAssetStorage("Blocks")));

        Assert.ThrowsAny<Exception>(() => catalogue.Remove("internal_Hidden Step"));
        Assert.NotNull(catalogue.GetGroup("internal_Hidden Step"));
        Assert.NotNull(catalogue.GetGroup("_Hidden Step")); // The name of the source may be left out.
    }

    [Fact]
    public void A_group_keeps_no_resources_if_one_cannot_be_copied()
    {
        // This file is in the way of a folder of that name.
        level.With("blocks/Bridge/scripts", "in the way").With("scripts/door.json", "{}").With("readme.txt", "");
        var catalogue = level.Catalogue();

        Assert.ThrowsAny<Exception>(() => catalogue.CreateCustomResource("Bridge"));

        // Saves what the definition is like in memory now.
        catalogue.Save(Tree(), "Bridge");
        // The mark for own resources must have been taken back in memory, or this saving would
        // store it for a group that has none.
        Assert.DoesNotContain("IsCustomResource", level.Read("blocks/Bridge/block.json"));
        // "scripts" is the file that was in the way. Whatever was copied before the failure has to
        // be gone.
        Assert.Equal(
            ["block.json", "scripts"],
            Directory.GetFileSystemEntries(catalogue.Get("Bridge")!.Path!).Select(path => Path.GetFileName(path)).Order());
    }

    [Fact]
    public void Nothing_changes_if_a_group_cannot_be_shared()
    {
        // Sharing the bridge also changes the town, which contains it.
        Put("user", "Town", GroupWith(""" "Name": "One", "ID": "Bridge", "Group": true """));
        // The level uses both groups, so sharing has to change three things: the user's folder,
        // the town's file and the level's file.
        level.WithBlocks(""" "ID": "Bridge", "Group": true """, """ "ID": "user_Town", "Group": true """);
        var catalogue = level.Catalogue(("user", Shared("user")));

        // The level can't be saved while a folder has the name of its file.
        var file = Path.Combine(level.Resources.Path, "block.json");
        // The catalogue has already read the file, so replacing it by a folder makes only the
        // later saving fail.
        File.Delete(file);
        Directory.CreateDirectory(file);

        Assert.ThrowsAny<Exception>(() => catalogue.CreateBlockLevelToGlobal("Bridge"));

        // The files written before the failure are undone: there is no folder "Bridge", and the
        // town names the level's group again.
        Assert.Equal(["Town"], Directory.GetDirectories(shared["user"]).Select(path => Path.GetFileName(path)));
        Assert.Contains("\"ID\": \"Bridge\"", File.ReadAllText(shared["user/Town/block.json"]));
        // What is held in memory has to be restored as well, or the next saving would store a
        // reference to a shared group that doesn't exist.
        Assert.Equal("Bridge", catalogue.GetGroup(LevelBlockSource.RootId)!.Block!.Children[0].Item!.ID);
        Assert.Equal(BlockSourceType.Level, catalogue.GetGroup("Bridge")!.BlockSourceType);
    }

    [Fact]
    public void Reloading_finds_changed_and_new_blocks()
    {
        var source = new GlobalBlockSource(level.Log, [("user", Shared("user", "Lift"))]);
        // Overwrites the file after the source has read it, so that only a reload can show "Two".
        Put("user", "Lift", GroupWith(""" "Name": "Two", "ID": "Block" """));
        Put("user", "Tile", Single);

        // The second time, no block may be added twice.
        source.Reload();
        source.Reload();

        Assert.Equal("Two", source.Get("user_Lift")!.Block!.Children[0].Item!.Name);
        // "Lift" and "Tile". Had the second reload added blocks instead of replacing them, there
        // would be more.
        Assert.Equal(2, source.Definitions.Count);
    }

    [Fact]
    public void A_group_with_resources_of_its_own_shows_its_own_colours()
    {
        var catalogue = level.Catalogue();
        catalogue.CreateCustomResource("Bridge");

        var resources = level.Catalogue().Get("Bridge")!.Resource!;
        Assert.Equal(["Floor", "FloorAlt", "Medium"], resources.MaterialProvider.Materials.Select(material => material.Name));
        // The names are the same, but the group has loaded materials of its own. Changing one must
        // not change the level's.
        Assert.NotSame(level.Resources.MaterialProvider.GetMaterial("Floor"), resources.MaterialProvider.GetMaterial("Floor"));
    }

    [Fact]
    public void A_group_that_was_emptied_is_refused_and_stays_as_it_was()
    {
        var catalogue = level.Catalogue();
        var content = catalogue.Get("Bridge")!.Block;

        Assert.Throws<ArgumentException>(() => catalogue.Save(new TreeNode<SerializedBlock>(null), "Bridge"));

        Assert.True(catalogue.Get("Bridge")!.IsGroup);
        // It has to be the same object, so the refusal comes before the content in memory is
        // touched.
        Assert.Same(content, catalogue.Get("Bridge")!.Block);
    }

    [Fact]
    public void A_new_shared_block_leaves_a_basic_block_of_its_name_alone()
    {
        Put("user", "Step", Single);
        var source = new GlobalBlockSource(level.Log, [("user", Shared("user"))]);

        // The existing "Step" is no group, but its folder still takes the name, so the new block
        // gets a number.
        Assert.Equal("user_Step (1)", source.Create("Step", new BlockGroup { Block = Tree() }).Id);
        Assert.Equal(Single, File.ReadAllText(shared["user/Step/block.json"]));
    }
}
