using Rollendra.Game.Shell;
using Xunit;

namespace Rollendra.Game.Tests.Shell;

/// <summary>The game goes on without its head start, only slower, so nothing else would tell when that falls behind the code.</summary>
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
