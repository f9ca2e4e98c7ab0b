namespace Rollendra.Game.Race;

/// <summary>Finds the spots on an arena's ring that lie furthest from those that are taken.</summary>
public static class PositionChooser
{
    /// <summary>Returns the middle of each longest stretch of free spots, in the order of the stretches' lowest indices.</summary>
    public static IEnumerable<int> ChoosePosition(bool[] free)
    {
        var left = free.ToArray();
        var stretches = new List<List<int>>();
        for (var spot = 0; spot < left.Length; spot++)
        {
            if (!left[spot]) continue;
            var ahead = Take(left, spot, +1);
            var behind = Take(left, spot - 1, -1);
            behind.Reverse();
            stretches.Add([.. behind, .. ahead]);
        }

        var longest = stretches.Select(stretch => stretch.Count).DefaultIfEmpty().Max();
        return stretches.Where(stretch => stretch.Count == longest).Select(stretch => stretch[stretch.Count / 2]);
    }

    private static List<int> Take(bool[] left, int from, int step)
    {
        var taken = new List<int>();
        for (var spot = Wrap(from); left[spot]; spot = Wrap(spot + step))
        {
            left[spot] = false;
            taken.Add(spot);
        }

        return taken;

        int Wrap(int spot) => (spot + left.Length) % left.Length;
    }
}
