/*
 * Puts levels of older forms on disk, runs the migration and checks the folder that each should
 * become: level.json for the settings, block.json for the placed blocks, and a file for each group
 * and material. Tests write files with data.With, call data.Start for the conversion and its error
 * messages, and then look at names, texts or deserialized objects. Further tests cover what must
 * not happen, such as losing files that are in the way, half converting a broken level or writing
 * through links. Some call Start twice, because a later start continues from what an earlier one
 * has stored.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Tests.Play;
using Xunit;
using static Rollendra.Game.Tests.Data.Migrations.Installation;

namespace Rollendra.Game.Tests.Data.Migrations;

public sealed class LevelMigrationTests : IDisposable
{
    /// <summary>
    /// Has no extension, so that tests can append ".json" for a level in a single file or a slash
    /// and a file name for one in a folder.
    /// </summary>
    private const string Foo = "Campaigns/Misc/Foo";

    /// <summary>Values that all later forms store in the same way.</summary>
    private const string Common =
        "'Author':'Ada','Description':'Steep','RngSeed':7,'UiColor':'0x102030FF','Effects':{'fog_0_enabled':'True'}";
    /// <summary>
    /// The colour's last two digits are its alpha. With 80 it is translucent, and the converted
    /// material is expected in the mode Fade.
    /// </summary>
    private const string Glass = "'Materials':[{'Name':'Glass','Color':'0x11223380','Emission':true,'EmissionColor':'0x44556677'}]";

    private readonly Installation data = new();

    public void Dispose() => data.Dispose();

    [Fact]
    public void A_level_in_a_single_file_becomes_a_folder()
    {
        // The version is a plain number here, and the colour has six digits. It must come back
        // under the key UiColor with FF for full opacity, as "0x102030FF".
        data.With(Foo + ".json={'Author':'Ada','Version':3,'MediumColor':'0x102030','Hidden':true,'Thumbnail':" + Picture
            + ",'BlockGroups':{'Wall':" + Wall + "}}");
        Assert.Empty(data.Start());

        // Missing materials and blocks are those of a new level.
        Assert.Equal(
            ["block.json", "blocks/Wall/block.json", "floorInverted_0x000000FF.png", "floorInverted_0x96A0F0FF.png", "floor_0x000000FF.png",
                "floor_0x96A0F0FF.png", "level.json", "materials/Finish.json", "materials/FinishAlt.json", "materials/Floor.json",
                "materials/FloorAlt.json", "materials/Light.json", "materials/Medium.json", "thumbnail.jpg"],
            data.Names(Foo));
        Assert.Equal("picture", data.Text(Foo + "/thumbnail.jpg"));
        var level = data.Read<Level>(Foo + "/level");
        Assert.True(level is { Author: "Ada", Hidden: true, LevelType: LevelType.Sandbox, ThumbnailPath: "thumbnail.jpg" });
        Assert.Equal("0x102030FF", (string?)data.Json(Foo + "/level.json")["UiColor"]);
        var tree = data.Read<TreeNode<SerializedBlock>>(Foo + "/block");
        Assert.Equal(["Block", "Start", "Base"], tree.AllChildren.Select(node => node.Item!.Name!));

        // The texture has fields in the colour of its name and in white. Inverted, they change places.
        var floor = data.Read<LevelMaterial>(Foo + "/materials/FloorAlt");
        Assert.Equal(Color.White, floor.GetProperty("_Color")!.Value);
        Assert.Equal(LevelMaterialTexture.Default with { Path = "floorInverted_0x96A0F0FF.png" }, floor.GetProperty("_MainTex")!.Value);
        Assert.Equal(["0x96A0F0FF", "0xFFFFFFFF"], [LowerRight("floor_0x96A0F0FF.png"), LowerRight("floorInverted_0x96A0F0FF.png")]);

        // Samples the same spot in both images, so that swapped fields show as swapped colours.
        string LowerRight(string file) => Texture2D.FromImage(File.ReadAllBytes(data[$"{Foo}/{file}"]))!.GetPixel(500, 10).colorToHex();
    }

    [Fact]
    public void A_huge_campaign_is_converted_over_several_starts()
    {
        // Each material becomes a file, and one start writes about 2,000 for a campaign.
        var materials = string.Join(',', Enumerable.Range(0, 450).Select(i => $"{{'Name':'M{i}'}}"));
        data.With("Campaigns/Big/campaign.json={}");
        // Six levels with 450 materials make 2,700 files. That is too much for one start but not
        // for two.
        for (var i = 0; i < 6; i++)
            data.With($"Campaigns/Big/{i}/level.json={{'Version':'1.3.0','Materials':[{materials}],'BlockGroups':{Groups}}}");

        // The error names the campaign rather than a level. The last level is still untouched
        // then, and the second start finishes the rest without an error.
        Assert.Equal(["Cannot migrate campaign [Big]"], data.Start());
        Assert.Equal(["level.json"], data.Names("Campaigns/Big/5"));
        Assert.Empty(data.Start());
        Assert.Contains("block.json", data.Names("Campaigns/Big/5"));
    }

    /// <summary>
    /// The cases differ in where the blocks are: inside level.json as BlockGroups, or in a
    /// blocks.json of their own if groups isn't null. The version may be missing, null or have just
    /// two parts, so the members have to show the form as well.
    /// </summary>
    [Theory]
    [InlineData("'Version':'1.3.0'," + Glass + ",'BlockGroups':" + Groups, null)]
    [InlineData("'Version':'1.4'," + Glass + ",'BlockGroups':" + Groups, null)]
    [InlineData(Glass + ",'BlockGroups':" + Groups, null)]
    [InlineData("'Version':'1.4.1','BlockGroups':" + Groups, null)]
    [InlineData("'BlockGroups':" + Groups, null)]
    [InlineData("'Version':'1.4.3'", Groups)]
    [InlineData("'Version':null", Groups)]
    public void Later_forms_keep_all_values_even_without_their_version(string members, string? groups)
    {
        data.With($"{Foo}/level.json={{{Common},{members}}}");
        if (groups != null) data.With($"{Foo}/blocks.json={groups}"); // as in later versions
        Assert.Empty(data.Start());

        // The expected values are those in Common, Groups and Glass.
        var level = data.Read<Level>(Foo + "/level");
        // None of the cases names a level type, yet Race is expected. The level in a single file,
        // tested above, becomes a Sandbox.
        Assert.True(level is { Author: "Ada", Description: "Steep", RngSeed: 7, LevelType: LevelType.Race, Effects.Count: 1 });
        Assert.Equal(new Version(1, 4, 8), level.Version); // the last version that changed levels
        Assert.DoesNotMatch("Materials|BlockGroups", data.Text(Foo + "/level.json"));
        // Only cases with Glass have its file, so it is taken out before the comparison. No
        // thumbnail.jpg is listed, so these forms don't get an empty picture.
        Assert.Equal(["block.json", "blocks/Wall/block.json", "level.json"], data.Names(Foo).Except(["materials/Glass.json"]));
        Assert.Equal("Placed", data.Read<TreeNode<SerializedBlock>>(Foo + "/block").Children.Single().Item!.Name);
        var wall = data.Read<BlockGroup>(Foo + "/blocks/Wall/block");
        Assert.True(wall is { Name: "Wall", IsGroup: true, Category: "Level" });
        Assert.Equal("2, 1, 2", wall.Block!.Children.Single().Item!.Attributes["transform_0_scale"]);
        if (members.Contains(Glass))
        {
            var glass = data.Read<LevelMaterial>(Foo + "/materials/Glass");
            // Values and keys are matched by position. Glass has no glossiness or mode, so 1 and
            // Fade are supplied by the conversion.
            Assert.Equal<object?>(
                [Extensions.hexToColor("11223380"), true, Extensions.hexToColor("44556677"), 1f, MaterialExtensions.Mode.Fade],
                "_Color _EMISSION _EmissionColor _Glossiness _Mode".Split().Select(key => glass.GetProperty(key)!.Value));
        }
    }

    /// <summary>
    /// Without Materials, BlockGroups or a blocks.json, the level counts as present even if it has
    /// no version. An unreadable version is reported once but replaced all the same.
    /// </summary>
    [Theory]
    [InlineData("'Author':'Ada','Mine':[1]", 0)]
    [InlineData("'Author':'Ada','Mine':[1],'version':'1.3.0'", 0)] // replaced in any letter case
    [InlineData("'Author':'Ada','Mine':[1],'Version':'abc'", 1)]
    public void A_level_of_the_present_form_only_gets_the_present_version(string members, int expectedErrors)
    {
        data.With($"{Foo}/level.json={{{members}}}", $"{Foo}/block.json={Wall}", $"{Foo}/thumbnail.jpg=mine");
        // Repeating the message 0 times gives an empty sequence, so one comparison serves all
        // cases.
        Assert.Equal(Enumerable.Repeat("Could not decode version", expectedErrors), data.Start());

        Assert.Equal(["block.json", "level.json", "thumbnail.jpg"], data.Names(Foo));
        Assert.Equal((Wall, "mine"), (data.Text(Foo + "/block.json"), data.Text(Foo + "/thumbnail.jpg")));
        // Mine is unknown to the game and must survive. In the second case this also proves that
        // "version" is removed and not left beside the new "Version".
        Assert.Equal("{'Author':'Ada','Mine':[1],'Version':'1.4.8'}", string.Concat(data.Text(Foo + "/level.json").Split()));
    }

    [Fact]
    public void A_level_without_a_picture_gets_an_empty_file()
    {
        data.With(Foo + ".json={'Materials':[]}");
        Assert.Empty(data.Start());
        Assert.Equal("", data.Text($"{Foo}/{data.Read<Level>(Foo + "/level").ThumbnailPath}"));
        // The empty file is read as no picture instead of causing an error, so a level may keep
        // it.
        Assert.Null(new JsonFileStorage(data.Path).ReadTexture(Foo + "/thumbnail.jpg"));
    }

    [Fact]
    public void Only_the_newest_form_of_a_level_is_converted()
    {
        // The level.json still contains Materials, so it is converted although its version can't
        // be read. The older info.json and payload.json beside it stay, but WorkshopItemInfo.xml
        // is removed.
        data.With(Foo + "/level.json={'Author':'Ada','Version':'abc','Materials':[]}", Foo + "/info.json={'Author':'Bo'}",
            Foo + "/payload.json={'Author':'Cy'}", Foo + "/WorkshopItemInfo.xml=<item/>");
        Assert.Equal(["Could not decode version"], data.Start());
        Assert.Equal(["block.json", "info.json", "level.json", "payload.json", "thumbnail.jpg"], data.Names(Foo));
        Assert.Equal("Ada", data.Read<Level>(Foo + "/level").Author);
    }

    [Fact]
    public void Files_that_a_conversion_would_replace_are_kept_as_copies()
    {
        const string old = "{'Todo':'more fans','Thumbnail':" + Picture + ",'Materials':[{'Color':'0x111111'},{'Color':'0x222222'}]}";
        // Neither material has a name, so both become "Material", and a file with that name is
        // already there.
        data.With($"{Foo}/info.json={old}", Foo + "/thumbnail.jpg=painted", Foo + "/materials/Material.json=by hand");
        Assert.Empty(data.Start());

        Assert.Equal(old, data.Text(Foo + "/info.json.old"));
        Assert.Equal("painted", data.Text(Foo + "/thumbnail.jpg.old"));
        Assert.Equal("by hand", data.Text(Foo + "/Material.json.old")); // in the level's own folder

        // Of two materials with the same name, the last one keeps it.
        Assert.Contains("0x222222FF", data.Text(Foo + "/materials/Material.json"));
        Assert.Contains("0x111111FF", data.Text(Foo + "/materials/Material (1).json"));
    }

    /// <summary>
    /// The first three are no complete JSON object, and the next two have values that can't be
    /// used. The last three name a version but lack the blocks that belong to it, and one of them
    /// also has a material whose name leads out of the folder.
    /// </summary>
    [Theory]
    [InlineData("info.json", "")]
    [InlineData("info.json", "{'Author':'Ada'")]
    [InlineData("info.json", "[1]")]
    [InlineData("info.json", "{'Thumbnail':'?'}")]
    [InlineData("payload.json", "{'Materials':[{'Texture':7}]}")]
    [InlineData("level.json", "{'Version':'1.3.0'}")]
    [InlineData("level.json", "{'Version':'1.3.0','Materials':[{'Name':'../../../out'}]}")]
    [InlineData("level.json", "{'Version':'1.4.3'}")]
    public void A_broken_level_is_reported_and_stays_unchanged(string file, string content)
    {
        // The second level is sound and must be converted in the same start, so a broken level
        // doesn't hold up its neighbours.
        data.With($"Campaigns/Trip/Broken/{file}={content}", "Campaigns/Trip/Whole.json={'Materials':[]}");
        Assert.Equal(["Cannot migrate misc level [Broken]"], data.Start());
        Assert.Equal(
            [$"Trip/Broken/{file}", "Trip/Whole/block.json", "Trip/Whole/level.json", "Trip/Whole/thumbnail.jpg"], data.Names("Campaigns"));
        Assert.Equal(content, data.Text("Campaigns/Trip/Broken/" + file));
    }

    /// <summary>The step to 1.2.0 adds a picture. The next one makes a file for each material, but "a/b" is no file name.</summary>
    [Fact]
    public void A_partly_converted_level_is_completed_once_it_is_repaired()
    {
        data.With(Foo + "/info.json={'Materials':[{'Name':'Good'},{'Name':'a/b'}],'BlockGroups':" + Groups + "}");
        Assert.Single(data.Start());
        // The finished step has been saved with its own version, so the next start goes on from
        // 1.2.0 and no longer needs info.json.
        Assert.Equal("1.2.0", (string?)data.Json(Foo + "/level.json")["Version"]);

        // The old text is read and changed before With overwrites the file, as arguments are
        // evaluated first.
        data.With($"{Foo}/level.json={data.Text(Foo + "/level.json").Replace("a/b", "ab")}");
        Assert.Empty(data.Start());
        // Names are in ordinal order, where capitals come first, hence "Good" before "ab".
        Assert.Equal(
            ["block.json", "blocks/Wall/block.json", "level.json", "materials/Good.json", "materials/ab.json", "thumbnail.jpg"],
            data.Names(Foo));
    }

    [Fact]
    public void Groups_with_invalid_or_clashing_names_stay_in_their_level_and_are_built()
    {
        // The first two lead out of the folder. "wall" and "Wall" are the same file where case
        // doesn't count, "Root" differs only in case from the "root" that holds the placed blocks,
        // and a colon isn't allowed in file names everywhere.
        string[] names = ["../../out", "..", "wall", "Wall", "Root", "a:b", "a-b"];
        // Each placed item refers to a group by its ID. The names "At" and "In" tell the item in
        // the level from the root of the group that is built for it.
        var placed = names.Select(name => "{'Item':{'Name':'At " + name + "','ID':'" + name + "','Group':true}}");
        var groups = names.Select(name => "'" + name + "':{'Item':{'Name':'In " + name + "'},'Children':[" + Brick + "]}");
        data.With(Foo + ".json={'Materials':[],'BlockGroups':{'root':{'Children':[{'Item':{'ID':'Start'}},"
            + string.Join(',', placed) + "]}," + string.Join(',', groups) + "}}");

        // Start isn't called here, so loading the level for play has to cope with the old file
        // itself.
        using var run = LevelRun.LoadUntilCountdown(data.Path, "Misc/Foo");
        Assert.All(names, name => Assert.Same(run.Find("At " + name), run.Find("In " + name).Parent));
        Assert.All(data.Names("Campaigns"), file => Assert.StartsWith("Misc/Foo/", file));
    }

    /// <summary>
    /// Materials, textures of different colours, groups and blocks each have their own case. 450
    /// materials in a level are accepted in the test of the huge campaign, 501 are not.
    /// </summary>
    [Theory]
    [InlineData("Materials", "[", "{'Name':'m#'}", 501, "]")]
    [InlineData("Materials", "[", "{'Color':'0x#','Texture':1}", 101, "]")]
    [InlineData("BlockGroups", "{", "'g#':{}", 501, "},'Materials':[]")]
    [InlineData("BlockGroups", "{'root':{'Children':[", "{}", 1_500_000, "]}}")]
    public void A_level_with_too_much_content_is_refused(string key, string open, string entry, int count, string close)
    {
        // Counting from 100,000 gives each entry a different number with six digits, so "0x#"
        // becomes a complete colour such as 0x100000.
        var entries = Enumerable.Range(100_000, count).Select(number => entry.Replace("#", $"{number}"));
        data.With($"{Foo}/info.json={{'{key}':{open}{string.Join(',', entries)}{close}}}");
        Assert.Equal(["Cannot migrate misc level [Foo]"], data.Start());
        // An earlier step may already have added a few files when the level is refused, but there
        // must not be one for each entry.
        Assert.InRange(data.Names(Foo).Length, 1, 3);
    }

    [Theory]
    [InlineData(Foo + "/materials", "outside")]
    [InlineData(Foo + "/blocks", "outside")]
    [InlineData(Foo + "/blocks/Wall", "outside")]
    [InlineData(Foo + "/scripts", "outside")]
    [InlineData(Foo + "/thumbnail.jpg", "outside/info.json")]
    [InlineData(Foo + "/level.json", "/dev/zero")]
    [InlineData("Campaigns/Misc/Bar", "outside")]
    [InlineData("Campaigns/Misc/Bar.json", "outside/info.json")]
    [InlineData("Campaigns/Trip", "outside")]
    public void Symbolic_links_are_not_followed(string link, string target)
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Making links needs special rights there.");
        // The level has a picture, a material and a group, so that its conversion has a reason to
        // write to the linked places.
        data.With("outside/info.json={}", Foo + "/info.json={'Thumbnail':" + Picture + ",'Materials':[{}],'BlockGroups':" + Groups + "}");
        Directory.CreateDirectory(Path.GetDirectoryName(data[link])!);
        File.CreateSymbolicLink(data[link], data[target]);
        // The messages are not compared, as only the files behind the links matter here.
        data.Start();
        Assert.Equal(["info.json={}"], data.Files("outside"));
        Assert.False(File.Exists(data["Campaigns/Misc/Bar/level.json"])); // "Bar.json" would be moved there.
    }
}
