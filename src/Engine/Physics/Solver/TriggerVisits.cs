namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Knows what is inside which trigger volume. The physics library has no such thing, so volumes lie in a tree of their own. If neither
/// partner of a pair has moved, the pair isn't checked again.
/// </summary>
internal sealed class TriggerVisits(SolidIndex solids, SolidIndex triggers)
{
    /// <summary>In a heap of moving volumes, each is inside all others. Beyond these limits, only balls are still checked.</summary>
    private const int MaxVisits = 20_000;
    private const int MaxNeighboursPerStep = 200_000;

    /// <summary>Zones compare themselves with all others that the ball is in, so too many would take too long.</summary>
    private const int MaxVolumesPerBall = 500;

    private readonly Dictionary<(int, int), Visit> visitsByPair = [];
    private readonly List<Visit> visits = [];
    private readonly Stack<Visit> spare = new();
    private readonly List<Solid> nearby = [];
    private int neighboursInStep;

    private sealed class Visit
    {
        public Solid First = null!, Second = null!;
        public bool Seen, Reported;
    }

    /// <summary>Notes all volumes that the solid is in, and, when it is one itself, everything inside it.</summary>
    public void Check(Solid solid, int step)
    {
        if (visits.Count > MaxVisits || neighboursInStep > MaxNeighboursPerStep) return;
        FindVisits(solid, step, int.MaxValue);
        neighboursInStep += nearby.Count;
    }

    /// <summary>For a ball, which is checked even when the limits of the step are reached.</summary>
    public void Check(Ball ball, int step, int maxNeighbours) => FindVisits(ball.Solid, step, Math.Min(maxNeighbours, MaxVolumesPerBall));

    /// <summary>Records each pair that the solid forms with a trigger, or as a trigger with anything inside it.</summary>
    private void FindVisits(Solid solid, int step, int maxNeighbours)
    {
        nearby.Clear();
        solid.ChangedInStep = step;
        if (!solid.Touchable) return;

        var box = solid.ExactBox;
        triggers.Find(box, nearby, maxNeighbours);
        if (solid.IsTrigger) solids.Find(box, nearby, maxNeighbours);
        foreach (var other in nearby)
        {
            // Balls have already been checked after each inner step. Since then, only triggers that a body carries along have moved.
            if (solid.Body is null && other is { Body: Ball, IsTrigger: false }) continue;
            if (CanVisit(solid, other) && Overlaps.Test(solid, other)) Record(solid, other);
        }
    }

    private static bool CanVisit(Solid one, Solid other) =>
        other.Touchable && one != other && !one.Ignores(other) &&
        (one.Rigidbody is not null || other.Rigidbody is not null) && !ReferenceEquals(one.Rigidbody, other.Rigidbody);

    /// <summary>Notes that two solids overlap in this step.</summary>
    private void Record(Solid one, Solid other)
    {
        var (first, second) = one.Id < other.Id ? (one, other) : (other, one);
        if (!visitsByPair.TryGetValue((first.Id, second.Id), out var visit))
        {
            if (!spare.TryPop(out visit)) visit = new Visit();
            visit.First = first;
            visit.Second = second;
            visit.Reported = false;
            visitsByPair.Add((first.Id, second.Id), visit);
            visits.Add(visit);
        }

        visit.Seen = true;
    }

    /// <summary>
    /// Sends enter once, stay in every step from the first on, and exit once. There is no exit if a collider was disabled or destroyed.
    /// </summary>
    public void SendMessages(int step)
    {
        neighboursInStep = 0;
        for (var i = 0; i < visits.Count; i++)
        {
            var visit = visits[i];

            // A pair that wasn't checked in this step, because neither solid has changed, is still together.
            if (visit.First.ChangedInStep != step && visit.Second.ChangedInStep != step) visit.Seen = true;
            if (!visit.Reported) Messages.SendTrigger(visit.First, visit.Second, ContactPhase.Enter);
            Messages.SendTrigger(visit.First, visit.Second, visit.Seen ? ContactPhase.Stay : ContactPhase.Exit);
        }

        for (var i = visits.Count - 1; i >= 0; i--)
        {
            var visit = visits[i];
            if (visit.Seen && Messages.CanStillTouch(visit.First, visit.Second))
            {
                visit.Seen = false;
                visit.Reported = true;
                continue;
            }

            visitsByPair.Remove((visit.First.Id, visit.Second.Id));
            visits.RemoveAt(i);

            // A spare object may lie unused for the rest of the run, and would keep the level of its solids in memory.
            visit.First = visit.Second = null!;
            spare.Push(visit);
        }
    }
}
