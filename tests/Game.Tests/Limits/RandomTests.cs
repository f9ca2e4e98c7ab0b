using Xunit;

namespace Rollendra.Game.Tests.Limits;

/// <summary>Random cases from a few fixed seeds. "bench hostile" plays as many further ones as you like.</summary>
public sealed class RandomTests
{
    [Fact]
    public void A_marble_survives_whatever_an_author_puts_in_its_way()
    {
        LoggedErrors.Allow();
        Assert.All(Enumerable.Range(33, 6), seed => Assert.Null(new RandomYard(seed).Play()));
    }

    [Fact]
    public void A_level_comes_back_as_it_was_whatever_an_author_did()
    {
        LoggedErrors.Allow();
        Assert.All(Enumerable.Range(0, 2), seed => Assert.Null(RandomAuthor.Work(seed, saves: 3)));
    }
}
