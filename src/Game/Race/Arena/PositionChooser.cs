namespace Rollendra.Game.Race;

/// <summary>Finds the spots on an arena's ring that lie furthest from those that are taken.</summary>
public static class PositionChooser
{
    /// <summary>Returns the middle of each longest stretch of free spots, in the order of the stretches' lowest indices.</summary>
    public static IEnumerable<int> ChoosePosition(bool[] free)
    {
        var remaining = free.ToArray();
        var stretches = new List<List<int>>();
        for (var spot = 0; spot < remaining.Length; spot++)
        {
            if (!remaining[spot]) continue;

            // The stretch may begin before spot 0, at the end of the array, because the spots form a ring.
            var ahead = RemoveFreeSpots(remaining, spot, step: +1);
            var behind = RemoveFreeSpots(remaining, spot - 1, step: -1);
            behind.Reverse();
            stretches.Add([.. behind, .. ahead]);
        }

        var longest = stretches.Select(stretch => stretch.Count).DefaultIfEmpty().Max();
        return stretches.Where(stretch => stretch.Count == longest).Select(stretch => stretch[stretch.Count / 2]);
    }

    /// <summary>Walks round the ring until a spot isn't free. Marks the free ones as used, and returns them.</summary>
    private static List<int> RemoveFreeSpots(bool[] remaining, int from, int step)
    {
        var removed = new List<int>();
        for (var spot = Wrap(from); remaining[spot]; spot = Wrap(spot + step))
        {
            remaining[spot] = false;
            removed.Add(spot);
        }

        return removed;

        int Wrap(int spot) => (spot + remaining.Length) % remaining.Length;
    }
}
