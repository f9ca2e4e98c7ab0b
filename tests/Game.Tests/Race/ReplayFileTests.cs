/*
 * Checks the format of replay files, byte by byte where it matters, and how files are merged or
 * refused. Rolling makes replays with predictable numbers, which other tests use as well. Save
 * writes bytes into the temporary folder, and LoadAndGetError turns a refusal into its message. A
 * file is a JSON header, a zero byte and then samples, each with a time and six floats per ball.
 */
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

    /// <summary>
    /// There is a sample for each half second, in which all balls roll by one unit along x. Each has a lane of its own, at another z. They
    /// turn by 20 degrees a sample, beginning at 350, so that they soon pass from 360 to 0.
    /// </summary>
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
    public void A_replay_file_has_a_header_a_zero_byte_and_little_endian_floats()
    {
        var replay = Rolling(2, "ghost");
        // Version and workshop id are set because the header is compared as a whole.
        replay.Version = new Version(1, 5, 0);
        replay.WorkshopId = -1;
        var bytes = ReplaySeriliazer.Write(replay);

        var headerLength = Array.IndexOf(bytes, (byte)0);
        // Spaces and line breaks in the header don't matter, so they are removed before the
        // comparison.
        var header = string.Concat(Encoding.UTF8.GetString(bytes, 0, headerLength).Where(letter => !char.IsWhiteSpace(letter)));
        Assert.Equal("""{"Version":"1.5.0","WorkshopId":-1,"Campaign":"Mine","Level":"Yard","EntityIds":["ghost"]}""", header);

        // A sample has 7 floats of 4 bytes. The second one has the time 0.5, the position (1, 1, 0) and the rotation (0, 10, 0).
        var secondSample = headerLength + 1 + 7 * 4;
        // As little-endian floats, 0.5 is 0000003F, 1 is 0000803F and 10 is 00002041. The angle is
        // 10 because 350 + 20 passes 360.
        Assert.Equal("0000003F" + "0000803F0000803F00000000" + "000000000000204100000000", Convert.ToHexString(bytes[secondSample..]));

        // The first versions of the game called their only ball "ghost".
        var read = ReplaySeriliazer.Read(bytes);
        // Read does this renaming. DecodeEntityId itself finds no slot in "ghost", as the next
        // test shows.
        Assert.Equal("p1", Assert.Single(read.EntityIds));
        Assert.Equal(replay.Snapshots[1].States[0], read.Snapshots[1].States[0]);

        // Without its last byte, the second sample is left out.
        Assert.Single(ReplaySeriliazer.Read(bytes[..^1]).Snapshots);
    }

    [Theory]
    [InlineData("p3[Eve]", "p3", "Eve")]
    [InlineData("P2", "P2", null)]
    [InlineData("p1p2", null, null)]
    [InlineData("ghost", null, null)]
    [InlineData(null, null, null)]
    public void A_balls_id_contains_a_slot_and_perhaps_a_players_name(string? id, string? slot, string? name) =>
        Assert.Equal((slot, name), ReplaySeriliazer.DecodeEntityId(id));

    [Fact]
    public void Merging_replays_keeps_all_balls_and_those_that_end_earlier_stay_where_they_are()
    {
        var ann = Rolling(100, "p1");
        ann.Author = "Ann";
        var first = Save("a.rpl", ReplaySeriliazer.Write(ann));
        // This replay has 60 samples and the first has 100, so its balls run out at sample 59.
        var second = Save("b.rpl", ReplaySeriliazer.Write(Rolling(60, "what", "p1[Bob]")));

        Assert.Equal(temp["merged.rpl"], ReplayFiles.Merge([first, second]));
        var merged = ReplayFiles.Load(temp["merged.rpl"]);

        // Valid ids are numbered anew, and invalid ones become empty. The second replay has no author.
        Assert.Equal("p1[Ann],,p2[Bob]", string.Join(",", merged.EntityIds));
        // The authors are joined by a comma even if one is empty, hence the end of "Ann, ". The
        // merged replay is as long as the longest one.
        Assert.Equal(("Ann, ", "Yard", 100), (merged.Author, merged.Level, merged.Snapshots.Count));
        // At sample 80 Ann's ball is at x = 80, while the other two still lie at 59, their last
        // place.
        Assert.Equal([80, 59, 59], merged.Snapshots[80].States.Select(state => state.position.x));
        Assert.Equal(80 * 0.5f, merged.Snapshots[80].Time);
        Assert.Equal("Replay files null or empty.", Assert.Throws<ArgumentException>(() => ReplayFiles.Merge([])).Message);
    }

    [Fact]
    public void Replays_of_two_levels_are_not_merged()
    {
        var elsewhere = Rolling(2, "p1");
        elsewhere.Level = "Garden";
        string[] paths = [Save("a.rpl", ReplaySeriliazer.Write(Rolling(2, "p1"))), Save("b.rpl", ReplaySeriliazer.Write(elsewhere))];
        Assert.Throws<ArgumentException>(() => ReplayFiles.Merge(paths));
        // The levels must be compared before anything is written.
        Assert.False(File.Exists(temp["merged.rpl"]));
    }

    /// <summary>
    /// What follows \0 is read as samples, and one ball needs 28 bytes for each. "AAAA" has only 4,
    /// so that file has a good header but no sample, which gives a message of its own. "p5" is
    /// refused because there is no such slot.
    /// </summary>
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
    public void A_damaged_replay_is_refused_with_a_message(string content, string message) =>
        Assert.Equal(message, LoadAndGetError(Save("x.rpl", Encoding.UTF8.GetBytes(content))));

    [Fact]
    public void Missing_huge_and_endless_files_are_refused_unread()
    {
        Assert.Equal("Missing replay file.", LoadAndGetError(null));
        Assert.StartsWith("Could not read file. [", LoadAndGetError(temp["none.rpl"]));

        var hugeReplay = Save("huge.rpl", ReplaySeriliazer.Write(Rolling(2, "p1")));
        // The valid replay is extended to 40 million bytes, so its header can still be read. The
        // file is closed again before it is loaded.
        using (var file = File.OpenWrite(hugeReplay)) file.SetLength(40_000_000);
        Assert.Equal(Corrupted, LoadAndGetError(hugeReplay));

        if (OperatingSystem.IsWindows()) return;
        // This device reports no length but never stops giving zeros. Checking the length
        // beforehand is not enough; reading itself must have a limit.
        File.CreateSymbolicLink(temp["endless.rpl"], "/dev/zero");
        Assert.Equal(Corrupted, LoadAndGetError(temp["endless.rpl"]));
    }

    /// <summary>
    /// Assert.Throws wants exactly this type, so a subclass such as ArgumentNullException would
    /// fail too.
    /// </summary>
    private static string LoadAndGetError(string? path) => Assert.Throws<ArgumentException>(() => ReplayFiles.Load(path)).Message;
}
