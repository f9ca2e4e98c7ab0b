using Rollendra.Game.Shell;
using Xunit;

namespace Rollendra.Game.Tests.Shell;

/// <summary>
/// As a head start, the game compiles the code of a race before it is needed. It also works without that, only slower, so nothing but these
/// tests would show that its list of namespaces is outdated.
/// </summary>
public sealed class HeadStartTests
{
    [Fact]
    public void Every_namespace_that_is_compiled_ahead_exists()
    {
        var found = HeadStart.TypesNeededInRace().Select(type => type.Namespace).ToHashSet();
        Assert.All(HeadStart.Namespaces, name => Assert.Contains("Rollendra." + name, found));
    }

    [Fact]
    public void The_rehearsed_records_can_be_read_and_written()
    {
        Assert.Null(Xunit.Record.Exception(HeadStart.WarmUpJsonReading));
        Assert.Null(Xunit.Record.Exception(HeadStart.WarmUpJsonWriting));
    }
}
