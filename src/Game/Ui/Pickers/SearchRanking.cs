namespace Rollendra.Game.Ui;

/// <summary>Filters and sorts search results by how well they match the search text, ignoring case.</summary>
public static class SearchRanking
{
    private const StringComparison AnyCase = StringComparison.OrdinalIgnoreCase;

    private enum Match { Whole, Start, StartOfWord, Inside, LettersInOrder, None }

    /// <summary>
    /// Returns the candidates that match, with the best match first. Among equally good matches, the shortest text comes first. An empty
    /// search returns all candidates in their original order.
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

    /// <summary>Returns how well the text matches.</summary>
    private static Match MatchOf(string text, string search)
    {
        var index = text.IndexOf(search, AnyCase);
        if (index < 0) return HasLettersInOrder(text, search) ? Match.LettersInOrder : Match.None;
        if (index == 0) return text.Length == search.Length ? Match.Whole : Match.Start;

        // Check all occurrences, because a later one may be at the start of a word.
        while (index > 0)
        {
            if (IsStartOfWord(text, index)) return Match.StartOfWord;
            index = text.IndexOf(search, index + 1, AnyCase);
        }

        return Match.Inside;
    }

    /// <summary>Whether a word starts at this index. "SpeedZone" counts as two words.</summary>
    private static bool IsStartOfWord(string text, int index)
    {
        var previous = text[index - 1];
        return !char.IsLetterOrDigit(previous) || (char.IsLower(previous) && char.IsUpper(text[index]));
    }

    /// <summary>Whether the text contains all letters of the search in the same order. There may be other letters between them.</summary>
    private static bool HasLettersInOrder(string text, string search)
    {
        var index = -1;
        foreach (var letter in search)
        {
            if (letter == ' ') continue;
            index = text.IndexOf(letter.ToString(), index + 1, AnyCase);
            if (index < 0) return false;
        }

        return true;
    }
}
