using System.Reflection;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Xunit;

namespace Rollendra.Game.Tests.Blocks;

public sealed class CopyTests
{
    /// <summary>Grids, emitters and scripts lay copies, which have to be as their author made the original.</summary>
    [Fact]
    public void Copies_take_every_value_that_authors_can_set()
    {
        const BindingFlags own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        var lost = typeof(Block).Assembly.GetTypes().SelectMany(type => type.GetProperties(own))
            .Where(property => property.IsDefined(typeof(BuilderFieldAttribute)))
            .Select(property => property.DeclaringType!.GetField($"<{property.Name}>k__BackingField", own))
            .Where(field => field is not null && !field.IsDefined(typeof(StoredAttribute)));
        Assert.Empty(lost);
    }
}
