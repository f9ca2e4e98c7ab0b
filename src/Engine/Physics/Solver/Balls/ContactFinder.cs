using System.Numerics;
using System.Runtime.InteropServices;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds what each ball touches on its way through one inner step, without the hidden edges between adjoining solids.</summary>
internal sealed class ContactFinder(SolidIndex tree)
{
    /// <summary>
    /// The search reaches this much farther than the ball's way. A ball at rest lies exactly one radius above the ground: without this
    /// margin, rounding would hide the ground now and then, and the ball would fall for an inner step.
    /// </summary>
    private const float Skin = 0.005f;

    /// <summary>As a fraction of the radius: a ball rolls over edges that stand out of a touched surface by less than this.</summary>
    private const float HiddenRim = 0.03f;

    /// <summary>The cosine of the angle up to which two sides count as coplanar.</summary>
    private const float SamePlane = 0.9999f;

    /// <summary>
    /// The highest friction between two balls, and on a wall for a ball that also touches a floor. Balls that roll the same way rub against
    /// each other like locked gears, and with the full grip of their surfaces they would stop each other.
    /// </summary>
    private const float BallOnBall = 0.05f;

    /// <summary>
    /// The cosine of the angle from which on a slope counts as a wall. A ball doesn't roll on a wall while it also touches a floor.
    /// </summary>
    private const float Wall = 0.3f;

    /// <summary>The cosine of the angle from which on two sides form a corner, not a curve.</summary>
    private const float Corner = 0.5f;

    /// <summary>Balls that are slower than this don't wake a crate that they lean against.</summary>
    private const float WakingSpeed = 0.05f;

    /// <summary>
    /// Limits for one ball. Even the finest slide stays below them, but a heap of a thousand overlapping pieces
    /// doesn't: the ball then ignores the rest.
    /// </summary>
    private const int MostTriangles = 20_000;
    private const int MostCandidates = 512;

    /// <summary>For all balls together, in equal shares.</summary>
    private const int MostTrianglesOfAll = 200_000;

    private readonly List<Solid> near = [];
    private readonly List<int> triangles = [];
    private readonly List<Candidate> found = [];
    private readonly List<BallContact> contacts = [];
    private int trianglesLeft;

    public Span<BallContact> Contacts => CollectionsMarshal.AsSpan(contacts);

    private readonly record struct Candidate(Solid Other, SurfacePoint Point, float Gap);

    public void Find(List<Ball> balls, float time, int mostNeighbours)
    {
        contacts.Clear();
        foreach (var ball in balls)
        {
            trianglesLeft = Math.Min(MostTriangles, MostTrianglesOfAll / balls.Count);
            if (ball.Solid.Touchable) Find(ball, time, mostNeighbours);
        }
    }

    private void Find(Ball ball, float time, int mostNeighbours)
    {
        var center = ball.Position;
        var reach = ball.Linear.Length() * time + Skin;
        var room = new Vector3(ball.Radius + reach);
        near.Clear();
        found.Clear();
        tree.Find(new JBoundingBox(center - room, center + room), near, mostNeighbours);

        var free = true;
        foreach (var solid in near)
        {
            if (!solid.Touchable) continue;
            switch (solid.Body)
            {
                case null when ball.InverseMass > 0:
                    free &= AddGround(ball, solid, time, reach + (solid.Motion?.Speed ?? 0) * time);
                    break;
                case Ball other when other.Id > ball.Id:
                    AddBall(ball, other, time);
                    break;
                case LooseBody crate when ball.Linear.LengthSquared() > WakingSpeed * WakingSpeed && !solid.Ignores(ball.Solid):
                    crate.Wake();
                    break;
            }
        }

        if (free) ball.LastFree = center;
        AddVisible(ball);
    }

    /// <summary>False when the ball's centre is inside the solid.</summary>
    private bool AddGround(Ball ball, Solid ground, float time, float reach)
    {
        if (ground.Form is not MeshForm mesh) return Add(ball, new Piece(ground), time, reach);

        if (trianglesLeft <= 0) return true;

        var free = true;
        var center = ground.ToOwn(ball.Position);
        var room = new Vector3(ball.Radius + reach);
        triangles.Clear();
        mesh.Find(center - room, center + room, triangles);
        if (triangles.Count > trianglesLeft) CollectionsMarshal.SetCount(triangles, trianglesLeft);
        trianglesLeft -= triangles.Count;
        foreach (var triangle in triangles) free &= Add(ball, new Piece(ground, triangle), time, reach);
        return free;
    }

