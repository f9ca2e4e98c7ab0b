namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Knows what is inside which trigger volume. The physics library has no such thing, so volumes lie in a tree of their own. If neither
/// partner of a pair has moved, the pair isn't checked again.
/// </summary>
internal sealed class Visits(SolidIndex solids, SolidIndex triggers)
{
    /// <summary>In a heap of moving volumes, each is inside all others. Beyond these limits, only balls are still checked.</summary>
    private const int MostVisits = 20_000;
    private const int MostNeighboursInStep = 200_000;

    /// <summary>Zones compare themselves with all others that the ball is in, so too many would take too long.</summary>
    private const int MostVolumesOfABall = 500;

    private readonly Dictionary<(int, int), Visit> known = [];
    private readonly List<Visit> current = [];
    private readonly Stack<Visit> spare = new();
    private readonly List<Solid> near = [];
    private int neighbours;

    private sealed class Visit
    {
        public Solid First = null!, Second = null!;
        public bool Seen, Reported;
    }

    /// <summary>Notes all volumes that the solid is in, and, when it is one itself, everything inside it.</summary>
    public void Look(Solid solid, int step)
    {
        if (current.Count > MostVisits || neighbours > MostNeighboursInStep) return;
        LookAround(solid, step, int.MaxValue);
        neighbours += near.Count;
    }

    /// <summary>For a ball, which is checked even when the limits of the step are reached.</summary>
    public void Look(Ball ball, int step, int mostNeighbours) => LookAround(ball.Solid, step, Math.Min(mostNeighbours, MostVolumesOfABall));

    private void LookAround(Solid solid, int step, int mostNeighbours)
    {
        near.Clear();
        solid.Changed = step;
        if (!solid.Touchable) return;

        var box = solid.ExactBox;
        triggers.Find(box, near, mostNeighbours);
        if (solid.IsTrigger) solids.Find(box, near, mostNeighbours);
        foreach (var other in near)
        {
            // Balls have already been checked after each inner step. Since then, only triggers that a body carries along have moved.
            if (solid.Body is null && other is { Body: Ball, IsTrigger: false }) continue;
            if (Counts(solid, other) && Overlaps.Test(solid, other)) See(solid, other);
        }
    }

    private static bool Counts(Solid one, Solid other) =>
        other.Touchable && one != other && !one.Ignores(other) &&
        (one.Holder is not null || other.Holder is not null) && !ReferenceEquals(one.Holder, other.Holder);

    private void See(Solid one, Solid other)
    {
        var (first, second) = one.Id < other.Id ? (one, other) : (other, one);
        if (!known.TryGetValue((first.Id, second.Id), out var visit))
        {
            if (!spare.TryPop(out visit)) visit = new Visit();
            visit.First = first;
            visit.Second = second;
            visit.Reported = false;
            known.Add((first.Id, second.Id), visit);
            current.Add(visit);
        }

        visit.Seen = true;
    }

    /// <summary>
    /// Sends enter once, stay in every step from the first on, and exit once. There is no exit if a collider was disabled or destroyed.
    /// </summary>
    public void Deliver(int step)
    {
        neighbours = 0;
        for (var i = 0; i < current.Count; i++)
        {
            var visit = current[i];
            visit.Seen |= visit.First.Changed != step && visit.Second.Changed != step;
            if (!visit.Reported) Messages.Tell(visit.First, visit.Second, ContactPhase.Enter);
            Messages.Tell(visit.First, visit.Second, visit.Seen ? ContactPhase.Stay : ContactPhase.Exit);
        }

        for (var i = current.Count - 1; i >= 0; i--)
        {
            var visit = current[i];
            if (visit.Seen && Messages.Reach(visit.First, visit.Second))
            {
                visit.Seen = false;
                visit.Reported = true;
                continue;
            }

            known.Remove((visit.First.Id, visit.Second.Id));
            current.RemoveAt(i);

            // A spare object may lie unused for the rest of the run, and would keep the level of its solids in memory.
            visit.First = visit.Second = null!;
            spare.Push(visit);
        }
    }
}
