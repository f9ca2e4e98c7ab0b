using Rollendra.Game.Shell;
using Xunit;

namespace Rollendra.Game.Tests.Shell;

/// <summary>
/// The game also works without its head start, only slower. So nothing but this test would show that the list of namespaces is outdated.
/// </summary>
public sealed class HeadStartTests
{
    [Fact]
    public void Every_namespace_that_is_compiled_ahead_exists()
    {
        var found = HeadStart.TypesOfARace().Select(type => type.Namespace).ToHashSet();
        Assert.All(HeadStart.Namespaces, name => Assert.Contains("Rollendra." + name, found));
    }

    [Fact]
    public void The_rehearsed_records_can_be_read_and_written()
    {
        Assert.Null(Xunit.Record.Exception(HeadStart.ReadRecords));
        Assert.Null(Xunit.Record.Exception(HeadStart.WriteRecords));
    }
}
