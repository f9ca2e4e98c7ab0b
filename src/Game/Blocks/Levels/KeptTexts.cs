namespace Rollendra.Game.Blocks;

/// <summary>
/// Preserves stored attributes that a block can't write itself: those of unknown fragments, unreadable values, and references to blocks
/// that can't be built. They are saved again unless the author has changed the value.
/// </summary>
public sealed class KeptTexts : Component
{
    private readonly List<KeptText> kept = [];

    /// <param name="Written">What the block itself wrote for this key right after it was loaded.</param>
    /// <param name="HasFragment">Whether the key's fragment wrote any attribute then.</param>
    private sealed record KeptText(string Key, string Text, string? Written, bool HasFragment);

    /// <summary>Remembers the stored texts that the block itself would write differently, or not at all.</summary>
    /// <param name="written">The texts that the block writes right after it was loaded.</param>
    public void Remember(Dictionary<string, string> stored, Dictionary<string, string> written)
    {
        foreach (var (key, text) in stored)
        {
            var writtenText = written.GetValueOrDefault(key);
            if (writtenText != text) kept.Add(new KeptText(key, text, writtenText, HasFragment(written, key)));
        }

        // Drops references to deleted blocks, for example. GUIDs are short, so a new block could get the same one by chance.
        kept.RemoveAll(IsOutdated);
    }

    /// <summary>Called when a group is unpacked. Forgets the texts that the group has overridden, since they are outdated.</summary>
    public void Forget(Predicate<string> isReplacedKey) => kept.RemoveAll(text => isReplacedKey(text.Key));

    /// <summary>Puts the remembered texts back into the attributes that the block has written, unless an author has changed them.</summary>
    public void Restore(Dictionary<string, string> attributes)
    {
        var unchanged = kept.FindAll(text => IsUnchanged(text, attributes) && !IsOutdated(text));
        var count = attributes.Count;
        foreach (var text in unchanged) attributes[text.Key] = text.Text;
        if (attributes.Count > count) SortByFragment(attributes);
    }

    /// <summary>
    /// Whether the block still writes the same for this key as right after it was loaded. The text also counts as changed if the author has
    /// added or removed the key's fragment: restoring it would bring a removed fragment back when the level is loaded.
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
    /// Groups the attributes by the name of their fragment, and orders them by its number. This is necessary because loading adds the
    /// fragments in the order of their attributes, and renumbers them.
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
