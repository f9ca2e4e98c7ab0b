/*
 * Writes campaigns, global blocks and scripts in older layouts to disk, runs the start-up
 * migration over them and checks what is left. A test first calls data.With, where each entry is a
 * path, an equals sign and the content, and then data.Start, which migrates what is there by then
 * and returns the reported errors. After that it compares file names and texts, or reads the
 * result back as objects. The last test calls Migrate directly instead, on folders that are
 * neither in Campaigns nor in Blocks. xUnit makes a new instance for each case, so no case sees
 * the files of another one.
 */
using Newtonsoft.Json;
using Rollendra.Engine.App;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Scripting;
using Rollendra.Game.Tests.Scripting;
using Xunit;
using static Rollendra.Game.Tests.Data.Migrations.Installation;

namespace Rollendra.Game.Tests.Data.Migrations;

/// <summary>Campaigns, global blocks and scripts.</summary>
public sealed class ItemMigrationTests : IDisposable
{
    /// <summary>
    /// File name and content in one, to be appended to a folder path that ends with a slash. Levels
    /// last changed in 1.4.8, so this one needs no conversion and the tests see only what happens
    /// to the items around it.
    /// </summary>
    private const string PresentLevel = "level.json={'Version':'1.4.8'}";

    /// <summary>Its node links to the node "b", later with the key NextNodeGuid.</summary>
    private const string OldScript = "{'Version':'1.4.9','Nodes':[{'Id':'t:print','Guid':'a','RunNodeGuid':'b'}]}";

    private readonly Installation data = new();

    public void Dispose() => data.Dispose();

    /// <summary>Level A is a file (with a space in its name), B a folder, and C a downloaded folder.</summary>
    [Fact]
    public void An_old_campaign_keeps_its_chapters_picture_and_levels()
    {
        data.With(
            "Campaigns/Trip/meta.json={'Thumbnail':" + Picture + ",'Chapters':[{'Name':'One','Levels':["
            + "{'Name':'A','LevelTimes':{'Time':30}},{'Name':'B'}]},{'Name':'Two','Levels':[{'Name':'C'}]}]}",
            "Campaigns/Trip/A .json={'Materials':[]}", "Campaigns/Trip/B/info.json={'Materials':[]}",
            "Campaigns/Trip/C/payload.json={'Materials':[]}", "Campaigns/Trip/C/WorkshopItemInfo.xml=<item/>",
            "Campaigns/Trip/notes.txt=mine");
        Assert.Empty(data.Start());

        // The list is complete, so it also proves that meta.json, payload.json and
        // WorkshopItemInfo.xml are gone, while notes.txt, which belongs to no form, survives.
        Assert.Equal(
            ["A/block.json", "A/level.json", "A/thumbnail.jpg", "B/block.json", "B/level.json", "B/thumbnail.jpg", "C/block.json",
                "C/level.json", "C/thumbnail.jpg", "campaign.json", "notes.txt", "thumbnail.jpg"],
            data.Names("Campaigns/Trip"));
        var trip = new LevelManager(new ScopeLogger(), Context.GetUserStorage("Campaigns")).GetCampaign("Trip")!;
        Assert.Equal(["One: A B", "Two: C"], trip.Chapters.Select(chapter => $"{chapter}: {string.Join(' ', chapter.Levels)}"));
        Assert.Equal(30, trip.ChapterLevels[0].LevelTimes!.Time);
        Assert.Equal("picture", data.Text("Campaigns/Trip/" + trip.ThumbnailPath));
    }

    [Fact]
    public void A_campaign_of_the_present_form_only_gets_the_missing_version()
    {
        // The description looks like a date, which Json.NET by default parses as one. It has to
        // come back as the same text.
        const string said = "'Author':'Ada','Description':'2020-01-02T03:04:05Z','ThumbnailPath':'cover.png','Other':[{'Name':'A'}]";
        data.With($"Campaigns/Trip/campaign.json={{{said}}}", "Campaigns/Trip/thumbnail.jpg=mine");
        Assert.Empty(data.Start());
        // Split without arguments cuts at white space, so the indentation of the written file
        // doesn't count. The order of the members does: the version is added at the end.
        Assert.Equal($"{{{said},'Version':'1.2.0'}}", string.Concat(data.Text("Campaigns/Trip/campaign.json").Split()));
        Assert.Equal("mine", data.Text("Campaigns/Trip/thumbnail.jpg"));
    }

