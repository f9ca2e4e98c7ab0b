/*
 * Checks that copying a block loses none of the values that an author can set. The first test
 * inspects the types by reflection and finds settable properties whose own field isn't marked as
 * stored. The second fills real blocks with values, copies them with Copies.Make and compares both
 * sides, which also covers properties that have no field of their own.
 */
using System.Reflection;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Limits;
using Rollendra.Game.Tests.Shell;
using Xunit;

namespace Rollendra.Game.Tests.Blocks;

/// <summary>Grids, emitters and scripts copy blocks while a level is played. The copies need all values that the author has set.</summary>
public sealed class CopyTests
{
    [Fact]
    public void Every_value_that_authors_can_set_is_marked_to_be_copied()
    {
        // NonPublic is needed for the hidden fields behind automatic properties. DeclaredOnly
        // lists a property just with the type that declares it, where its field is too.
        const BindingFlags flags = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        var lost = typeof(Block).Assembly.GetTypes().SelectMany(type => type.GetProperties(flags))
            .Where(property => property.IsDefined(typeof(BuilderFieldAttribute)))
            .Select(property => property.DeclaringType!.GetField($"<{property.Name}>k__BackingField", flags))
            .Where(field => field is not null && !field.IsDefined(typeof(StoredAttribute)));
        Assert.Empty(lost);
    }

    /// <summary>Compares the values themselves, because many properties keep theirs in another field or component.</summary>
    [Fact]
    public void A_copy_of_any_block_has_the_values_of_its_original()
    {
        using var folder = new TemporaryFolder();
        using var run = new GameRun(folder.Path);
        var values = new PlausibleValues(1);
        var lost = new List<string>();

        var templates = LevelDeserializer.Prefabs.Values.Select(prefab => TemplateRegistry.Create(prefab.Path));
        // Components that authors can add to a block are each tried on a fresh plain block.
        var extended = BlockFragment.DynamicComopnents.Values.Select(add => add(TemplateRegistry.Create("Static/Block")).SceneObject);
        foreach (var original in templates.Concat(extended))
        {
            var attributes = original.GetComponents<BlockFragment>().SelectMany(fragment => fragment.Attributes);
            // An attribute without a suitable value keeps the one it has.
            foreach (var attribute in attributes.Where(attribute => !attribute.ReadOnly))
                if (values.For(attribute, attribute.Value) is { } value) attribute.Value = value;

            var copy = Copies.Make(original);
            // Pairs the values by position. The names are part of the pairs, so parts in another
            // order count as differences too.
            var differences = Values(original).Zip(Values(copy)).Where(pair => !pair.First.Equals(pair.Second));
            lost.AddRange(differences.Select(pair => $"{original.Name} {pair}"));
        }

        Assert.Empty(lost);
    }

    /// <summary>
    /// Takes only value types, whose boxed values are compared by content.
    /// </summary>
    private static IEnumerable<(string Name, object? Value)> Values(SceneObject block) =>
        from part in block.GetComponentsInChildren<Component>()
        from property in part.GetType().GetProperties()
        where property.IsDefined(typeof(BuilderFieldAttribute)) && property.PropertyType.IsValueType
        select (part.GetType().Name + "." + property.Name, property.GetValue(part));
}
