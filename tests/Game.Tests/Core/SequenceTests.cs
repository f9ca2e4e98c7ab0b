/*
 * Checks helpers for sequences, random choice, enumerations, equality, copying, bytes, decibels
 * and easing, by calling them on small values with known results. No scene or host is needed.
 * Where chance plays a part, a seeded generator makes the result repeatable, or the test checks
 * only what must hold for any outcome.
 */
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public class SequenceTests
{
    private sealed class Thing : EngineObject;

    /// <summary>
    /// Two names share the value 1 and one value is negative, so duplicates and the order both show
    /// in the result.
    /// </summary>
    private enum Twice
    {
        Low = -1,
        One = 1,
        Also = 1,
        Zero = 0,
    }

    /// <summary>
    /// In the first row, 60 and 50 match and 40 ends the search at index 1, so the 55 behind it
    /// doesn't count. If the first element fails or there is none, the result is -1.
    /// </summary>
    [Theory]
    [InlineData("60 50 40 55", 1)]
    [InlineData("60 50", 1)]
    [InlineData("40 60", -1)]
    [InlineData("", -1)]
    public void The_last_match_before_the_first_mismatch_is_found(string times, int index) =>
        Assert.Equal(index, times.Split(' ', StringSplitOptions.RemoveEmptyEntries).LastIndexOf(time => time.ToInt() >= 45));

    /// <summary>
    /// Without a loop, the first and last elements are their own neighbours. An element that isn't
    /// in the list is returned unchanged, as it is for a list that is null.
    /// </summary>
    [Theory]
    [InlineData("b", false, "c", "a")]
    [InlineData("c", false, "c", "b")]
    [InlineData("c", true, "a", "b")]
    [InlineData("a", true, "b", "c")]
    [InlineData("a", false, "b", "a")]
    [InlineData("x", true, "x", "x")]
    public void Next_and_previous_can_wrap_around(string current, bool loop, string next, string previous)
    {
        string[] list = ["a", "b", "c"];
        Assert.Equal((next, previous), (list.Next(current, loop), list.Previous(current, loop)));
        Assert.Equal(current, ((string[]?)null).Next(current, loop));
    }

    [Fact]
    public void The_first_of_the_smallest_wins()
    {
        Assert.Equal("b", new[] { "aaa", "b", "c" }.Smallest(text => text.Length));
        // A value must be below float.MaxValue to be chosen. NaN isn't below anything, so no
        // element wins.
        Assert.Null(new[] { "a", "b" }.Smallest(text => text == "a" ? float.NaN : float.MaxValue));
    }

    [Fact]
    public void Elements_can_be_inserted_removed_and_appended()
    {
        int[] source = [1, 2, 3];

        Assert.Equal([1, 9, 2, 3], source.InsertAtIndex(9, 1));
        Assert.Equal(source, source.InsertAtIndex(9, 3)); // There is no element 3 to insert it before.
        Assert.Equal([1, 3], source.RemoveAtIndex(1));
        Assert.Equal([1, 2, 3, 0, 0], source.PadRight(5));
        Assert.Equal([1, 2], source.PadRight(2));
        // Each excluded element removes one occurrence: the first `a` goes, the second stays, and
        // `d` has no effect.
        Assert.Equal(["b", "a", "c"], new[] { "a", "b", "a", "c" }.ExceptWithDuplicates(["a", "d"]));
    }

    [Fact]
    public void Shuffling_with_a_seed_is_repeatable()
    {
        List<string> list = ["a", "b", "c", "d"];
        var random = new SeededRandom(5);
        // Repeats the shuffle by hand: from the last place down, each place swaps with one drawn
        // from itself and those before it. The draws must come in the order 4, 3, 2 to match the
        // same seed.
        var third = random.Next(4);
        var second = random.Next(3);
        var first = random.Next(2);
        List<string> expected = [.. list];
        (expected[3], expected[third]) = (expected[third], expected[3]);
        (expected[2], expected[second]) = (expected[second], expected[2]);
        (expected[1], expected[first]) = (expected[first], expected[1]);

        // With a seed, the list stays as it is.
        Assert.Equal(expected, list.Shuffle(new SeededRandom(5)));
        Assert.Equal(["a", "b", "c", "d"], list);

        // Without one, the list itself is shuffled.
        Assert.Same(list, list.Shuffle());
        Assert.Equal(["a", "b", "c", "d"], list.Order());
        Assert.Contains(list.RandomElement(), list);
    }

    [Fact]
    public void Every_element_of_a_sequence_can_be_drawn()
    {
        var random = new SeededRandom(1);
        var source = Enumerable.Range(0, 4);
        // 100 draws from 4 elements leave enough room for each to appear, and the seed keeps the
        // outcome the same on each run.
        Assert.Equal(source, Enumerable.Range(0, 100).Select(_ => source.RandomElement(random)).Distinct().Order());
        Assert.Throws<InvalidOperationException>(() => source.Take(0).RandomElement());
    }

    [Fact]
    public void Lists_can_be_deconstructed()
    {
        var (first, second, rest) = new List<string> { "a", "b", "c", "d" };
        // The list is too short for three elements: the missing one becomes null and the rest is
        // empty.
        var (one, two, three, none) = new List<string> { "x", "y" };

        Assert.Equal(("a", "b"), (first, second));
        Assert.Equal(["c", "d"], rest);
        Assert.Equal(("x", "y", null), (one, two, three));
        Assert.Empty(none);
    }

    /// <summary>
    /// .NET sorts the values of an enumeration as unsigned numbers, so -1 counts as the largest.
    /// </summary>
    [Fact]
    public void Values_of_an_enumeration_come_once_and_negative_ones_last() =>
        Assert.Equal([Twice.Zero, Twice.One, Twice.Low], Utils.GetEnumValues<Twice>());

    [Fact]
    public void Random_names_avoid_those_taken()
    {
        Assert.Matches("^[0-9a-f]{5}$", Utils.GetRandomHexNumber(5));
        // The text has 8 twice and lacks 7, so 7 is the only digit left.
        Assert.Equal("7", Utils.GetUniqueHexNumber([.. "0123456889abcdef".Select(digit => digit.ToString())], 1));
    }

    [Fact]
    public void Lists_are_equal_by_their_elements_but_arrays_only_by_identity()
    {
        Assert.True(new List<int> { 1, 2 }.DynamicEquals([1, 2]));
        Assert.False(new List<int> { 1, 2 }.DynamicEquals([2, 1]));
        Assert.False(new List<int>().DynamicEquals(null));
        Assert.False(new[] { 1 }.DynamicEquals([1]));
        // NaN equals itself here, unlike with the operator ==.
        Assert.True(float.NaN.DynamicEquals(float.NaN));
        Assert.True(new Color(float.NaN, 0, 0).DynamicEquals(new Color(float.NaN, 0, 0)));
        // The comparison is exact: even a difference of 1e-7 counts.
        Assert.False(new Vector3(0, 0, 0).DynamicEquals(new Vector3(0, 0, 1e-7f)));
    }

    [Fact]
    public void Destroyed_objects_become_null()
    {
        var thing = new Thing();
        Assert.Same(thing, thing.CheckReference());
        EngineObject.DestroyNow(thing);
        // `is null` ignores an overloaded ==, so the reference itself must be null, not just a
        // destroyed object.
        Assert.True(thing.CheckReference() is null);
    }

    [Fact]
    public void Copies_are_deep_and_have_the_same_size()
    {
        var grids = new List<bool[,]> { new[,] { { true, false, true } } };
        var copy = grids.Copy();
        copy[0][0, 0] = false;
        Assert.True(grids[0][0, 0]);
        Assert.Equal(3, copy[0].GetLength(1));
        // The grid has 1 row and 3 columns, so row 1 is already outside.
        Assert.False(copy[0].IsInBounds(1, 0));
    }

    [Fact]
    public void Byte_arrays_can_be_keys()
    {
        // Without the comparer, arrays are equal only by identity, and the lookup with a new array
        // would fail.
        var meshes = new Dictionary<byte[], string>(new ByteArrayComparer())
        {
            [[.. ByteExtesnions.GetBytes(true), .. ByteExtesnions.GetBytes(1f), .. ByteExtesnions.GetBytes(2)]] = "mesh",
        };
        // One byte for true, four for 1f (0x3F800000) and four for 2, each with the lowest byte
        // first.
        Assert.Equal("mesh", meshes[[1, 0, 0, 0x80, 0x3F, 2, 0, 0, 0]]);
        Assert.False(meshes.ContainsKey([1]));
    }

    /// <summary>
    /// Half the volume is 20 * log10(0.5) ≈ -6.02 decibels. For 0 the logarithm would be minus
    /// infinity, so the result is -144 instead.
    /// </summary>
    [Theory]
    [InlineData(1, 0)]
    [InlineData(0.5f, -6.0206f)]
    [InlineData(0, -144)]
    public void Volumes_in_decibels(float volume, float decibels) => Assert.Equal(decibels, Utils.valueToDb(volume), 0.001f);

    /// <summary>
    /// Negative values mirror positive ones. The rows fit a² / (a² + (1 - a)²) with the sign put
    /// back: for 0.25 that is 0.0625 / 0.625 = 0.1.
    /// </summary>
    [Theory]
    [InlineData(0.5f, 0.5f)]
    [InlineData(-0.25f, -0.1f)]
    [InlineData(-1, -1)]
    public void Easing_works_for_negative_values(float t, float eased) => Assert.Equal(eased, Utils.Ease(t, 2), 1e-6f);
}