    /// <summary>
    /// The first two files would become the folder X, which is already there. Without their
    /// extension, ".json" leaves an empty name and "...json" leaves "..", so neither gives a folder
    /// of its own. The other cases have members of the wrong type or, with version 1.3.0, no block
    /// at all.
    /// </summary>
    [Theory]
    [InlineData("Campaigns/MISC/X.json={}", "misc level [X.json]")]
    [InlineData("Campaigns/Trip/X.json={}", "misc level [X.json]")]
    [InlineData("Campaigns/Trip/.json={}", "misc level [.json]")]
    [InlineData("Campaigns/Trip/...json={}", "misc level [...json]")]
    [InlineData("Campaigns/Trip/campaign.json={'Thumbnail':7}", "campaign [Trip]")]
    [InlineData("Blocks/Brick/block.json={'Children':5}", "block [Brick]")]
    [InlineData("Blocks/Brick/block.json={'Version':'1.3.0','Author':'Ada'}", "block [Brick]")]
    [InlineData("Campaigns/Trip/X/scripts/Spin.json={'Nodes':5}", "script [Spin.json]")]
    public void Invalid_items_are_reported_and_stay_unchanged(string file, string named)
    {
        // The preferences already name the running version, yet each case expects its report, so a
        // matching version doesn't keep the items from being checked.
        var version = $"prefs.json={{'Version':'{Application.Version}'}}";
        data.With("Campaigns/MISC/X/" + PresentLevel, "Campaigns/Trip/X/" + PresentLevel, version, file);
        // Files lists paths together with contents, so the comparison below notices changed, added
        // and removed files alike.
        var before = data.Files();
        Assert.Equal(["Cannot migrate " + named], data.Start());
        Assert.Equal(before, data.Files());
    }

    /// <summary>
    /// Without a version, the form must be told from the members. A group may even be called
    /// "Item", like the member that holds a node's block, and must still be read as a group.
    /// </summary>
    [Theory]
    [InlineData("block.json=" + Brick, false)]
    [InlineData("payload.json=" + Brick, false)]
    [InlineData("block.json={'Mine':" + Wall + "}", true)]
    [InlineData("block.json={'Item':" + Wall + "}", true)]
    [InlineData("block.json=" + Wall, true)]
    [InlineData("block.json={'Version':'1.3.0','Block':" + Brick + "}", false)]
    [InlineData("block.json={'IsGroup':true,'Block':" + Wall + "}", true)]
    public void Every_old_form_of_a_block_can_be_loaded(string file, bool isGroup)
    {
        data.With("Blocks/Mine/" + file);
        Assert.Empty(data.Start());

        var block = new GlobalBlockSource(new ScopeLogger(), [("user", Context.GetUserStorage("Blocks"))]).Definitions.Single();
        // A group has a root node with the brick as its only child, whereas a single block is the
        // root node itself.
        var brick = (isGroup ? block.Block!.Children.Single() : block.Block!).Item!;
        Assert.Equal((isGroup, new Version(1, 4, 1)), (block.IsGroup, block.Version)); // the last version that changed blocks

        // As in Brick. Only blocks in groups keep their GUID.
        Assert.Equal(("Brick", isGroup ? "b1" : null), (brick.Name, brick.GUID));
        Assert.Equal(["block.json"], data.Names("Blocks/Mine"));
    }

    /// <summary>
    /// With "NextNodeGuid" the replacement below changes nothing, which gives a file that has the
    /// new key but no version.
    /// </summary>
    [Theory]
    [InlineData("RunNodeGuid")]
    [InlineData("NextNodeGuid")]
    public void A_script_without_version_keeps_all_its_nodes_and_links(string nextKey)
    {
        // ScriptNotation explains this notation.
        var present = Utils.FromJson<Script>(
            ScriptNotation.ToFileContent("s:start i:if k:bool=True p:print s>i i.true>p k.value>i.condition"))!;
        present.Nodes[0].Position = new(3, -4);

        // Actions had the type "None".
        var old = JsonConvert.SerializeObject(new { present.Nodes }, LevelManager.JsonSettings)
            .Replace("NextNodeGuid", nextKey).Replace("\"Action\"", "\"None\"");
        // The text was made from an object with Nodes alone, so the file has no Version member.
        data.With("Campaigns/Misc/X/" + PresentLevel, "Campaigns/Misc/X/scripts/Go.json=" + old);
        Assert.Empty(data.Start());

        // The migration writes this version into the file, so the expected script needs it before
        // both are compared as JSON. That comparison covers the position and the links too.
        present.Version = new Version(1, 4, 10);
        Assert.Equal(Utils.ToJson(present), Utils.ToJson(data.Read<Script>("Campaigns/Misc/X/scripts/Go")));
    }