    private bool Add(Ball ball, in Piece piece, float time, float reach)
    {
        if (!Reaches(ball, piece, time, reach, out var point)) return true;
        Insert(new Candidate(piece.Solid, point, GapOf(point, ball)));
        return point.Distance > 0;
    }

    private bool Reaches(Ball ball, in Piece piece, float time, float reach, out SurfacePoint point)
    {
        var center = ball.Position;
        if (!NearestPoint.Find(piece, center, out point))
            return piece.Solid.Form is MeshForm mesh && WayOut.Through(piece.Solid, mesh[piece.Triangle], ball.LastFree, center, out point);

        if (point.Distance < 0 && piece.Solid.Form is BoxForm box && trianglesLeft > 0)
        {
            // Each neighbour that may cover a way out costs as much as a triangle.
            trianglesLeft -= near.Count;
            point = WayOut.Of(piece.Solid, box.Half, center, near);
        }

        var gap = point.Distance - ball.Radius;
        if (gap <= Skin) return true;
        if (gap > reach) return false;

        // The plane of a side stops the ball wherever it goes next. An edge only counts if the ball runs into it.
        if (point.Face) return true;
        var way = (ball.Linear - piece.Solid.VelocityAt(center)) * time;
        return Meeting.Find(piece, center, ball.Radius, way, out point, out _);
    }

    private static float GapOf(in SurfacePoint point, Ball ball) => -Vector3.Dot(point.Offset, point.Normal) - ball.Radius;

    /// <summary>Keeps the list sorted: points on flat sides come before those on edges, and nearer points before farther ones.</summary>
    private void Insert(in Candidate candidate)
    {
        var place = found.Count;
        while (place > 0 && Before(candidate, found[place - 1])) place--;
        found.Insert(place, candidate);
        if (found.Count > MostCandidates) found.RemoveAt(MostCandidates);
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
            var other = candidate.Other;
            var groundVelocity = other.VelocityAt(ball.Position + point.Offset);
            var grip = Grip.Between(ball.Solid.Surface, other.Surface);
            contacts.Add(new BallContact
            {
                Ball = ball,
                Other = other,
                Offset = point.Offset,
                Normal = point.Normal,
                Gap = candidate.Gap,
                GroundVelocity = groundVelocity,
                Before = groundVelocity - ball.Linear,
                Face = point.Face,
                Grip = other.IsMarble ? Smooth(grip) : grip,
            });
        }

        SmoothWalls(CollectionsMarshal.AsSpan(contacts)[first..], ball.Pull);
    }

    /// <summary>A ball can't roll on floor and wall at once: with full grip a mere touch would take a quarter of its speed.</summary>
    private static void SmoothWalls(Span<BallContact> touched, Vector3 pull)
    {
        if (touched.Length < 2 || pull == Vector3.Zero) return;
        foreach (ref var wall in touched)
        {
            if (!IsWall(wall.Normal, pull)) continue;
            foreach (ref readonly var floor in touched)
                if (!IsWall(floor.Normal, pull) && Vector3.Dot(floor.Normal, wall.Normal) < Corner) wall.Grip = Smooth(wall.Grip);
        }
    }

    /// <summary>
    /// An edge below the plane of a surface that the ball touches is hidden: it belongs to an adjoining block or triangle, and would stop
    /// the ball like a kerb. A flat side is only hidden if it is coplanar with one that is kept already: in a tube, the ball rests on two
    /// sides that differ by a few degrees, and needs both.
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

    private void AddBall(Ball ball, Ball other, float time)
    {
        var piece = new Piece(other.Solid);
        var way = (ball.Linear - other.Linear) * time;
        NearestPoint.Find(piece, ball.Position, out var point);
        if (point.Distance - ball.Radius > Skin && !Meeting.Find(piece, ball.Position, ball.Radius, way, out point, out _)) return;

        contacts.Add(new BallContact
        {
            Ball = ball,
            Other = other.Solid,
            OtherBall = other,
            Offset = point.Normal * -ball.Radius,
            Normal = point.Normal,
            Gap = GapOf(point, ball),
            Before = other.Linear - ball.Linear,
            Grip = Smooth(Grip.Between(ball.Solid.Surface, other.Solid.Surface)),
        });
    }

    private static bool IsWall(Vector3 normal, Vector3 pull) =>
        pull != Vector3.Zero && Math.Abs(Vector3.Dot(normal, pull)) < Wall * pull.Length();

    private static Grip Smooth(in Grip grip) =>
        grip with { Static = Math.Min(grip.Static, BallOnBall), Dynamic = Math.Min(grip.Dynamic, BallOnBall) };
}
