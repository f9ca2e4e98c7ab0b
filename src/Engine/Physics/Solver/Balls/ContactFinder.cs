using System.Numerics;
using System.Runtime.InteropServices;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Finds the contacts of all balls for one substep. Ignores internal edges, where the surfaces of two adjoining blocks or triangles meet.
/// </summary>
internal sealed class ContactFinder(SolidIndex tree)
{
    /// <summary>
    /// Extra distance for the search. A resting ball is exactly one radius above the ground, so without it, rounding errors would let the
    /// ball lose contact now and then.
    /// </summary>
    private const float Skin = 0.005f;

    /// <summary>Height of the edges over which a ball rolls smoothly, as a fraction of its radius.</summary>
    private const float MaxIgnoredEdgeHeight = 0.03f;

    /// <summary>Cosine of the angle below which two faces count as coplanar.</summary>
    private const float SamePlaneCosine = 0.9999f;

    /// <summary>
    /// Maximum friction where a rolling ball has to slip: on a wall while it rolls on the floor, and on another ball. If two balls roll one
    /// behind the other, their surfaces move in opposite directions where they touch. Normal friction would slow them down or stop them.
    /// </summary>
    private const float LowFriction = 0.05f;

    /// <summary>Cosine of the steepest slope that counts as floor, about 73 degrees. Anything steeper is a wall.</summary>
    private const float MinFloorCosine = 0.3f;

    /// <summary>Up to this angle between their normals (as a cosine), floor and wall form a curve. Above it, they form a corner.</summary>
    private const float MinCurveCosine = 0.5f;

    /// <summary>Slower balls don't wake a loose body that they lean against.</summary>
    private const float WakingSpeed = 0.05f;

    /// <summary>
    /// Triangles that may be tested for one ball in a substep. Only heaps of about a thousand overlapping objects exceed this budget. The
    /// ball then passes through the rest.
    /// </summary>
    private const int MaxTriangles = 20_000;
    private const int MaxCandidates = 512;

    /// <summary>Budget for all balls together, which share it equally.</summary>
    private const int MaxTrianglesOfAllBalls = 200_000;

    private readonly List<Solid> nearby = [];
    private readonly List<int> triangles = [];

    /// <summary>Possible contacts of the current ball.</summary>
    private readonly List<Candidate> candidates = [];
    private readonly List<BallContact> contacts = [];

    /// <summary>What is left of the current ball's triangle budget.</summary>
    private int triangleBudget;

    public Span<BallContact> Contacts => CollectionsMarshal.AsSpan(contacts);

    private readonly record struct Candidate(Solid Other, SurfacePoint Point, float Gap);

    public void Find(List<Ball> balls, float duration, int maxNeighbours)
    {
        contacts.Clear();
        foreach (var ball in balls)
        {
            triangleBudget = Math.Min(MaxTriangles, MaxTrianglesOfAllBalls / balls.Count);
            if (ball.Solid.Touchable) AddContactsOf(ball, duration, maxNeighbours);
        }
    }

    /// <summary>Finds the contacts of one ball with ground and other balls, and wakes the loose bodies near it.</summary>
    private void AddContactsOf(Ball ball, float duration, int maxNeighbours)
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
                // Solids without a body are ground.
                case null when ball.InverseMass > 0:
                    var groundReach = reach + (solid.Motion?.Speed ?? 0) * duration;
                    AddCandidates(ball, solid, duration, groundReach, ref isOutside);
                    break;

