namespace Rollendra.Game.Race;

/// <summary>Finds the free spot on a circle that is furthest from all occupied spots.</summary>
public static class PositionChooser
{
    /// <summary>Returns the middle of the longest run of free spots, or of each one if several runs are equally long.</summary>
    public static IEnumerable<int> ChoosePosition(bool[] free)
    {
        var remaining = free.ToArray();
        var runs = new List<List<int>>();
        for (var spot = 0; spot < remaining.Length; spot++)
        {
            if (!remaining[spot]) continue;

            // The spots form a circle, so the run that contains spot 0 may begin at the end of the array.
            var ahead = RemoveFreeSpots(remaining, spot, step: +1);
            var behind = RemoveFreeSpots(remaining, spot - 1, step: -1);
            behind.Reverse();
            runs.Add([.. behind, .. ahead]);
        }

        var longest = runs.Select(run => run.Count).DefaultIfEmpty().Max();
        return runs.Where(run => run.Count == longest).Select(run => run[run.Count / 2]);
    }

    /// <summary>Removes and returns the free spots from a given spot up to the next occupied one.</summary>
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
