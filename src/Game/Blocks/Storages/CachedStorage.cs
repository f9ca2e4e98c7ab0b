using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>Caches the files of another storage. When another level opens, only the records of levels and campaigns are kept.</summary>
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

    /// <summary>Returns the same clip to everyone who asks for this file, as long as it is in memory.</summary>
    public Task<AudioClip?> ReadAudioClip(string? path)
    {
        if (path is null) return Task.FromResult<AudioClip?>(null);
        var key = Key(path);
        switch (cache.GetValueOrDefault(key))
        {
            // The clip is in memory. GetOrRead() below returns the cached task.
            case Task<AudioClip?> { IsCompletedSuccessfully: true, Result: { IsAlive: true } cachedClip }:
                LevelBudget.Current.MarkUsed(cachedClip);
                break;

            // Reading failed, the file was missing, or the clip was destroyed to free memory.
            case Task { IsCompleted: true }:
                cache.Remove(key);
                break;

            // ClearForNextLevel() has left a weak reference to the clip of an earlier level. If its music still plays, use the clip again.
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

    /// <summary>Adds a clip from an earlier level to the budget of this one.</summary>
    private static Task<AudioClip?> UseAgain(AudioClip clip)
    {
        LevelBudget.Current.Reserve(clip, BudgetKind.Samples, (long)clip.Frames * clip.Channels);
        return Task.FromResult<AudioClip?>(clip);
    }

    /// <summary>Returns the cached content for the key, or reads it now.</summary>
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
    /// Removes an entry from the cache. If it is a texture, it is destroyed, which releases its share of the level's budget. Materials
    /// still show it, since they have textures of their own with the same pixels.
    /// </summary>
    private void Drop(string key)
    {
        if (cache.Remove(key, out var content)) EngineObject.DestroyNow(content as Texture2D);
    }

    /// <summary>Called when another level opens. Removes everything except the records of levels and campaigns.</summary>
    private void ClearForNextLevel()
    {
        foreach (var (key, content) in cache.ToArray())
        {
            // The weak reference allows the next level to continue music that still plays.
            if (content is Task<AudioClip?> { IsCompletedSuccessfully: true, Result: { } clip })
                cache[key] = new WeakReference<AudioClip>(clip);
            else if (content is not (Level or Campaign or WeakReference<AudioClip>)) cache.Remove(key);
        }
    }

    /// <summary>Returns the keys of a file or folder and of everything in it.</summary>
    private List<string> KeysUnder(string path) =>
        [.. cache.Keys.Where(key => key == path || key.StartsWith(path + "/", StringComparison.Ordinal))];

    /// <summary>Returns the same key for all spellings of a path. The storage will reject keys that lead out of the root.</summary>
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
