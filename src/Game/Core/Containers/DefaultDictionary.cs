/*
 * Wraps the given dictionary without copying it, so changes made through either object show in
 * both. Only reading through the indexer treats missing keys differently from a plain dictionary.
 */
using System.Collections;
using System.Diagnostics.CodeAnalysis;

namespace Rollendra.Game.Core;

/// <summary>Dictionary that returns the default value (null, 0 or false) for missing keys. Can wrap an existing dictionary.</summary>
public class DefaultDictionary<TKey, TValue>(Dictionary<TKey, TValue> dicionary) : IDictionary<TKey, TValue> where TKey : notnull
{
    public DefaultDictionary() : this([])
    {
    }

    public TValue this[TKey key]
    {
        // Doesn't store the default, so reading a missing key leaves Count unchanged.
        get => dicionary.GetValueOrDefault(key)!;
        set => dicionary[key] = value;
    }

    public ICollection<TKey> Keys => dicionary.Keys;
    public ICollection<TValue> Values => dicionary.Values;
    public int Count => dicionary.Count;
    public bool IsReadOnly => false;

    /// <summary>
    /// Dictionary implements the pair methods explicitly, so they're only reachable through this
    /// interface.
    /// </summary>
    private ICollection<KeyValuePair<TKey, TValue>> Pairs => dicionary;

    /// <summary>
    /// Throws if the key exists, whereas the indexer overwrites its value.
    /// </summary>
    public void Add(TKey key, TValue value) => dicionary.Add(key, value);
    public bool ContainsKey(TKey key) => dicionary.ContainsKey(key);
    public bool Remove(TKey key) => dicionary.Remove(key);
    /// <summary>
    /// Tells a missing key from a stored default value, which the indexer can't.
    /// </summary>
    public bool TryGetValue(TKey key, [MaybeNullWhen(false)] out TValue value) => dicionary.TryGetValue(key, out value);
    public void Clear() => dicionary.Clear();

    public void Add(KeyValuePair<TKey, TValue> item) => Pairs.Add(item);
    public bool Contains(KeyValuePair<TKey, TValue> item) => Pairs.Contains(item);
    /// <summary>
    /// Compares the value too: if key 1 holds 5, removing (1, 6) returns false and keeps the entry.
    /// </summary>
    public bool Remove(KeyValuePair<TKey, TValue> item) => Pairs.Remove(item);
    public void CopyTo(KeyValuePair<TKey, TValue>[] array, int arrayIndex) => Pairs.CopyTo(array, arrayIndex);

    public IEnumerator<KeyValuePair<TKey, TValue>> GetEnumerator() => Pairs.GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
