using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>Caches another storage. Records of levels and campaigns stay cached, all the rest only until another level opens.</summary>
public sealed class CachedStorage(Storage storage) : Storage
{
    private readonly Dictionary<string, object?> cache = [];

    public Storage Direct => storage;

    public string Root => storage.Root;
    public bool Writeable => storage.Writeable;
    public bool Custom => storage.Custom;

    public T? Read<T>(string path) => GetOrRead(RecordKey(path), storage.Read<T>);

    public byte[] Read(string path) => GetOrRead(Key(path), storage.Read)!;

    public void Write<T>(string path, T content)
    {
        storage.Write(Key(path), content);
        Store(RecordKey(path), content);
    }

    public void Delete(string path)
    {
        storage.Delete(Key(path));
        Drop(RecordKey(path));
        foreach (var key in KeysUnder(Key(path))) Drop(key);
    }

    public void Move(string path, string to)
    {
        var (oldPath, newPath) = (Key(path), Key(to));
        storage.Move(oldPath, newPath);
        foreach (var key in KeysUnder(oldPath))
        {
            cache.Remove(key, out var content);
            cache[newPath + key[oldPath.Length..]] = content;
        }
    }

    public List<string> Files(string path) => storage.Files(Key(path));

    public List<string> Dirs(string path) => storage.Dirs(Key(path));

    public Texture2D? ReadTexture(string? path) => path is null ? null : GetOrRead(Key(path), storage.ReadTexture);

    public void WriteTexture(string path, Texture2D texture)
    {
        storage.WriteTexture(Key(path), texture);
        Drop(Key(path));
    }

    /// <summary>Shares one clip among all who ask for the same sound, as long as the clip is in memory.</summary>
    public Task<AudioClip?> ReadAudioClip(string? path)
    {
        if (path is null) return Task.FromResult<AudioClip?>(null);
        var key = Key(path);
        switch (cache.GetValueOrDefault(key))
        {
            case Task<AudioClip?> { IsCompletedSuccessfully: true, Result: { IsAlive: true } cachedClip }:
                LevelBudget.Current.MarkUsed(cachedClip);
                break;

            // Reading failed, the file was missing, or the clip was destroyed to make room for others.
            case Task { IsCompleted: true }:
                cache.Remove(key);
                break;

            // The clip was read for an earlier level. If its music still plays, the same clip is used again.
            case WeakReference<AudioClip> earlierClip:
                cache.Remove(key);
                if (earlierClip.TryGetTarget(out var clip) && clip.IsAlive) return GetOrRead(key, _ => UseAgain(clip))!;
                break;
        }

        return GetOrRead(key, storage.ReadAudioClip)!;
    }

    public void Clear()
    {
        foreach (var key in cache.Keys.ToList()) Drop(key);
        LevelMemory.ForgetOpenLevel();
    }

    /// <summary>Counts the clip for this level too.</summary>
    private static Task<AudioClip?> UseAgain(AudioClip clip)
    {
        LevelBudget.Current.Reserve(clip, BudgetKind.Samples, (long)clip.Frames * clip.Channels);
        return Task.FromResult<AudioClip?>(clip);
    }

    /// <summary>Returns what was read for the key before, or reads it now.</summary>
    private T? GetOrRead<T>(string key, Func<string, T?> read)
    {
        var isCached = cache.TryGetValue(key, out var content) && content is not EngineObject { IsAlive: false };
        if (isCached) return (T?)content;
        content = read(key);

        // A missing file isn't cached, since it may still be created.
        if (content is not null) Store(key, content);
        return (T?)content;
    }

    private void Store(string key, object? content)
    {
        cache[key] = content;
        LevelMemory.RegisterCache(this, ClearForNextLevel);
    }

    /// <summary>
    /// Removes an entry from the cache. A picture is destroyed, so that its share of the level's budget is free again; materials go on
    /// showing it.
    /// </summary>
    private void Drop(string key)
    {
        if (cache.Remove(key, out var content)) EngineObject.DestroyNow(content as Texture2D);
    }

    /// <summary>
    /// Called when another level opens: only keeps the records of levels and campaigns, and music that still plays, which would otherwise
    /// start again.
    /// </summary>
    private void ClearForNextLevel()
    {
        foreach (var (key, content) in cache.ToArray())
        {
            if (content is Task<AudioClip?> { IsCompletedSuccessfully: true, Result: { } clip })
                cache[key] = new WeakReference<AudioClip>(clip);
            else if (content is not (Level or Campaign or WeakReference<AudioClip>)) cache.Remove(key);
        }
    }

    /// <summary>The keys of a folder or file and of all that is in it, but not of neighbours whose names merely begin the same.</summary>
    private List<string> KeysUnder(string path) =>
        [.. cache.Keys.Where(key => key == path || key.StartsWith(path + "/", StringComparison.Ordinal))];

    /// <summary>One key per file, however its path is written. A path out of the root still leads out, so the storage refuses it.</summary>
    private string Key(string path)
    {
        var key = path.Replace('\\', '/');
        var isPlain = !key.Contains("./") && !key.Contains("//");
        if (isPlain || Path.IsPathRooted(key)) return key;
        return Path.GetRelativePath(Root, Path.Combine(Root, key)).Replace('\\', '/');
    }

    /// <summary>Returns the same key for a record's path whether it ends in ".json" or not.</summary>
    private string RecordKey(string path) => Path.HasExtension(path) ? Key(path) : Key(path) + ".json";
}
