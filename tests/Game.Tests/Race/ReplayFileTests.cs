using System.Text;
using Rollendra.Engine.Maths;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Race;

public sealed class ReplayFileTests : IDisposable
{
    private const string Corrupted = "Your file needs to be migrated to newer version or is corrupted.";
    private readonly TemporaryFolder temp = new();

    public void Dispose() => temp.Dispose();

    /// <summary>Each ball rolls along x, one unit a sample, in a lane of its own.</summary>
    internal static ReplayFile Rolling(int samples, params string?[] ids) => new()
    {
        Campaign = "Mine",
        Level = "Yard",
        EntityIds = ids,
        Snapshots =
        [
            .. Enumerable.Range(0, samples).Select(i => new Snapshot(
                i * 0.5f, ids.Select((_, lane) => new State(new Vector3(i, 1, lane), new Vector3(0, (350 + i * 20) % 360, 0))).ToArray())),
        ],
    };

    private string Save(string name, byte[] bytes)
    {
        File.WriteAllBytes(temp[name], bytes);
        return temp[name];
    }

    [Fact]
    public void A_file_is_a_header_a_zero_and_little_endian_floats()
    {
        var replay = Rolling(2, "ghost");
        replay.Version = new Version(1, 5, 0);
        replay.WorkshopId = -1;
        var bytes = ReplaySeriliazer.Write(replay);

        var end = Array.IndexOf(bytes, (byte)0);
        var header = string.Concat(Encoding.UTF8.GetString(bytes, 0, end).Where(letter => !char.IsWhiteSpace(letter)));
        Assert.Equal("""{"Version":"1.5.0","WorkshopId":-1,"Campaign":"Mine","Level":"Yard","EntityIds":["ghost"]}""", header);
        Assert.Equal("0000003F" + "0000803F0000803F00000000" + "000000000000204100000000", Convert.ToHexString(bytes[(end + 29)..]));

        var read = ReplaySeriliazer.Read(bytes);
        Assert.Equal("p1", Assert.Single(read.EntityIds));
        Assert.Equal(replay.Snapshots[1].States[0], read.Snapshots[1].States[0]);
        Assert.Single(ReplaySeriliazer.Read(bytes[..^1]).Snapshots);
    }

    [Theory]
    [InlineData("p3[Eve]", "p3", "Eve")]
    [InlineData("P2", "P2", null)]
    [InlineData("p1p2", null, null)]
    [InlineData("ghost", null, null)]
    [InlineData(null, null, null)]
    public void An_id_names_a_slot_and_perhaps_a_player(string? id, string? slot, string? name) =>
        Assert.Equal((slot, name), ReplaySeriliazer.DecodeEntityId(id));

    [Fact]
    public void Merged_replays_hold_all_balls_and_who_has_finished_stays_there()
    {
        var ann = Rolling(100, "p1");
        ann.Author = "Ann";
        var first = Save("a.rpl", ReplaySeriliazer.Write(ann));
        var second = Save("b.rpl", ReplaySeriliazer.Write(Rolling(60, "what", "p1[Bob]")));

        Assert.Equal(temp["merged.rpl"], ReplayFiles.Merge([first, second]));
        var merged = ReplayFiles.Load(temp["merged.rpl"]);
        Assert.Equal("p1[Ann],,p2[Bob]", string.Join(",", merged.EntityIds));
        Assert.Equal(("Ann, ", "Yard", 100), (merged.Author, merged.Level, merged.Snapshots.Count));
        Assert.Equal([80, 59, 59], merged.Snapshots[80].States.Select(state => state.position.x));
        Assert.Equal(40, merged.Snapshots[80].Time);
        Assert.Equal("Replay files null or empty.", Assert.Throws<ArgumentException>(() => ReplayFiles.Merge([])).Message);
    }

    [Fact]
    public void Replays_of_two_levels_are_not_merged()
    {
        var elsewhere = Rolling(2, "p1");
        elsewhere.Level = "Garden";
        string[] paths = [Save("a.rpl", ReplaySeriliazer.Write(Rolling(2, "p1"))), Save("b.rpl", ReplaySeriliazer.Write(elsewhere))];
        Assert.Throws<ArgumentException>(() => ReplayFiles.Merge(paths));
        Assert.False(File.Exists(temp["merged.rpl"]));
    }

    [Theory]
    [InlineData("", Corrupted)]
    [InlineData("no header at all", Corrupted)]
    [InlineData("PNG\0\0\0", Corrupted)]
    [InlineData("null\0", Corrupted)]
    [InlineData("{}\0", Corrupted)]
    [InlineData("{'EntityIds':[]}\0abcd", Corrupted)]
    [InlineData("{'EntityIds':['p1'],'Version':'soon'}\0", Corrupted)]
    [InlineData("{'EntityIds':['p1']}\0~~~~~~~~~~~~~~~~~~~~~~~~~~~~", Corrupted)]
    [InlineData("{'EntityIds':['p5']}\0AAAAAAAAAAAAAAAAAAAAAAAAAAAA", Corrupted)]
    [InlineData("{'EntityIds':['p1']}\0AAAA", "Replay file is empty.")]
    public void What_is_no_replay_is_refused_in_words(string content, string message) =>
        Assert.Equal(message, Refusal(Save("x.rpl", Encoding.UTF8.GetBytes(content))));

    [Fact]
    public void Missing_huge_and_endless_files_are_refused_unread()
    {
        Assert.Equal("Missing replay file.", Refusal(null));
        Assert.StartsWith("Could not read file. [", Refusal(temp["none.rpl"]));

        using (var huge = File.OpenWrite(Save("huge.rpl", ReplaySeriliazer.Write(Rolling(2, "p1"))))) huge.SetLength(40_000_000);
        Assert.Equal(Corrupted, Refusal(temp["huge.rpl"]));

        if (OperatingSystem.IsWindows()) return;
        File.CreateSymbolicLink(temp["endless.rpl"], "/dev/zero");
        Assert.Equal(Corrupted, Refusal(temp["endless.rpl"]));
    }

    private static string Refusal(string? path) => Assert.Throws<ArgumentException>(() => ReplayFiles.Load(path)).Message;
}
