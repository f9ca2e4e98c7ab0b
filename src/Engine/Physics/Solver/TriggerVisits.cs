namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Tracks which solids overlap which triggers, and sends the trigger callbacks. A pair is only tested again when one of them has moved or
/// changed.
/// </summary>
internal sealed class TriggerVisits(SolidIndex solids, SolidIndex triggers)
{
    /// <summary>Above this number of overlapping pairs, only balls are still checked. Needed for heaps of moving triggers.</summary>
    private const int MaxVisits = 20_000;

    /// <summary>After this many bounding box overlaps in a step, only balls are still checked.</summary>
    private const int MaxNeighboursPerStep = 200_000;

    /// <summary>
    /// Maximum number of triggers that are tested for a ball. Each gravity zone that it enters is combined with all others around it, which
    /// would get slow.
    /// </summary>
    private const int MaxTriggersPerBall = 500;

    private readonly Dictionary<(int, int), Visit> visitsByPair = [];
    private readonly List<Visit> visits = [];
    private readonly Stack<Visit> spare = new();
    private readonly List<Solid> nearby = [];
    private int neighboursInStep;

    /// <summary>A pair of overlapping solids. At least one of them is a trigger.</summary>
    private sealed class Visit
    {
        public Solid First = null!, Second = null!;

        /// <summary>Whether the solids overlap in the current step.</summary>
        public bool Seen;

        /// <summary>Whether the enter callback was sent.</summary>
        public bool Reported;
    }

    /// <summary>Records the triggers that overlap a solid. If it is a trigger itself, also records the solids in it.</summary>
    public void Check(Solid solid, int step)
    {
        if (visits.Count > MaxVisits || neighboursInStep > MaxNeighboursPerStep) return;
        FindVisits(solid, step, int.MaxValue);
        neighboursInStep += nearby.Count;
    }

    /// <summary>Records the triggers that overlap a ball. Balls are even checked when the step has exceeded its limits.</summary>
    public void Check(Ball ball, int step, int maxNeighbours) => FindVisits(ball.Solid, step, Math.Min(maxNeighbours, MaxTriggersPerBall));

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
            // Each substep has already checked the balls against the triggers. Since then, only triggers on dynamic bodies have moved, so
            // the others needn't be checked against balls again.
            var isCheckedByBall = solid.Body is null && other is { Body: Ball, IsTrigger: false };
            if (isCheckedByBall) continue;
            if (CanVisit(solid, other) && Overlaps.Test(solid, other)) Record(solid, other);
        }
    }

    private static bool CanVisit(Solid one, Solid other) =>
        other.Touchable && one != other && !one.Ignores(other) &&
        (one.Rigidbody is not null || other.Rigidbody is not null) && !ReferenceEquals(one.Rigidbody, other.Rigidbody);

    /// <summary>Records that two solids overlap in this step.</summary>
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
    /// Sends the enter, stay and exit callbacks of this step. The first stay follows enter immediately. Colliders that were disabled or
    /// destroyed cause no exit, because <see cref="Messages"/> skips them.
    /// </summary>
    public void SendMessages(int step)
    {
        // The limit applies to each step anew.
        neighboursInStep = 0;
        for (var i = 0; i < visits.Count; i++)
        {
            var visit = visits[i];

            // If neither solid has moved or changed, the pair wasn't tested in this step and still overlaps.
            if (visit.First.ChangedInStep != step && visit.Second.ChangedInStep != step) visit.Seen = true;
            if (!visit.Reported) Messages.SendTrigger(visit.First, visit.Second, ContactPhase.Enter);
            Messages.SendTrigger(visit.First, visit.Second, visit.Seen ? ContactPhase.Stay : ContactPhase.Exit);
        }

        // Prepare the remaining pairs for the next step, and return the others to the pool.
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

            // Pooled objects must not keep the solids of an old level in memory.
            visit.First = visit.Second = null!;
            spare.Push(visit);
        }
    }
}
