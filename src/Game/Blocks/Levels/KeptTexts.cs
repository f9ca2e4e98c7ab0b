namespace Rollendra.Game.Blocks;

/// <summary>
/// Stored attributes that a block couldn't write again by itself: those of unknown fragments, unreadable values, and references to blocks
/// that can't be built. They are saved with the block as long as the author hasn't changed the value in their place.
/// </summary>
public sealed class KeptTexts : Component
{
    private readonly List<KeptText> kept = [];

    /// <param name="Written">What the block itself wrote for this key right after it was loaded.</param>
    /// <param name="HasFragment">Whether the key's fragment wrote any attribute then.</param>
    private sealed record KeptText(string Key, string Text, string? Written, bool HasFragment);

    /// <param name="written">What the block writes right after it was loaded.</param>
    public void Remember(Dictionary<string, string> stored, Dictionary<string, string> written)
    {
        foreach (var (key, text) in stored)
            if (written.GetValueOrDefault(key) is var now && now != text) kept.Add(new KeptText(key, text, now, HasFragment(written, key)));

        // A reference to a missing block must not find a later block that happens to get the same GUID.
        kept.RemoveAll(IsOutdated);
    }

    /// <summary>For a group that is unpacked: it had replaced these values by its own, so their stored texts are outdated.</summary>
    public void Forget(Predicate<string> key) => kept.RemoveAll(text => key(text.Key));

    public void Restore(Dictionary<string, string> attributes)
    {
        var unchanged = kept.FindAll(text => IsUnchanged(text, attributes) && !IsOutdated(text));
        var count = attributes.Count;
        foreach (var text in unchanged) attributes[text.Key] = text.Text;
        if (attributes.Count > count) Sort(attributes);
    }

    /// <summary>Also compares whether the fragment is there. Otherwise a kept text could bring back a fragment that was removed.</summary>
    private static bool IsUnchanged(KeptText text, Dictionary<string, string> attributes) =>
        attributes.GetValueOrDefault(text.Key) == text.Written && HasFragment(attributes, text.Key) == text.HasFragment;

    private bool IsOutdated(KeptText text) =>
        SceneObject.GetComponents<BlockFragment>().Exists(fragment => fragment.Outdates(text.Key, text.Text));

    private static bool HasFragment(Dictionary<string, string> attributes, string key)
    {
        var fragment = key[..(key.IndexOf('_', key.IndexOf('_') + 1) + 1)];
        return attributes.Keys.Any(other => other.StartsWith(fragment, StringComparison.Ordinal));
    }

    /// <summary>
    /// Puts the attributes of fragments with the same name together, ordered by their numbers. Loading adds the fragments in the order of
    /// their attributes, and numbers them anew.
    /// </summary>
    private static void Sort(Dictionary<string, string> attributes)
    {
        var entries = attributes.Select(entry => (Name: entry.Key.Split('_', 3), Entry: entry)).ToList();
        var types = entries.Select(entry => entry.Name[0]).Distinct().ToList();
        attributes.Clear();
        foreach (var (_, entry) in entries.OrderBy(entry => types.IndexOf(entry.Name[0])).ThenBy(entry => IndexOf(entry.Name)))
            attributes.Add(entry.Key, entry.Value);
    }

    private static int IndexOf(string[] name) => int.TryParse(name.ElementAtOrDefault(1), out var index) ? index : int.MaxValue;
}
