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
    private const float LowFriction = 0.05f;

    /// <summary>
    /// The cosine of the angle from which on a slope counts as a wall. A ball doesn't roll on a wall while it also touches a floor.
    /// </summary>
    private const float MinFloorCosine = 0.3f;

    /// <summary>The cosine of the angle from which on two sides form a corner, not a curve.</summary>
    private const float MinCurveCosine = 0.5f;

    /// <summary>Balls that are slower than this don't wake a crate that they lean against.</summary>
    private const float WakingSpeed = 0.05f;

    /// <summary>
    /// Limits for one ball. Even the finest slide stays below them, but a heap of a thousand overlapping pieces
    /// doesn't: the ball then ignores the rest.
    /// </summary>
    private const int MaxTriangles = 20_000;
    private const int MaxCandidates = 512;

    /// <summary>For all balls together, in equal shares.</summary>
    private const int MaxTrianglesInAll = 200_000;

    private readonly List<Solid> nearby = [];
    private readonly List<int> triangles = [];
    private readonly List<Candidate> candidates = [];
    private readonly List<BallContact> contacts = [];
    private int trianglesLeft;

    public Span<BallContact> Contacts => CollectionsMarshal.AsSpan(contacts);

    private readonly record struct Candidate(Solid Other, SurfacePoint Point, float Gap);

    public void Find(List<Ball> balls, float duration, int maxNeighbours)
    {
        contacts.Clear();
        foreach (var ball in balls)
        {
            trianglesLeft = Math.Min(MaxTriangles, MaxTrianglesInAll / balls.Count);
            if (ball.Solid.Touchable) Find(ball, duration, maxNeighbours);
        }
    }

    /// <summary>Finds what one ball touches, and wakes the crates that it runs into.</summary>
    private void Find(Ball ball, float duration, int maxNeighbours)
    {
        var center = ball.Position;
        var reach = ball.Linear.Length() * duration + Skin;
        var margin = new Vector3(ball.Radius + reach);
        nearby.Clear();
        candidates.Clear();
        tree.Find(new JBoundingBox(center - margin, center + margin), nearby, maxNeighbours);

        var isOutside = true;
        foreach (var solid in nearby)
        {
            if (!solid.Touchable) continue;
            switch (solid.Body)
            {
                case null when ball.InverseMass > 0:
                    var groundReach = reach + (solid.Motion?.Speed ?? 0) * duration;
                    if (!AddGround(ball, solid, duration, groundReach)) isOutside = false;
                    break;

                // Each pair of balls is only looked at once.
                case Ball other when other.Id > ball.Id:
                    AddBall(ball, other, duration);
                    break;
                case LooseBody crate when ball.Linear.LengthSquared() > WakingSpeed * WakingSpeed && !solid.Ignores(ball.Solid):
                    crate.Wake();
                    break;
            }
        }

        if (isOutside) ball.LastFreePosition = center;
        AddContacts(ball);
    }

    /// <summary>Adds what the ball may touch of the solid. Returns false if the ball's centre is inside.</summary>
    private bool AddGround(Ball ball, Solid ground, float duration, float reach)
    {
        if (ground.Shape is not MeshShape mesh) return AddPiece(ball, new Piece(ground), duration, reach);

        if (trianglesLeft <= 0) return true;

        var isOutside = true;
        var center = ground.ToLocal(ball.Position);
        var margin = new Vector3(ball.Radius + reach);
        triangles.Clear();
        mesh.Find(center - margin, center + margin, triangles);
        if (triangles.Count > trianglesLeft) CollectionsMarshal.SetCount(triangles, trianglesLeft);
        trianglesLeft -= triangles.Count;
        foreach (var triangle in triangles)
            if (!AddPiece(ball, new Piece(ground, triangle), duration, reach)) isOutside = false;
        return isOutside;
    }

    /// <summary>Returns false if the ball's centre is inside.</summary>
    private bool AddPiece(Ball ball, in Piece piece, float duration, float reach)
    {
        if (!FindPoint(ball, piece, duration, reach, out var point)) return true;
        InsertSorted(new Candidate(piece.Solid, point, GapOf(point, ball)));
        return point.Distance > 0;
    }

    /// <summary>Finds where the ball touches the piece, or may touch it within the inner step.</summary>
    private bool FindPoint(Ball ball, in Piece piece, float duration, float reach, out SurfacePoint point)
    {
        var center = ball.Position;
        if (!NearestPoint.Find(piece, center, out point))
        {
            if (piece.Solid.Shape is not MeshShape mesh) return false;
            return OverlapExit.BackThrough(piece.Solid, mesh[piece.Triangle], ball.LastFreePosition, center, out point);
        }

        if (point.Distance < 0 && piece.Solid.Shape is BoxShape box && trianglesLeft > 0)
        {
            // Each neighbour that may cover a way out costs as much as a triangle.
            trianglesLeft -= nearby.Count;
            point = OverlapExit.OfBox(piece.Solid, box.Half, center, nearby);
        }

        var gap = point.Distance - ball.Radius;
        if (gap <= Skin) return true;
        if (gap > reach) return false;

        // The plane of a side stops the ball wherever it goes next. An edge only counts if the ball runs into it.
        if (point.IsOnFace) return true;
        var movement = (ball.Linear - piece.Solid.VelocityAt(center)) * duration;
        return SweepTest.Find(piece, center, ball.Radius, movement, out point, out _);
    }

    private static float GapOf(in SurfacePoint point, Ball ball) => -Vector3.Dot(point.Offset, point.Normal) - ball.Radius;

    /// <summary>Keeps the list sorted: points on flat sides come before those on edges, and nearer points before farther ones.</summary>
    private void InsertSorted(in Candidate candidate)
    {
        var index = candidates.Count;
        while (index > 0 && ComesBefore(candidate, candidates[index - 1])) index--;
        candidates.Insert(index, candidate);
        if (candidates.Count > MaxCandidates) candidates.RemoveAt(MaxCandidates);
    }

    private static bool ComesBefore(in Candidate a, in Candidate b) =>
        a.Point.IsOnFace != b.Point.IsOnFace ? a.Point.IsOnFace : a.Gap < b.Gap;

    /// <summary>Makes contacts of all candidates except hidden ones.</summary>
    private void AddContacts(Ball ball)
    {
        var firstOfBall = contacts.Count;
        foreach (var candidate in candidates)
        {
            if (IsHidden(candidate.Point, firstOfBall, ball)) continue;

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
                ApproachVelocity = groundVelocity - ball.Linear,
                IsOnFace = point.IsOnFace,
                Grip = other.IsMarble ? WithLowFriction(grip) : grip,
            });
        }

        LowerFrictionOnWalls(CollectionsMarshal.AsSpan(contacts)[firstOfBall..], ball.Acceleration);
    }

    /// <summary>A ball can't roll on floor and wall at once: with full grip a mere touch would take a quarter of its speed.</summary>
    private static void LowerFrictionOnWalls(Span<BallContact> touched, Vector3 pull)
    {
        if (touched.Length < 2 || pull == Vector3.Zero) return;
        foreach (ref var wall in touched)
        {
            if (!IsWall(wall.Normal, pull)) continue;
            foreach (ref readonly var floor in touched)
            {
                var isCorner = !IsWall(floor.Normal, pull) && Vector3.Dot(floor.Normal, wall.Normal) < MinCurveCosine;
                if (isCorner) wall.Grip = WithLowFriction(wall.Grip);
            }
        }
    }

    /// <summary>
    /// An edge below the plane of a surface that the ball touches is hidden: it belongs to an adjoining block or triangle, and would stop
    /// the ball like a kerb. A flat side is only hidden if it is coplanar with one that is kept already: in a tube, the ball rests on two
    /// sides that differ by a few degrees, and needs both.
    /// </summary>
    private bool IsHidden(in SurfacePoint point, int firstOfBall, Ball ball)
    {
        foreach (ref readonly var kept in CollectionsMarshal.AsSpan(contacts)[firstOfBall..])
        {
            if (kept.OtherBall != null) continue;
            var standsOut = Vector3.Dot(point.Offset - kept.Offset, kept.Normal) >= HiddenRim * ball.Radius;
            if (standsOut) continue;
            if (!point.IsOnFace || Vector3.Dot(point.Normal, kept.Normal) > SamePlane) return true;
        }

        return false;
    }

    /// <summary>Adds the contact of two balls if they touch, or will within the inner step.</summary>
    private void AddBall(Ball ball, Ball other, float duration)
    {
        var piece = new Piece(other.Solid);
        var movement = (ball.Linear - other.Linear) * duration;
        NearestPoint.Find(piece, ball.Position, out var point);
        var isApart = point.Distance - ball.Radius > Skin;
        if (isApart && !SweepTest.Find(piece, ball.Position, ball.Radius, movement, out point, out _)) return;

        contacts.Add(new BallContact
        {
            Ball = ball,
            Other = other.Solid,
            OtherBall = other,
            Offset = point.Normal * -ball.Radius,
            Normal = point.Normal,
            Gap = GapOf(point, ball),
            ApproachVelocity = other.Linear - ball.Linear,
            Grip = WithLowFriction(Grip.Between(ball.Solid.Surface, other.Solid.Surface)),
        });
    }

    private static bool IsWall(Vector3 normal, Vector3 pull) =>
        pull != Vector3.Zero && Math.Abs(Vector3.Dot(normal, pull)) < MinFloorCosine * pull.Length();

    private static Grip WithLowFriction(in Grip grip) =>
        grip with { Static = Math.Min(grip.Static, LowFriction), Dynamic = Math.Min(grip.Dynamic, LowFriction) };
}
