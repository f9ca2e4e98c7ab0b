/*
 * Checks the arithmetic helpers for numbers, vectors, planes and lists of points, above all at
 * their limits: zero vectors, empty lists, swapped bounds and points that lie on a plane.
 */
using Rollendra.Engine.Maths;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public class VectorTests
{
    /// <summary>
    /// The offset moves the grid: with step 1 and offset 0.5, 2.2 lies nearest to 2.5. A value
    /// stays as it is if the step is further away than the precision, so 1.02 keeps its 0.02 at
    /// precision 0.01 but not at 0.1. A half goes to the even step, 2.5 to 2, and step 0 gives 0.
    /// </summary>
    [Theory]
    [InlineData(0.1004f, 0.01f, float.MaxValue, 0, 0.1f)]
    [InlineData(1.02f, 0.5f, 0.01f, 0, 1.02f)]
    [InlineData(1.02f, 0.5f, 0.1f, 0, 1)]
    [InlineData(2.2f, 1, float.MaxValue, 0.5f, 2.5f)]
    [InlineData(2.5f, 1, float.MaxValue, 0, 2)]
    [InlineData(7, 0, float.MaxValue, 0, 0)]
    public void Values_snap_to_the_nearest_step(float value, float step, float precision, float offset, float expected) =>
        Assert.Equal(expected, value.Snap(step, precision, offset));

    [Fact]
    public void Zero_vectors_and_swapped_limits_cause_no_errors()
    {
        Assert.Equal(new Vector3(2, 3, 3), new Vector3(1, 2, 3).Add(1)); // z stays.

        // With swapped limits, as for x and y, values below the first one become that limit, and all others the second one.
        var (first, second) = (new Vector3(5, 5, 0), new Vector3(3, 3, 9));
        Assert.Equal(new Vector3(3, 5, 4), new Vector3(7, 4, 4).Clamp(first, second));

        // Short vectors are lengthened, but a zero vector has no direction.
        Assert.Equal(new Vector3(0, 5, 0), new Vector3(0, 2, 0).Max(5));
        Assert.Equal(new Vector3(0, 9, 0), new Vector3(0, 9, 0).Max(5));
        Assert.Equal(Vector3.Zero, Vector3.Zero.Max(5));
        Assert.Equal(0, Vector3.Right.Angle(Vector3.Zero));
        // The average of no vectors is NaN and not an exception, so callers have to check for an
        // empty list themselves.
        Assert.True(float.IsNaN(Array.Empty<Vector3>().Average().x));
    }

    [Fact]
    public void Distance_in_a_direction_has_a_sign()
    {
        // Only the part along the direction counts, so the 5 in y adds nothing.
        Assert.Equal(3, Vector3.Zero.DistanceInDirection(new Vector3(3, 5, 0), Vector3.Right));
        Assert.Equal(-3, new Vector2(3, 5).DistanceInDirection(Vector2.Zero, Vector2.Right));
    }

    /// <summary>
    /// The plane is at height 0. Ending on it counts as crossing, starting on it doesn't, and a
    /// parallel line never meets it.
    /// </summary>
    [Theory]
    [InlineData(1, -1, true)]
    [InlineData(1, 0, true)]
    [InlineData(1, 0.5f, false)]
    [InlineData(0, 1, false)]
    [InlineData(1, 1, false)]
    public void A_line_crosses_a_plane_only_after_its_start(float from, float to, bool crosses) =>
        Assert.Equal(crosses ? Vector3.Zero : null, new Plane(Vector3.Up, 0).Intersect(new Vector3(0, from, 0), new Vector3(0, to, 0)));

    [Fact]
    public void Lerp_follows_a_list_of_points()
    {
        Vector3[] points = [Vector3.Zero, new(10, 0, 0), new(10, 10, 0)];
        // Each of the two segments takes half of t, so 0.75 is halfway along the second one.
        Assert.Equal([points[0], points[1], new Vector3(10, 5, 0), points[2]], new[] { 0, 0.5f, 0.75f, 1 }.Select(t => points.Lerp(t)));
        // A single point is the answer without any segment to follow.
        Assert.Equal(points[2], points[2..].Lerp(0.3f));
        Assert.ThrowsAny<Exception>(() => points.Lerp(1.5f));
    }
}