    /// <summary>
    /// The folder "None" gets no block.json, so it is no block and its script stays as it is. The
    /// last script has the old key but already the version 1.4.10, which alone keeps it from being
    /// rewritten.
    /// </summary>
    [Theory]
    [InlineData("Campaigns/Misc/X", OldScript, true)]
    [InlineData("Campaigns/Misc/X/blocks/Door", OldScript, true)]
    [InlineData("Blocks/Door", OldScript, true)]
    [InlineData("Campaigns/Misc/X/blocks/None", OldScript, false)]
    [InlineData("Campaigns/Misc/X", "{'Version':'1.4.10','Nodes':[{'RunNodeGuid':'b'}]}", false)]
    public void Old_scripts_are_found_in_levels_and_blocks(string owner, string script, bool rewritten)
    {
        const string door = "Door/block.json={'Version':'1.4.8'}";
        data.With("Campaigns/Misc/X/" + PresentLevel, "Campaigns/Misc/X/blocks/" + door, "Blocks/" + door,
            $"{owner}/scripts/Go.json={script}");
        Assert.Empty(data.Start());
        Assert.Equal(rewritten, data.Text(owner + "/scripts/Go.json") != script);
    }

    /// <summary>
    /// In the first case the campaign fails because of its thumbnail. In the second, there is no
    /// campaign.json, so X counts as a misc level, and it already has the block.json that its
    /// blocks.json would be converted to.
    /// </summary>
    [Theory]
    [InlineData("campaign.json={'Thumbnail':7}", "X/" + PresentLevel, "campaign [Trip]")]
    [InlineData("X/block.json={}", "X/level.json={'Version':'1.4.3'}", "misc level [X]")]
    public void Scripts_are_migrated_even_if_their_level_or_campaign_is_not(string file, string level, string named)
    {
        data.With("Campaigns/Trip/" + file, "Campaigns/Trip/" + level, "Campaigns/Trip/X/blocks.json={}",
            "Campaigns/Trip/X/scripts/Go.json=" + OldScript);
        Assert.Equal(["Cannot migrate " + named], data.Start());
        Assert.Equal("b", data.Read<Script>("Campaigns/Trip/X/scripts/Go").Nodes[0].NextNodeGuid);
    }

    [Fact]
    public void Downloads_are_migrated_with_their_scripts_and_broken_ones_throw()
    {
        data.With("level/info.json={'Materials':[]}", "block/payload.json=" + Brick, "campaign/A/info.json={'Materials':[]}",
            "campaign/meta.json={}", "broken/payload.json=[", "ruined/meta.json=[");
        string[] scripts = ["level/scripts/Go.json", "block/scripts/Go.json", "campaign/A/scripts/Go.json"];
        data.With([.. scripts.Select(script => $"{script}={OldScript}")]);
        var migrate = new Migrate(pp: new MockPreferences([]));

        migrate.MigrateLevel(data["level"]);
        migrate.MigrateBlock(data["block"]);
        migrate.MigrateCampaign(data["campaign"]);
        Assert.All(scripts, script => Assert.Equal("b", data.Read<Script>(script).Nodes[0].NextNodeGuid)); // as in OldScript
        // Called directly, a failed migration throws, whereas Start turns failures into messages.
        Assert.Throws<InvalidDataException>(() => migrate.MigrateLevel(data["broken"]));
        Assert.Throws<InvalidDataException>(() => migrate.MigrateBlock(data["broken"]));
        Assert.Throws<InvalidDataException>(() => migrate.MigrateCampaign(data["ruined"]));
    }
}
