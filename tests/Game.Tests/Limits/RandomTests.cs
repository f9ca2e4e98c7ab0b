using Xunit;

namespace Rollendra.Game.Tests.Limits;

/// <summary>Random cases from a few fixed seeds. The command "bench hostile" plays as many others as you like.</summary>
public sealed class RandomTests
{
    [Fact]
    public void Marbles_keep_working_among_random_blocks()
    {
        LoggedErrors.Allow();
        Assert.All(Enumerable.Range(33, 6), seed => Assert.Null(new RandomYard(seed).Play()));
    }

    [Fact]
    public void Saving_and_reopening_a_randomly_edited_level_changes_nothing()
    {
        LoggedErrors.Allow();
        Assert.All(Enumerable.Range(0, 2), seed => Assert.Null(RandomAuthor.EditAndCheck(seed, saves: 3)));
    }
}
