/*
 * Checks the geometry of Bezier curves with shapes whose lengths, positions and rolls can be
 * worked out by hand. Most tests build a curve from a few points, query it by a fraction of its
 * length and compare, with a tolerance where rounding matters. Others cover bounds, profiles,
 * equality and changes through the indexer, and the last one moves an object along waypoints in a
 * headless host.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public class CurveTests
{
    /// <summary>Two straight lines of length 2: to the right, then up. The roll grows from 10 to 30 and 50 degrees.</summary>
    private static readonly BezierPoint[] corner =
        [new(Vector3.Zero, NormalRotation: 10), new(new Vector3(2, 0, 0), NormalRotation: 30),
            new(new Vector3(2, 2, 0), NormalRotation: 50)];

    /// <summary>
    /// Fractions outside 0 to 1 are limited to the ends. At 0.25 of the length 4, the point is 1
    /// along the first line, halfway, so its roll is halfway between 10 and 30.
    /// </summary>
    [Theory]
    [InlineData(-1, 0, 0, 10)]
    [InlineData(0.25, 1, 0, 20)]
    [InlineData(0.5, 2, 0, 30)]
    [InlineData(0.75, 2, 1, 40)]
    [InlineData(2, 2, 2, 50)]
    public void Points_are_found_by_the_fraction_of_the_length(float t, float x, float y, float roll)
    {
        var curve = new BezierCurve(corner);
        Assert.Equal(4, curve.length, 5);
        Assert.True(curve.GetPointAt(t, false) == new Vector3(x, y, 0));
        Assert.Equal(roll, curve.GetRotationAt(t), 3);
    }

    [Fact]
    public void A_closed_curve_returns_to_its_start_without_a_gap()
    {
        var curve = CurveUtils.ToCurve(corner, true);
        var wayBack = MathF.Sqrt(2 * 2 + 2 * 2); // diagonally across a square
        Assert.Equal(2 + 2 + wayBack, curve.length, 4);
        // The way back is about 2.83 of 6.83 in length, so its middle lies half of that before the
        // end, at about 0.79.
        var middleOfWayBack = 1 - wayBack / 2 / curve.length;
        Assert.Equal((50 + 10) / 2, curve.GetRotationAt(middleOfWayBack), 3); // between the rolls of the last and first point
        Assert.Equal(Vector3.Zero, curve.GetPointAt(1, false));

        // Rounding errors just below 1 must not lead past the last segment.
        foreach (var radius in new[] { 0.1f, 1, 3, 7.3f, 1000 })
        {
            var circle = BezierCurve.CreateCircleXz(radius);
            // BitDecrement visits every float from 1 down to 0.99999, fewer than 200 values. The
            // circle starts and ends at (radius, 0, 0), so all these points must be close to it.
            for (var t = 1f; t > 0.99999f; t = MathF.BitDecrement(t))
                Assert.InRange((circle.GetPointAt(t, false) - new Vector3(radius, 0, 0)).Length, 0, radius * 1e-3f);
        }
    }

    [Fact]
    public void Circles_are_round_and_can_be_moved_and_reversed()
    {
        foreach (var point in BezierCurve.CreateCircleXz(1).ApproximatePoints(30, false)) Assert.InRange(point.Length, 0.9997f, 1.0003f);
        // A quarter of the way round, the circle has turned from the x axis to the second axis of
        // its plane.
        Assert.True((BezierCurve.CreateCircleXz(1).GetPointAt(0.25f, false) - Vector3.Forward).Length < 1e-3f);
        Assert.True((BezierCurve.CreateCircleXy(1).GetPointAt(0.25f, false) - Vector3.Up).Length < 1e-3f);
        // The second quadrant begins where the first one ends, so the two can be joined.
        Assert.Equal(new Vector3(0, 0, 3), BezierCurve.CreateSecondQuadrantXz(3).GetPointAt(0, false));
        Assert.Equal(new Vector3(0, 0, 3), BezierCurve.CreateQuadrantXz(3).GetPointAt(1, false));

        var path = new BezierCurve(CurveUtils.CircleXZ).Offset(Vector3.Up);
        // Reversing mirrors the fraction: what was at 0.3 is now at 1 - 0.3.
        Assert.True((path.GetPointAt(0.3f, false) - path.Reverse().GetPointAt(0.7f, false)).Length < 1e-3f);
        Assert.Equal(1, path.Reverse()[2].Position.y); // as moved by Offset
    }

    /// <summary>
    /// Two open segments at a resolution of 30 give 2 * 30 samples and the end point, 61. A closed
    /// curve has one more segment but leaves out the end, which would repeat the start, so three
    /// points give 90. Cleaning reduces straight lines to their points. A single open point has no
    /// segment and gives none.
    /// </summary>
    [Theory]
    [InlineData(3, false, false, 61)]
    [InlineData(3, true, false, 90)]
    [InlineData(3, false, true, 3)]
    [InlineData(2, false, true, 2)]
    [InlineData(1, false, false, 0)]
    [InlineData(1, true, false, 30)]
    public void Samples_depend_on_the_segments(int points, bool closed, bool clean, int samples) =>
        Assert.Equal(samples, CurveUtils.ToCurve(corner[..points], closed).ApproximatePoints(30, clean).Length);

    [Fact]
    public void A_flat_curve_has_bounds_of_width_1()
    {
        var line = new BezierCurve([new(new Vector3(1, 0, 0)), new(new Vector3(5, 0, 0))]);
        Assert.Equal(new Vector3(4, 1, 1), line.bounds.Size);
        // With true, the point is divided by the size of the bounds but not moved to their start:
        // the middle is x = 3, and 3 / 4 = 0.75.
        Assert.Equal(new Vector3(0.75f, 0, 0), line.GetPointAt(0.5f, true));
        Assert.Equal(Vector3.One, CurveUtils.ToCurve(corner[..1], true).bounds.Size);
    }

    /// <summary>
    /// Bounds of a flat curve are 1 wide, so that one can divide by it. Handles take part in the calculation and cause rounding errors.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void A_curve_with_handles_counts_as_flat_despite_rounding_errors(int axis)
    {
        // The curve runs across the tested axis, so that it has no extent along it.
        var direction = axis == 0 ? Vector3.Up : Vector3.Right;
        // Many heights are tried, because the rounding error depends on the size of the numbers.
        for (var height = -3f; height < 300; height += 0.7f)
        {
            var from = new Vector3 { [axis] = height };
            var curve = new BezierCurve(
                [
                    new(from, default, direction * 0.3f),
                    new(from + direction, direction * -0.3f),
                    new(from + direction * 2, direction * -0.1f),
                ]);
            Assert.Equal(1, curve.bounds.Size[axis]);
            // Closing adds a segment back to the start, which must not make the curve lose its
            // flatness.
            curve.close = true;
            Assert.Equal(1, curve.bounds.Size[axis]);
            // Dividing by a width of 1 leaves the height as it is.
            Assert.Equal(height, curve.GetPointAt(0.3f, true)[axis], 0.001f);

            // A difference of ten times the tolerance is no rounding error, so the bounds get their real width.
            curve[1] = new(from * 1.00001f + direction);
            // Near height 300 the shift is only about 0.003, so a result this small shows that the
            // width wasn't raised to 1.
            Assert.InRange(curve.bounds.Size[axis], 0, 0.01f);
        }
    }

    [Fact]
    public void A_profile_gives_the_height_at_a_width()
    {
        var slope = new BezierCurve([new(Vector3.Zero), new(new Vector3(1, 2, 0))]);
        // Place and height are both fractions of the bounds: at 0.5 the height is 1 of 2, so 0.5.
        Assert.Equal([0, 0.5f, 1], new[] { 0, 0.5f, 1 }.Select(t => slope.Evaluate(t, resolution: 10))); // fractions of the size

        // A step in the profile has two heights at one place.
        var step = new BezierCurve([new(Vector3.Zero), new(new Vector3(0, 1, 0)), new(new Vector3(4, 2, 0))]);
        // A step of 1/64 is exact in binary, so the loop does reach t = 1.
        for (var t = 0f; t <= 1; t += 1 / 64f) Assert.InRange(step.Evaluate(t, resolution: 1), 0, 1);
        Assert.InRange(step.Evaluate(MathF.BitDecrement(1), resolution: 7), 0.99f, 1);

        // A profile has to begin at x = 0.
        var moved = slope.Offset(new Vector3(5, 0, 0));
        // After the move x runs from 5 to 6, so the place 0.5 isn't found on the curve.
        var error = Assert.Throws<InvalidOperationException>(() => moved.Evaluate(0.5f, resolution: 10));
        Assert.Equal("Error in algorithm.", error.Message);
    }

    [Fact]
    public void Curves_are_equal_by_value_and_can_be_changed()
    {
        var curve = new BezierCurve(corner);
        var same = new BezierCurve(corner);
        Assert.True(curve == same && curve.GetHashCode() == same.GetHashCode());

        // This only changes a copy.
        curve.Points[0] = default;
        Assert.Equal(curve, same);

        curve[0] = curve[0] with { Position = new Vector3(-1, 0, 0) };
        // Setting a point through the indexer has to renew the length, unlike a change to the
        // array from Points.
        Assert.Equal(3 + 2, curve.length, 5); // from x = -1 to 2, then 2 up
        Assert.NotEqual(curve, same);
        // Whether a curve is closed counts for equality, even with the same points.
        same.close = true;
        Assert.False(same == new BezierCurve(corner));
        Assert.Throws<IndexOutOfRangeException>(() => curve[3] = default);
        Assert.Throws<IndexOutOfRangeException>(() => CurveUtils.ToCurve([], true)); // no start to return to

        // Scaling resets the roll and the type of handles.
        var scaled = 2 * new BezierPoint(Vector3.One, Vector3.Up, Vector3.Down, 45, BezierPoint.HandleTypeEnum.Broken);
        Assert.Equal(new BezierPoint(Vector3.One * 2, Vector3.Up * 2, Vector3.Down * 2), scaled);
    }

    [Fact]
    public void An_object_can_pass_several_waypoints_in_a_frame_and_arrives_once()
    {
        using var host = new HeadlessHost { FrameLength = 1 };
        // The query is lazy and creates new objects on each enumeration, so it is enumerated just
        // once, into Path.
        var waypoints = Enumerable.Range(1, 5)
            .Select(i => new SceneObject { Transform = { Position = new Vector3(3 * i, 0, 0) } }.Transform);
        var traveller = new SceneObject().AddComponent<MoveOnPath>();
        traveller.Path = [.. waypoints];
        traveller.Speed = 10;
        var arrivals = 0;
        traveller.OnPathFinished += () => arrivals++;

        // A frame lasts 1 second here, so the object covers 10 units, passes the waypoints at 3, 6
        // and 9 and stops on the way to 12.
        host.Step();
        Assert.True(traveller.Transform.Position == new Vector3(10, 0, 0));
        // The first of these frames covers the remaining 5 units. The others show that the object
        // stays at the end and doesn't report its arrival again.
        for (var i = 0; i < 3; i++) host.Step();
        Assert.True(traveller.Transform.Position == new Vector3(15, 0, 0));
        Assert.Equal(1, arrivals);
    }
}
