using Rollendra.Game.Data;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Data;

public sealed class JsonAdapterTests : IDisposable
{
    private readonly TemporaryFolder temp = new();

    private sealed class Tally
    {
        public int Count = 3;
        public DayOfWeek Day;
        public List<string> Tags = ["made"];
    }

    private FileJsonLayer Layer => new() { Path = temp["tally.json"] };

    public void Dispose() => temp.Dispose();

    [Fact]
    public void Defaults_are_left_out_and_come_back_as_defaults()
    {
        var adapter = new JsonAdapter<Tally>(Layer, cache: false);
        adapter.BeforeWrite += tally => tally!.Day = DayOfWeek.Friday;
        adapter.Write(new Tally { Count = 0, Tags = ["own"] });

        Assert.Equal("""{"Day":"Friday","Tags":["own"]}""", string.Concat(Layer.Read()!.Split()));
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

        Layer.Write("""{ "Count": 2 }""");
        adapter.Read();
        Layer.Write("""{ "Count": 4 }""");
        adapter.Read();

        Assert.Equal([2, second], heard);
    }
}
