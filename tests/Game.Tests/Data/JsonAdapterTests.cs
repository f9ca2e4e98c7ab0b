/*
 * Checks what JsonAdapter writes, restores and caches, with a file as its layer. The tests also
 * use the layer directly, to see the raw text or to change it without the adapter's knowledge.
 */
using Rollendra.Game.Data;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Data;

public sealed class JsonAdapterTests : IDisposable
{
    private readonly TemporaryFolder temp = new();

    private sealed class Tally
    {
        /// <summary>
        /// Starts at 3 so that a count left out of the file can be told from one restored as 0.
        /// </summary>
        public int Count = 3;
        public DayOfWeek Day;
        public List<string> Tags = ["made"];
    }

    private FileJsonLayer Layer => new() { Path = temp["tally.json"] };

    public void Dispose() => temp.Dispose();

    [Fact]
    public void Zero_is_not_written_but_restored()
    {
        var adapter = new JsonAdapter<Tally>(Layer, cache: false);
        adapter.BeforeWrite += tally => tally!.Day = DayOfWeek.Friday; // This is written too.
        adapter.Write(new Tally { Count = 0, Tags = ["own"] });

        var writtenWithoutSpaces = string.Concat(Layer.Read()!.Split());
        Assert.Equal("""{"Day":"Friday","Tags":["own"]}""", writtenWithoutSpaces);

        // A new Tally would have the count 3.
        var read = adapter.Read()!;
        Assert.Equal((0, "own"), (read.Count, Assert.Single(read.Tags)));
    }

    [Theory]
    [InlineData(true, 2)]
    [InlineData(false, 4)]
    public void Only_reading_fills_the_cache(bool cache, int second)
    {
        var adapter = new JsonAdapter<Tally>(Layer, cache);
        var heard = new List<int>();
        adapter.AfterRead += tally => heard.Add(tally!.Count);
        adapter.Write(new Tally { Count = 1 });

        // The first read must give 2, not the 1 written before. With a cache, the second read
        // repeats 2 and misses the 4, but still raises AfterRead.
        Layer.Write("""{ "Count": 2 }""");
        adapter.Read();
        Layer.Write("""{ "Count": 4 }""");
        adapter.Read();

        Assert.Equal([2, second], heard);
    }
}
