namespace Rollendra.Game.Ui;

/// <summary>Orders texts by how well they match what was typed, ignoring case.</summary>
public static class SearchRanking
{
    private const StringComparison AnyCase = StringComparison.OrdinalIgnoreCase;

    private enum Match { Whole, Start, StartOfWord, Inside, LettersInOrder, None }

    /// <summary>
    /// Returns only the candidates that match, the best first. Of equally good ones, the shortest comes first. An empty search returns all,
    /// in their old order.
    /// </summary>
    public static IEnumerable<T> Rank<T>(IEnumerable<T> candidates, Func<T, string> textOf, string search)
    {
        search = search.Trim();
        if (search.Length == 0) return candidates;
        return
            from candidate in candidates
            let text = textOf(candidate) ?? ""
            let match = MatchOf(text, search)
            where match != Match.None
            orderby match, text.Length
            select candidate;
    }

    private static Match MatchOf(string text, string search)
    {
        var at = text.IndexOf(search, AnyCase);
        if (at < 0) return HasInOrder(text, search) ? Match.LettersInOrder : Match.None;
        if (at == 0) return text.Length == search.Length ? Match.Whole : Match.Start;
        for (; at > 0; at = text.IndexOf(search, at + 1, AnyCase))
            if (!char.IsLetterOrDigit(text[at - 1]) || (char.IsLower(text[at - 1]) && char.IsUpper(text[at]))) return Match.StartOfWord;
        return Match.Inside;
    }

    private static bool HasInOrder(string text, string search)
    {
        var at = -1;
        return search.Where(letter => letter != ' ').All(letter => (at = text.IndexOf(letter.ToString(), at + 1, AnyCase)) >= 0);
    }
}
