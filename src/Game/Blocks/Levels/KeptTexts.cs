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

    /// <summary>Keeps those stored texts of a block that the block itself would write in another way, or not at all.</summary>
    /// <param name="written">What the block writes right after it was loaded.</param>
    public void Remember(Dictionary<string, string> stored, Dictionary<string, string> written)
    {
        foreach (var (key, text) in stored)
        {
            var writtenText = written.GetValueOrDefault(key);
            if (writtenText != text) kept.Add(new KeptText(key, text, writtenText, HasFragment(written, key)));
        }

        // A reference to a missing block must not find a later block that happens to get the same GUID.
        kept.RemoveAll(IsOutdated);
    }

    /// <summary>For a group that is unpacked: it had replaced these values by its own, so their stored texts are outdated.</summary>
    public void Forget(Predicate<string> isReplacedKey) => kept.RemoveAll(text => isReplacedKey(text.Key));

    public void Restore(Dictionary<string, string> attributes)
    {
        var unchanged = kept.FindAll(text => IsUnchanged(text, attributes) && !IsOutdated(text));
        var count = attributes.Count;
        foreach (var text in unchanged) attributes[text.Key] = text.Text;
        if (attributes.Count > count) SortByFragment(attributes);
    }

    /// <summary>
    /// Compares the values, and also whether the fragment exists. Otherwise a kept text could bring back a fragment that was removed.
    /// </summary>
    private static bool IsUnchanged(KeptText text, Dictionary<string, string> attributes) =>
        attributes.GetValueOrDefault(text.Key) == text.Written && HasFragment(attributes, text.Key) == text.HasFragment;

    private bool IsOutdated(KeptText text) =>
        SceneObject.GetComponents<BlockFragment>().Exists(fragment => fragment.IsObsolete(text.Key, text.Text));

    private static bool HasFragment(Dictionary<string, string> attributes, string key)
    {
        // All keys of a fragment begin with its name and its number: "fragment_number_attribute".
        var endOfName = key.IndexOf('_');
        var endOfNumber = key.IndexOf('_', endOfName + 1);
        var prefix = key[..(endOfNumber + 1)];
        return attributes.Keys.Any(other => other.StartsWith(prefix, StringComparison.Ordinal));
    }

    /// <summary>
    /// Puts the attributes of fragments with the same name together, ordered by their numbers. Loading adds the fragments in the order of
    /// their attributes, and numbers them anew.
    /// </summary>
    private static void SortByFragment(Dictionary<string, string> attributes)
    {
        var entries = attributes.Select(attribute => (KeyParts: attribute.Key.Split('_', 3), Attribute: attribute)).ToList();
        var fragmentNames = entries.Select(entry => entry.KeyParts[0]).Distinct().ToList();
        var sorted = entries.OrderBy(entry => fragmentNames.IndexOf(entry.KeyParts[0])).ThenBy(entry => FragmentNumber(entry.KeyParts));
        attributes.Clear();
        foreach (var (_, attribute) in sorted) attributes.Add(attribute.Key, attribute.Value);
    }

    private static int FragmentNumber(string[] keyParts) =>
        int.TryParse(keyParts.ElementAtOrDefault(1), out var number) ? number : int.MaxValue;
}
