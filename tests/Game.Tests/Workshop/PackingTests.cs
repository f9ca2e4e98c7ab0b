/*
 * Checks how levels and campaigns are packed and validated for an upload, by running the upload
 * strategies with a callback in place of the form. A test writes files into the user's data,
 * reloads the catalogues and passes a strategy to Run. The packed copy lies in Temp/Staging while
 * the callback runs, so its content is inspected there. What the callback returns decides the
 * outcome: an item goes on to the checks, null cancels.
 */
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Workshop;
using Xunit;

namespace Rollendra.Game.Tests.Workshop;

public sealed class PackingTests : WorkshopTest
{
    private const string Folder = "Campaigns/Mine/A/";

    /// <summary>
    /// Looked up at each use, so it follows a reload. It needs AddLevel first, which writes the
    /// campaign.
    /// </summary>
    private static Campaign Mine => Catalogue.GetCampaign("Mine")!;

    /// <summary>
    /// Doubled braces give single ones in the JSON. TreeWith("Leaf") has one child, { "Item": {
    /// "Group": true, "ID": "Leaf" } }, and no ids give an empty list.
    /// </summary>
    private static string TreeWith(params string[] groups) =>
        $"{{ \"Children\": [{string.Join(',', groups.Select(id => $"{{ \"Item\": {{ \"Group\": true, \"ID\": \"{id}\" }} }}"))}] }}";

    private static string Group(string folder, params string[] groups) =>
        $"{folder}/block.json={{ \"IsGroup\": true, \"Block\": {TreeWith(groups)} }}";

    /// <summary>
    /// The test's own files are written last, so that a block.json among them replaces the default
    /// tree. The reload must follow, or the catalogue would not know the level.
    /// </summary>
    private void AddLevel(params string[] files)
    {
        Data.WithFiles("Campaigns/Mine/campaign.json={}", Folder + LevelRecord, Folder + Tree, Folder + "t.jpg=picture").WithFiles(files);
        ReloadCatalogues();
    }

    /// <summary>Runs an upload in which the user does something while the form is open.</summary>
    private static Task<bool> Run(UploadStrategy strategy, Func<ItemInfo, ItemInfo?> edit, WorkshopItem? item = null) =>
        strategy.Run(item, (info, _) => Task.FromResult(edit(info)), _ => { });

    /// <summary>
    /// The first row sits exactly on both limits and passes; one byte more is refused. The second
    /// row also lacks a thumbnail and a description, which shows that the total size is judged
    /// first. An empty picture counts as none.
    /// </summary>
    [Theory]
    [InlineData("Newlevel", "t.jpg", "text", UploadStrategy.MB, 50 * UploadStrategy.MB, null)]
    [InlineData("A", "", "", 1, 50 * UploadStrategy.MB + 1, "Workshop item cannot be larger than 50MB")]
    [InlineData("A", "", "", 1, 1000, "You need to provide thumbnail")]
    [InlineData("A", "t.jpg", null, 1, 1000, "You need to provide description")]
    [InlineData("A", "t.jpg", "text", 0, 1000, "You need to provide thumbnail")]
    [InlineData("A", "t.jpg", "text", UploadStrategy.MB + 1, 2 * UploadStrategy.MB, "Steam only supports thumbnails up to 1MB")]
    [InlineData("my NEW LEVELS 2", "t.jpg", "text", 1, 1000, "Provide a proper level name")] // has "new level" in it
    [InlineData("What?", "t.jpg", "text", 1, 1000, "[What?] can't be the name of a file or folder.")]
    [InlineData("A", "../../Settings/App.json", "text", 1, 1000, "[../../Settings/App.json] leads out of its folder.")]
    public void Items_are_refused_with_the_first_fault(
        string name, string thumbnail, string? text, int pictureBytes, int totalBytes, string? error)
    {
        AddLevel();
        File.WriteAllBytes(Data[Folder + "t.jpg"], new byte[pictureBytes]);
        // Fills the folder up to totalBytes, so the picture has to be written before the size is
        // measured.
        File.WriteAllBytes(Data[Folder + "rest"], new byte[totalBytes - Data[Folder].DirectorySize()]);

        var run = Run(new LevelUploadStrategy(Mine.AllLevels[0].Level!), info => new(name, text, thumbnail, info.Type, []));
        if (error == null) Assert.True(Await(run));
        else Assert.Equal(error, AwaitError(run).Message);

        // After an error, the packed files stay there.
        Assert.Equal(error != null, Directory.Exists(Data["Temp/Staging"]));
        Assert.Empty(Server.Requests);
    }

    [Fact]
    public void An_update_begins_with_the_published_texts_and_can_be_cancelled()
    {
        AddLevel();
        var item = new WorkshopItem { Name = "Tower", Description = "High", Tags = ["hard"] };
        // A null from the callback makes Run return false, and unlike a refusal it leaves no
        // packed files behind.
        Assert.False(Await(Run(new CampaignUploadStrategy(Mine), info =>
        {
            Assert.Equal(("Tower", "High", "hard"), (info.Name, info.Description, info.Tags.Single()));
            return null;
        }, item)));

        Assert.False(Directory.Exists(Data["Temp/Staging"]));
    }

    [Fact]
    public void A_packed_level_contains_the_shared_groups_that_it_uses()
    {
        // "user_Tree" is the shared group in "Blocks/Tree". "Leaf" is the level's own.
        AddLevel(
            Folder + "block.json=" + TreeWith("user_Tree", "user_tree", "_Tree", "Leaf", "user_Start", "user_Gone"),
            Group(Folder + "blocks/Leaf", "user_Bush"),
            Group("Blocks/Tree", "user_Leaf", "user_Tree"), Group("Blocks/Leaf"), Group("Blocks/Bush"), Group("Blocks/Start"),
            Group("Blocks/Unused"), "Blocks/Tree/backup/old=1", "Blocks/Tree/bark.png=1",
            Folder + "backup/old=1", Folder + "Backups/kept=1", Folder + "x.png.meta=1", Folder + "deep/_meta.txt=1",
            Folder + "level.json.old=1", Folder + "t.jpg.old2=1", Folder + "block.json.77.new=1", Folder + "level.renaming=1");
        // Packing gives groups new ids, and that may only happen in the copy. The same listing is
        // compared at the end.
        var before = Data.Files("Campaigns");

        Await(Run(new CampaignUploadStrategy(Mine), _ =>
        {
            var packed = new JsonFileStorage(Data["Temp/Staging/A"]);
            string Ids(TreeNode<SerializedBlock> tree) => string.Join(',', tree.Children.Select(node => node.Item.ID));
            string In(string group) => Ids(packed.Read<BlockGroup>($"blocks/{group}/block.json")!.Block!);

            // The first three are the same group. Copies get a number if the level or the game has that name. "Gone" doesn't exist.
            Assert.Equal("Tree,Tree,Tree,Leaf,Start (1),user_Gone", Ids(packed.Read<TreeNode<SerializedBlock>>("block.json")!));
            // The level has its own "Leaf", so the shared one becomes "Leaf (1)". "Tree" contains
            // itself and is still copied just once. "Bush" is reached only through the level's
            // "Leaf", and its name is free, so it gets no number.
            Assert.Equal(("Leaf (1),Tree", "Bush"), (In("Tree"), In("Leaf")));

            // without backups and the unused group
            string[] files =
            [
                "Backups/kept", "block.json", "blocks/Bush/block.json", "blocks/Leaf (1)/block.json", "blocks/Leaf/block.json",
                "blocks/Start (1)/block.json", "blocks/Tree/bark.png", "blocks/Tree/block.json", "level.json", "t.jpg",
            ];
            // Only the paths before "=" are compared. "Backups/kept" stays although "backup/old"
            // goes, so a similar folder name is not enough to be left out.
            Assert.Equal(files, Data.Files("Temp/Staging/A").Select(file => file.Split('=')[0]));
            return null;
        }));
        Assert.Equal(before, Data.Files("Campaigns"));
    }
}
