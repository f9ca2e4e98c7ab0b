using System.Numerics;
using System.Runtime.InteropServices;
using Jitter2.Collision;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds what each ball touches on its way through one inner step, without the hidden edges between adjoining solids.</summary>
internal sealed class ContactFinder(DynamicTree tree)
{
    /// <summary>
    /// The search covers the ball's way and this much more. A ball at rest lies exactly one radius above its ground: to a
    /// search of one radius rounding hides the ground now and then, and the ball falls for an inner step.
    /// </summary>
    private const float Skin = 0.005f;

    /// <summary>In radii: a rim that stands out of a touched surface by less is rolled over.</summary>
    private const float HiddenRim = 0.02f;

    /// <summary>The cosine of the angle up to which two sides count as one.</summary>
    private const float SamePlane = 0.9999f;

    /// <summary>Two balls that roll the same way rub against each other like locked gears. With the full grip of their surfaces they would stop each other.</summary>
    private const float BallOnBall = 0.05f;

    private readonly List<IDynamicTreeProxy> near = [];
    private readonly List<Candidate> found = [];
    private readonly List<BallContact> contacts = [];

    public Span<BallContact> Contacts => CollectionsMarshal.AsSpan(contacts);

    private readonly record struct Candidate(Collider Other, SurfacePoint Point, float Gap);

    public void Find(List<Ball> balls, float time, float fastestGround)
    {
        contacts.Clear();
        foreach (var ball in balls) Find(ball, time, fastestGround);
    }

    private void Find(Ball ball, float time, float fastestGround)
    {
        var centre = ball.Position;
        var reach = ball.Velocity.Length() * time + fastestGround * PhysicsWorld.StepLength + Skin;
        var room = new Vector3(ball.Radius + reach);
        near.Clear();
        found.Clear();
        tree.Query(near, new JBoundingBox(centre - room, centre + room));

        var free = true;
        foreach (var proxy in near)
        {
            var shape = (RigidBodyShape)proxy;
            switch (shape.RigidBody.Tag)
            {
                case Ball other when other.Id > ball.Id:
                    AddBall(ball, other, shape, time);
                    break;
                case Ground ground when !ball.Held && Reaches(ball, ground, shape, time, reach, out var point):
                    free &= point.Distance > 0;
                    Insert(new Candidate(ground, point, GapOf(point, ball)));
                    break;
            }
        }

        if (free) ball.LastFree = centre;
        AddVisible(ball);
    }

    private bool Reaches(Ball ball, Ground ground, RigidBodyShape shape, float time, float reach, out SurfacePoint point)
    {
        var centre = ball.Position;
        if (!NearestPoint.Find(shape, centre, out point))
            return shape is TriangleShape triangle && WayOut.Through(triangle, ball.LastFree, centre, out point);

        if (point.Distance < 0 && shape is BoxShape box) point = WayOut.Of(box, centre, near);
        var gap = point.Distance - ball.Radius;
        if (gap <= Skin) return true;
        if (gap > reach) return false;

        // The plane of a side stops the ball wherever it goes next. A rim only counts when the ball runs into it.
        if (point.Face) return true;
        var way = (ball.Velocity - ground.VelocityAt(centre)) * time;
        return Meeting.Find(shape, centre, ball.Radius, way, out point, out _);
    }

    private static float GapOf(in SurfacePoint point, Ball ball) => -Vector3.Dot(point.Offset, point.Normal) - ball.Radius;

    /// <summary>Keeps sides before rims, and the nearer before the farther.</summary>
    private void Insert(in Candidate candidate)
    {
        var place = found.Count;
        while (place > 0 && Before(candidate, found[place - 1])) place--;
        found.Insert(place, candidate);
    }

    private static bool Before(in Candidate a, in Candidate b) =>
        a.Point.Face != b.Point.Face ? a.Point.Face : a.Gap < b.Gap;

    private void AddVisible(Ball ball)
    {
        var first = contacts.Count;
        foreach (var candidate in found)
        {
            if (IsHidden(candidate.Point, first, ball)) continue;

            var point = candidate.Point;
            var groundVelocity = candidate.Other.VelocityAt(ball.Position + point.Offset);
            contacts.Add(new BallContact
            {
                Ball = ball,
                Other = candidate.Other,
                Offset = point.Offset,
                Normal = point.Normal,
                Gap = candidate.Gap,
                GroundVelocity = groundVelocity,
                Before = groundVelocity - ball.Velocity,
                Face = point.Face,
                Grip = Grip.Between(ball.Surface, candidate.Other.Surface),
            });
        }
    }

    /// <summary>
    /// A rim below the plane of a surface that the ball touches cannot be touched as well: it belongs to an adjoining
    /// block or triangle, and would stop the ball like a kerb. A side is only left out when it continues a kept one:
    /// in a tube the ball rests on two sides that differ by a few degrees, and needs both.
    /// </summary>
    private bool IsHidden(in SurfacePoint point, int first, Ball ball)
    {
        foreach (ref readonly var kept in CollectionsMarshal.AsSpan(contacts)[first..])
        {
            if (kept.OtherBall != null || Vector3.Dot(point.Offset - kept.Offset, kept.Normal) >= HiddenRim * ball.Radius) continue;
            if (!point.Face || Vector3.Dot(point.Normal, kept.Normal) > SamePlane) return true;
        }

        return false;
    }

    private void AddBall(Ball ball, Ball other, RigidBodyShape shape, float time)
    {
        if (ball.Held && other.Held) return;

        var way = (ball.Velocity - other.Velocity) * time;
        NearestPoint.Find(shape, ball.Position, out var point);
        if (point.Distance - ball.Radius > Skin && !Meeting.Find(shape, ball.Position, ball.Radius, way, out point, out _)) return;

        contacts.Add(new BallContact
        {
            Ball = ball,
            Other = other,
            OtherBall = other,
            Offset = point.Normal * -ball.Radius,
            Normal = point.Normal,
            Gap = GapOf(point, ball),
            Before = other.Velocity - ball.Velocity,
            Grip = Grip.Between(ball.Surface, other.Surface) with { Static = BallOnBall, Dynamic = BallOnBall },
        });
    }
}
