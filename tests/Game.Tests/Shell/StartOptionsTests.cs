/*
 * Checks that StartOptions.Read turns a full set of switches into one value, compared as a whole,
 * and throws a StartException for a misspelt switch, a level without its campaign, a fifth player
 * or a missing value.
 */
using Rollendra.Engine.App;
using Rollendra.Game.Shell;
using Xunit;

namespace Rollendra.Game.Tests.Shell;

public sealed class StartOptionsTests
{
    [Fact]
    public void Switches_are_read()
    {
        var options = StartOptions.Read(["--level", "Colors/Blue A", "--players", "2", "--camera", "shared", "--seconds", "2.5"]);
        Assert.Equal(new StartOptions { Level = "Colors/Blue A", Players = 2, SharedCamera = true, Seconds = 2.5f }, options);
    }

    [Theory]
    [InlineData("--levle", "a")]
    [InlineData("--level", "Blue A")]
    [InlineData("--players", "5")]
    [InlineData("--seconds")]
    public void Wrong_switches_are_refused(params string[] arguments) =>
        Assert.Throws<StartException>(() => StartOptions.Read(arguments));
}
