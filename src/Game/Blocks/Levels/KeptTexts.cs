namespace Rollendra.Game.Blocks;

/// <summary>
/// What the level holds for a block and the block wouldn't write by itself: attributes of unknown fragments, values that nobody could
/// read, references to blocks that can't be built. It is written again as long as nothing has changed in its place.
/// </summary>
public sealed class KeptTexts : Component
{
    private readonly List<KeptText> kept = [];

    /// <param name="Written">What the block wrote in its place when it was loaded.</param>
    /// <param name="HasFragment">Whether the fragment wrote anything at all then.</param>
    private sealed record KeptText(string Key, string Text, string? Written, bool HasFragment);

    /// <param name="written">What the block writes right after it was loaded.</param>
    public void Remember(Dictionary<string, string> stored, Dictionary<string, string> written)
    {
        foreach (var (key, text) in stored)
            if (written.GetValueOrDefault(key) is var now && now != text) kept.Add(new KeptText(key, text, now, HasFragment(written, key)));

        // What led nowhere must not find a block that comes later and has the same GUID.
        kept.RemoveAll(IsOutdated);
    }

    /// <summary>For values that were understood, and then replaced by those of the placed group.</summary>
    public void Forget(Predicate<string> key) => kept.RemoveAll(text => key(text.Key));

    public void Restore(Dictionary<string, string> attributes)
    {
        var unchanged = kept.FindAll(text => IsUnchanged(text, attributes) && !IsOutdated(text));
        var count = attributes.Count;
        foreach (var text in unchanged) attributes[text.Key] = text.Text;
        if (attributes.Count > count) Sort(attributes);
    }

    /// <summary>A fragment that was taken off the block since must not come back through one text that it never understood.</summary>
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
    /// Readers number the fragments of a name in the order in which they appear, so those must stand together and in order.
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
