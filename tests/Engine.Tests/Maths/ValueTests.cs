/*
 * Pins down the conventions of vectors, rotations and random numbers that other code builds on:
 * the sense of turns, the order of Euler angles, the tolerance of comparisons and the sequence for
 * a seed. The tests need no host, because these are plain values.
 */
using Rollendra.Engine.Maths;
using Xunit;

namespace Rollendra.Engine.Tests.Maths;

public sealed class ValueTests
{
    [Fact]
    public void A_quarter_turn_about_up_takes_right_to_back() =>
        Assert.True(Quaternion.Euler(0, 90, 0) * Vector3.Right == Vector3.Back);

    /// <summary>
    /// The angles come back between 0 and 360, so 350 must not turn into -10. With x at 90, y and z
    /// turn about the same axis, and only the rotation can be compared.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(30, 60, 300)]
    [InlineData(350, 10, 179)]
    [InlineData(90, 45, 0)]
    public void Euler_angles_survive_the_conversion_to_a_rotation_and_back(float x, float y, float z)
    {
        var rotation = Quaternion.Euler(x, y, z);
        Assert.True(Quaternion.Euler(rotation.EulerAngles) == rotation);

        // At 90 degrees, other angles mean the same.
        if (x != 90) Assert.Equal(0, Vector3.Distance(new Vector3(x, y, z), rotation.EulerAngles), 0.01f);
    }

    [Fact]
    public void A_look_rotation_points_in_its_direction_and_keeps_the_horizon()
    {
        var direction = new Vector3(3, -2, 5);
        var rotation = Quaternion.LookRotation(direction);
        Assert.True(rotation * Vector3.Forward == direction.Normalized);
        Assert.Equal(0, (rotation * Vector3.Right).y, 0.0001f);
        Assert.True(Quaternion.LookRotation(Vector3.Zero) == Quaternion.Identity);
    }

    /// <summary>
    /// The operator accepts the difference of about 0.000001. Unlike float.Equals, the vector's
    /// Equals says that NaN differs from itself.
    /// </summary>
    [Fact]
    public void Operators_compare_approximately_and_Equals_exactly()
    {
        var a = new Vector3(1, 2, 3);
        var b = new Vector3(1, 2, 3.000001f);
        Assert.True(a == b && !a.Equals(b));
        var nan = new Vector3(float.NaN, 0, 0);
        Assert.False(nan.Equals(nan));
    }

    [Fact]
    public void A_tiny_vector_has_no_direction()
    {
        var nearlyZero = new Vector3(0.000009f, 0, 0);
        Assert.True(nearlyZero.Normalized.Equals(Vector3.Zero));
    }

    [Fact]
    public void A_seed_gives_the_same_sequence_everywhere()
    {
        var random = new SeededRandom(1201);
        int[] drawn = [.. Enumerable.Range(0, 6).Select(_ => random.Next(100))];
        // The literal numbers fix the algorithm itself: any change to it gives other results for
        // existing seeds.
        Assert.Equal([27, 88, 96, 46, 22, 68], drawn);
        Assert.All(Enumerable.Range(0, 1000), _ => Assert.InRange(random.NextFloat(), 0, 0.9999999f));
    }
}
