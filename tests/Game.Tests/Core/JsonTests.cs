/*
 * Checks how Utils and its relatives write and read JSON, and how colours are converted to and
 * from hexadecimal text. Record is the common sample: the tests change some members, write it with
 * the plain or the catalogue profile, read it back and look at both the text and the copy. The two
 * profiles treat null, 0 and default lists in opposite ways, so data written with one shouldn't be
 * expected to read the same with the other.
 */
using System.Text;
using System.Text.RegularExpressions;
using Newtonsoft.Json;
using Rollendra.Engine.Maths;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public class JsonTests
{
    /// <summary>
    /// With this attribute, the combined value 3 is written as "Race, Arena" and not as a number.
    /// </summary>
    [Flags]
    private enum Mode
    {
        Race = 1,
        Arena = 2,
    }

    /// <summary>
    /// Each default differs from null, 0 and an empty list, so that a member which was skipped can
    /// be told from one which was read.
    /// </summary>
    private class Record
    {
        public string? Name = "unnamed";
        public int Count = 3;
        public Mode Mode = Mode.Race | Mode.Arena;
        public List<string> Tags = ["made"];
        public Version Version = new(1, 4, 1);
        public Color Tint = new(1, 0.5f, 0);
        public Vector3 Place = new(0, 1, 0);
        public bool[,] Grid = { { true, false }, { false, true } };

        /// <summary>
        /// The only constructor is private, so reading works only if the JSON settings allow such
        /// constructors. The tests use Make instead.
        /// </summary>
        private Record()
        {
        }

        public static Record Make() => new();
    }

    [Fact]
    public void Comments_are_allowed_anywhere_in_a_record()
    {
        using var folder = new TemporaryFolder();
        const string tree = """
            {"Item":{"Name":"root"},"Children":[{"Item":{"ID":"Hut","Group":true,"Attributes":{"scale":"2, 1, 2","Odd":[1,{"a":2}]}}}]}
            """;
        const string campaign = """{"Tags":["a"],"Chapters":[{"Name":"One","Levels":[{"Name":"a","LevelTimes":{"Time":9}}]}]}""";

        // Several ways to read a record.
        (string Text, Func<string, object?> Read)[] cases =
        [
            (tree, FromFile<TreeNode<SerializedBlock>>),
            (tree, text => Utils.FromJson<TreeNode<SerializedBlock>>(text)),
            (tree, text => FileContents.Read(Encoding.UTF8.GetBytes(text))),
            (tree, PlacedGroups),
            (campaign, FromFile<Campaign>),
        ];
        foreach (var (text, read) in cases)
        {
            // Round each bracket and comma, except for commas within texts, which a space follows.
            var commented = Regex.Replace(text, @"[{}\[\]]|,(?! )", "/* a */$0// b\n");
            // Each name gets a comment between its colon and its value. The line break in the
            // replacement above is needed to end the // comment, which would otherwise swallow the
            // rest of the text.
            commented = commented.Replace("\":", "\":/* c */") + "/* d */";
            // Written back as JSON, results of different types can be compared without an Equals
            // of their own.
            Assert.Equal(Utils.ToJson(read(text)), Utils.ToJson(read(commented)));
        }

        object? FromFile<T>(string text)
        {
            // The storage is asked for "record" and adds the extension itself.
            File.WriteAllText(folder["record.json"], text);
            return new JsonFileStorage(folder.Path).Read<T>("record");
        }

        static object? PlacedGroups(string text)
        {
            var groups = new List<string>();
            // Here the result is what the callback receives, the ids of the groups, and not the
            // returned contents.
            FileContents.Read(Encoding.UTF8.GetBytes(text), (id, _) => groups.Add(id));
            return groups;
        }
    }

    [Fact]
    public void The_plain_profile_writes_all_values_and_replaces_default_lists()
    {
        var source = Record.Make();
        // If null and 0 were left out of the text, the copy would come back with the defaults
        // "unnamed" and 3.
        source.Name = null;
        source.Count = 0;
        source.Tags = ["a"];

        var text = Utils.ToJson(source)!;
        var copy = Utils.FromJson<Record>(text)!;

        // Mode and version are Record's defaults. "Normalized" would be a calculated property of its vector.
        Assert.Contains("\"Name\": null", text);
        Assert.Contains("\"Mode\": \"Race, Arena\"", text);
        Assert.Contains("\"Version\": \"1.4.1\"", text);
        Assert.DoesNotContain("Normalized", text);
        Assert.Null(copy.Name);
        Assert.Equal(0, copy.Count);
        Assert.Equal(["a"], copy.Tags);
        Assert.Equal(source.Place, copy.Place);
        Assert.Equal(source.Tint, copy.Tint);
        Assert.Equal(source.Grid, copy.Grid);
        // A member that is missing from the text keeps the value that the constructor gave it.
        Assert.Equal(Record.Make().Count, Utils.FromJson<Record>("{}")!.Count);
        // Enumerations are written as names but can also be read from numbers.
        Assert.Equal(Mode.Arena, Utils.FromJson<Record>("""{ "Mode": 2 }""")!.Mode);
    }

    [Fact]
    public void The_catalogue_profile_skips_null_and_0_and_adds_to_default_lists()
    {
        var source = Record.Make();
        source.Name = null;
        source.Count = 0;
        source.Tags = ["a"];

        var text = Utils.ToJson(source, JsonProfiles.Catalogue())!;
        var copy = Utils.FromJson<Record>(text, JsonProfiles.Catalogue())!;

        Assert.DoesNotContain("Name", text);
        Assert.Contains("\"Tint\": \"0xFF7F00FF\"", text);
        // The null was never written, so the copy has the constructor's value again. Null and 0
        // don't survive a round trip in this profile.
        Assert.Equal("unnamed", copy.Name);
        Assert.Equal(3, copy.Count);
        // The text holds only "a". It is added to the list that the constructor made, whereas the
        // plain profile replaces that list.
        Assert.Equal(["made", "a"], copy.Tags);

        // Even a 0 in the text is skipped, so the record keeps its own default.
        Assert.Equal(3, Utils.FromJson<Record>("""{ "Count": 0 }""", JsonProfiles.Catalogue())!.Count);
    }

    [Fact]
    public void Invalid_members_are_skipped_only_on_request_and_with_the_default_profile()
    {
        const string text = """{ "Count": "many", "Name": "x" }""";

        var forgiven = Utils.FromJson<Record>(text, ignoreErrors: true)!;
        // "many" is no number, so Count keeps its default of 3, and reading goes on to Name.
        Assert.Equal(("x", 3), (forgiven.Name, forgiven.Count));
        Assert.ThrowsAny<JsonException>(() => Utils.FromJson<Record>(text));
        // As soon as a profile is passed, its own handling of errors applies and ignoreErrors has
        // no effect.
        Assert.ThrowsAny<JsonException>(() => Utils.FromJson<Record>(text, JsonProfiles.Plain(), ignoreErrors: true));
    }

    [Fact]
    public void Null_is_converted_to_null()
    {
        // The result is a null reference, not the JSON text "null".
        Assert.Null(Utils.ToJson<Record>(null));
        Assert.Null(Utils.ToJsonOld<Record>(null));
        Assert.Null(Utils.FromJson<Record>(null));
        Assert.Null(Utils.CloneJson<Record>(null));
    }

    [Fact]
    public void The_older_form_can_be_written_on_one_line()
    {
        Assert.Equal("[true,false]", Utils.ToJsonOld(new[] { true, false }, ignoreFormating: true));
        Assert.Contains('\n', Utils.ToJsonOld(new[] { true, false })!);
    }

    /// <summary>A hostile text that nests without end must not overflow the stack of a worker thread.</summary>
    [Fact]
    public void Deep_trees_can_be_read_but_endless_nesting_is_refused()
    {
        var root = new TreeNode<string>("0");
        var node = root;

        // Each node and its list of children take two of the 1,000 levels that are allowed.
        for (var i = 1; i < 490; i++) node = node.AddChild(i.ToString());

        // The root and its 489 descendants make 490 nodes, and thus up to 980 levels.
        Assert.Equal(root, Utils.FromJson<TreeNode<string>>(Utils.ToJson(root)));

        // This opens 200,000 levels and closes none. Only an exception will do, since .NET can't
        // catch a stack overflow and the whole test run would end.
        var endless = string.Concat(Enumerable.Repeat("""{"Children":[""", 100_000));
        foreach (var profile in new[] { JsonProfiles.Plain(), JsonProfiles.Catalogue() })
            Assert.ThrowsAny<JsonException>(() => Utils.FromJson<TreeNode<string>>(endless, profile));
    }

    /// <summary>
    /// A half becomes 127.5 and then 7F. Values outside 0 to 1 aren't clamped: 1.5 gives 382, or
    /// 17E, and -0.1 gives -25, written as FFFFFFE7, so the last text is longer than usual.
    /// </summary>
    [Theory]
    [InlineData(1, 0.5f, 0, 1, "0xFF7F00FF")]
    [InlineData(0.3f, 0.7f, 0.9f, 1, "0x4CB2E5FF")]
    [InlineData(1.5f, -0.1f, 0, 0, "0x17EFFFFFFE70000")]
    public void Hexadecimal_colours_are_truncated_not_rounded(float r, float g, float b, float a, string text) =>
        Assert.Equal(text, new Color(r, g, b, a).colorToHex());

    /// <summary>
    /// "0x" and "#" are optional, and six digits mean full opacity. A space is accepted in place of
    /// a leading digit, so " F" is 15. Null and texts with too few digits give opaque black instead
    /// of an error.
    /// </summary>
    [Theory]
    [InlineData("0x0066ff", 0, 102, 255, 255)]
    [InlineData("#FF000080", 255, 0, 0, 128)]
    [InlineData("FFE700", 255, 231, 0, 255)]
    [InlineData("0x F0000", 15, 0, 0, 255)]
    [InlineData("", 0, 0, 0, 255)]
    [InlineData(null, 0, 0, 0, 255)]
    [InlineData("#", 0, 0, 0, 255)]
    [InlineData("0x12345", 0, 0, 0, 255)]
    public void Hexadecimal_colours_are_read(string? text, int r, int g, int b, int a) =>
        Assert.True(new Color(r / 255f, g / 255f, b / 255f, a / 255f).Equals(Extensions.hexToColor(text)));

    /// <summary>
    /// Only a small x belongs to the prefix, so the capital one is read as a digit and fails like
    /// the G.
    /// </summary>
    [Theory]
    [InlineData("0XFF0000")]
    [InlineData("0xGG0000")]
    public void Colours_of_other_characters_are_refused(string text) =>
        Assert.Throws<FormatException>(() => Extensions.hexToColor(text));

    [Fact]
    public void A_copy_of_blocks_keeps_a_text_that_looks_like_a_date()
    {
        // By default, Json.NET turns a text of this form into a date where the target has no fixed
        // type, so a copy made through JSON could return something else.
        const string text = "2026-12-24T18:00:00";
        var sign = new SerializedBlock { Name = text, Attributes = { ["text_0_text"] = text } };

        var copy = new TreeNode<SerializedBlock>(sign).Copy().Item;

        Assert.Equal((text, text), (copy.Name, copy.Attributes["text_0_text"]));
    }
}
