/*
 * Checks two small containers: a circular buffer that keeps the newest elements in order, and
 * Options, which can be read from older JSON and compared.
 */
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
    public void A_full_circular_buffer_drops_its_oldest_elements(int size, string added, string kept)
    {
        // With size 3, adding "abcd" overwrites the a, and enumeration begins at the oldest
        // element left, b.
        var buffer = new CircularBuffer<char>(size);
        foreach (var letter in added) buffer.Add(letter);
        Assert.Equal(kept, string.Concat(buffer));
    }

    [Fact]
    public void A_circular_buffer_cannot_have_size_0() => Assert.ThrowsAny<Exception>(() => new CircularBuffer<int>(0));

    [Fact]
    public void Options_can_be_read_from_their_older_stored_form()
    {
        var options = Utils.FromJson<Options>("""{ "options": ["a", "b"], "selectedOptions": ["b"], "allowMultiple": true }""")!;

        Assert.Equal(["a", "b"], options.options);
        Assert.True(options.HasOption("b"));
        Assert.False(options.HasOption("B"));
        // The JSON has no allowOff, so it is false.
        Assert.Equal((false, true), (options.allowOff, options.allowMultiple));
        // Missing lists are read as empty ones, not as null.
        Assert.Empty(Utils.FromJson<Options>("{}")!.options);
    }

    [Fact]
    public void Options_are_equal_only_if_they_share_their_selection()
    {
        var options = new Options(["a"], ["a"], false, false);
        // Options and flags differ, but the selection is the same list object, and that alone
        // decides equality.
        var sharing = new Options(null, null, true, true) { selectedOptions = options.selectedOptions };
        // Equal content in a list of its own isn't enough.
        var withSameContent = new Options(["a"], ["a"], false, false);

        Assert.True(options == sharing);
        Assert.Equal(options.GetHashCode(), sharing.GetHashCode());
        Assert.False(options == withSameContent);
        Assert.False(options == null);
    }
}
