using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public class ContainerTests
{
    [Theory]
    [InlineData(3, "", "")]
    [InlineData(3, "ab", "ab")]
    [InlineData(3, "abcd", "bcd")]
    [InlineData(1, "abc", "c")]
    public void A_circular_buffer_keeps_the_newest_oldest_first(int size, string added, string kept)
    {
        var buffer = new CircularBuffer<char>(size);
        foreach (var letter in added) buffer.Add(letter);
        Assert.Equal(kept, string.Concat(buffer));
    }

    [Fact]
    public void A_circular_buffer_needs_room() => Assert.ThrowsAny<Exception>(() => new CircularBuffer<int>(0));

    [Fact]
    public void Options_survive_their_older_stored_form()
    {
        var options = Utils.FromJson<Options>("""{ "options": ["a", "b"], "selectedOptions": ["b"], "allowMultiple": true }""")!;

        Assert.Equal(["a", "b"], options.options);
        Assert.True(options.HasOption("b"));
        Assert.False(options.HasOption("B"));
        Assert.Equal((false, true), (options.allowOff, options.allowMultiple));
        Assert.Empty(Utils.FromJson<Options>("{}")!.options);
    }

    [Fact]
    public void Options_equal_only_with_the_same_selection_object()
    {
        var options = new Options(["a"], ["a"], false, false);
        var same = new Options(null, null, true, true) { selectedOptions = options.selectedOptions };

        Assert.True(options == same);
        Assert.Equal(options.GetHashCode(), same.GetHashCode());
        Assert.False(options == new Options(["a"], ["a"], false, false));
        Assert.False(options == null);
    }
}