                // The ball with the lower id handles the pair.
                case Ball other when other.Id > ball.Id:
                    AddBallContact(ball, other, duration);
                    break;
                case LooseBody looseBody when ball.Linear.LengthSquared() > WakingSpeed * WakingSpeed && !solid.Ignores(ball.Solid):
                    looseBody.Wake();
                    break;
            }
        }

        if (isOutside) ball.LastFreePosition = center;
        AddContactsFromCandidates(ball);
    }

    /// <summary>Adds a candidate for each point of the ground that the ball may touch.</summary>
    /// <param name="isOutside">Set to false if the ball's centre is inside the ground.</param>
    private void AddCandidates(Ball ball, Solid ground, float duration, float reach, ref bool isOutside)
    {
        if (ground.Shape is not MeshShape mesh)
        {
            AddCandidate(ball, new Piece(ground), duration, reach, ref isOutside);
            return;
        }

        if (triangleBudget <= 0) return;

        var center = ground.ToLocal(ball.Position);
        var margin = new Vector3(ball.Radius + reach);
        triangles.Clear();
        mesh.Find(center - margin, center + margin, triangles);
        if (triangles.Count > triangleBudget) CollectionsMarshal.SetCount(triangles, triangleBudget);
        triangleBudget -= triangles.Count;
        foreach (var triangle in triangles) AddCandidate(ball, new Piece(ground, triangle), duration, reach, ref isOutside);
    }

    private void AddCandidate(Ball ball, in Piece piece, float duration, float reach, ref bool isOutside)
    {
        if (!FindPoint(ball, piece, duration, reach, out var point)) return;
        InsertSorted(new Candidate(piece.Solid, point, GapOf(point, ball)));
        isOutside &= point.Distance > 0;
    }

    /// <summary>Finds where the ball touches the piece, or may touch it within the substep.</summary>
    /// <param name="reach">The widest gap that the ball and the ground can close within the substep.</param>
    private bool FindPoint(Ball ball, in Piece piece, float duration, float reach, out SurfacePoint point)
    {
        if (!FindNearestOrExit(ball, piece, out point)) return false;

        var gap = point.Distance - ball.Radius;
        if (gap <= Skin) return true;
        if (gap > reach) return false;

        // A contact with a face has no effect unless the ball gets there. An edge could stop a ball that only passes by, so test its path.
        if (point.IsOnFace) return true;
        var movement = (ball.Linear - piece.Solid.VelocityAt(ball.Position)) * duration;
        return SweepTest.Find(piece, ball.Position, ball.Radius, movement, out point, out _);
    }

    /// <summary>Finds the point of the piece that is nearest to the ball's centre. If the centre is inside, finds the way out.</summary>
    private bool FindNearestOrExit(Ball ball, in Piece piece, out SurfacePoint point)
    {
        var center = ball.Position;
        if (!NearestPoint.Find(piece, center, out point))
        {
            // The centre is inside a convex hull, for which no exit is known, or behind a triangle that it may have passed.
            if (piece.Solid.Shape is not MeshShape mesh) return false;
            return OverlapExit.BackThrough(piece.Solid, mesh[piece.Triangle], ball.LastFreePosition, center, out point);
        }

        var isInside = point.Distance < 0;
        if (isInside && piece.Solid.Shape is BoxShape box && triangleBudget > 0)
        {
            // OfBox tests every nearby solid. One such test costs about as much as one with a triangle.
            triangleBudget -= nearby.Count;
            point = OverlapExit.OfBox(piece.Solid, box.Half, center, nearby);
        }

        return true;
    }

    private static float GapOf(in SurfacePoint point, Ball ball) => -Vector3.Dot(point.Offset, point.Normal) - ball.Radius;

    /// <summary>Inserts the candidate into the sorted list: faces come before edges, near points before far ones.</summary>
    private void InsertSorted(in Candidate candidate)
    {
        var index = candidates.Count;
        while (index > 0 && ComesBefore(candidate, candidates[index - 1])) index--;
        candidates.Insert(index, candidate);
        if (candidates.Count > MaxCandidates) candidates.RemoveAt(MaxCandidates);
    }

    private static bool ComesBefore(in Candidate a, in Candidate b) =>
        a.Point.IsOnFace != b.Point.IsOnFace ? a.Point.IsOnFace : a.Gap < b.Gap;

    private void AddContactsFromCandidates(Ball ball)
    {
        var firstOfBall = contacts.Count;
        foreach (var candidate in candidates)
        {
            if (IsRedundant(candidate.Point, firstOfBall, ball)) continue;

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

                // A kinematic marble counts as ground here, but is as slippery as any other ball.
                Grip = other.IsMarble ? WithLowFriction(grip) : grip,
            });
        }

        LowerFrictionOnWalls(CollectionsMarshal.AsSpan(contacts)[firstOfBall..], ball.Acceleration);
    }

    /// <summary>
    /// Lets a ball slip along the wall while it rolls on the floor. It can't roll on both, and with full friction, touching a wall would
    /// take a quarter of its speed.
    /// </summary>
    /// <param name="acceleration">By all forces on the ball. Its direction is "down" for telling floors from walls.</param>
    private static void LowerFrictionOnWalls(Span<BallContact> contactsOfBall, Vector3 acceleration)
    {
        if (contactsOfBall.Length < 2 || acceleration == Vector3.Zero) return;
        foreach (ref var wall in contactsOfBall)
        {
            if (!IsWall(wall.Normal, acceleration)) continue;
            foreach (ref readonly var floor in contactsOfBall)
            {
                var isCorner = !IsWall(floor.Normal, acceleration) && Vector3.Dot(floor.Normal, wall.Normal) < MinCurveCosine;
                if (isCorner) wall.Grip = WithLowFriction(wall.Grip);
            }
        }
    }

    /// <summary>
    /// Whether a contact that the ball already has makes this point unnecessary. That is so for internal edges, which would stop the ball
    /// like a kerb, and for faces in the same plane.
    /// </summary>
    private bool IsRedundant(in SurfacePoint point, int firstOfBall, Ball ball)
    {
        foreach (ref readonly var contact in CollectionsMarshal.AsSpan(contacts)[firstOfBall..])
        {
            if (contact.OtherBall != null) continue;
            var height = Vector3.Dot(point.Offset - contact.Offset, contact.Normal);
            var standsOut = height >= MaxIgnoredEdgeHeight * ball.Radius;
            if (standsOut) continue;

            // Keep a face that is even slightly tilted against the other one: in a tube, a ball rests on two such faces.
            var isInternalEdge = !point.IsOnFace;
            if (isInternalEdge || Vector3.Dot(point.Normal, contact.Normal) > SamePlaneCosine) return true;
        }

        return false;
    }

    /// <summary>Adds a contact if two balls touch, or will touch within the substep.</summary>
    private void AddBallContact(Ball ball, Ball other, float duration)
    {
        var piece = new Piece(other.Solid);
        var movement = (ball.Linear - other.Linear) * duration;
        NearestPoint.Find(piece, ball.Position, out var point);
        var isApart = point.Distance - ball.Radius > Skin;
        if (isApart && !SweepTest.Find(piece, ball.Position, ball.Radius, movement, out point, out _)) return;

        // Normal friction would stop balls that roll one behind the other.
        var grip = WithLowFriction(Grip.Between(ball.Solid.Surface, other.Solid.Surface));
        contacts.Add(new BallContact
        {
            Ball = ball,
            Other = other.Solid,
            OtherBall = other,
            Offset = point.Normal * -ball.Radius,
            Normal = point.Normal,
            Gap = GapOf(point, ball),
            ApproachVelocity = other.Linear - ball.Linear,
            Grip = grip,
        });
    }

    private static bool IsWall(Vector3 normal, Vector3 acceleration) =>
        acceleration != Vector3.Zero && Math.Abs(Vector3.Dot(normal, acceleration)) < MinFloorCosine * acceleration.Length();

    private static Grip WithLowFriction(in Grip grip) =>
        grip with { Static = Math.Min(grip.Static, LowFriction), Dynamic = Math.Min(grip.Dynamic, LowFriction) };
}
