using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Scripting;

namespace Rollendra.Game.Blocks;

/// <summary>The resources in one folder of a storage: a campaign's, a level's or a block's own.</summary>
public sealed class ResourceManager
{
    public ResourceManager(ILogger logger, Storage storage, string relativeToStorage)
    {
        Storage = storage;
        RelativeToStorage = relativeToStorage;
        TextureStorage = new(logger, relativeToStorage, storage,
            (from, path) => from.ReadTexture(path), (to, path, texture) => to.WriteTexture(path, texture));
        SoundStorage = new(logger, relativeToStorage, storage, (from, path) => from.ReadAudioClip(path), (_, _, _) => throw ReadOnly());
        RawStorage = new(logger, relativeToStorage, storage, (from, path) => from.Read(path), (_, _, _) => throw ReadOnly());
        MaterialProvider = new MaterialProvider(Records<LevelMaterial>(logger, storage, "materials"), TextureStorage);

        // Scripts are read past the storage's cache, since the script editor writes its files directly.
        ScriptProvider = new ScriptProvider(logger, Records<Script>(logger, storage.Direct, "scripts"));
    }

    public Storage Storage { get; }

    /// <summary>The folder's path relative to the storage's root.</summary>
    public string RelativeToStorage { get; }

    public string Path => System.IO.Path.Combine(Storage.Root, RelativeToStorage);

    public ResourceStorage<Texture2D> TextureStorage { get; }
    public ResourceStorage<Task<AudioClip?>> SoundStorage { get; }
    public ResourceStorage<byte[]> RawStorage { get; }
    public MaterialProvider MaterialProvider { get; }
    public ScriptProvider ScriptProvider { get; }

    public T? Read<T>(string localPath) => Storage.Read<T>(ToAbsolutePath(localPath));

    public void Write<T>(string localPath, T content) => Storage.Write(ToAbsolutePath(localPath), content);

    public List<string> Dirs(string localPath) => [.. Storage.Dirs(ToAbsolutePath(localPath)).Select(ToRelativePath)];

    /// <summary>Turns a path relative to this folder into one relative to the storage's root.</summary>
    public string ToAbsolutePath(string path) => RelativeToStorage == "" ? path : RelativeToStorage + "/" + path;

    /// <summary>Returns the shortest form of a path relative to this folder. Throws if it leads out of the folder.</summary>
    public string Confine(string path) => System.IO.Path.GetRelativePath(Path, SafePath.RequireInside(Path, path)).Replace('\\', '/');

    /// <summary>Turns a path relative to the storage's root into one relative to this folder.</summary>
    public string ToRelativePath(string path) => RelativeToStorage == "" ? path : path[(RelativeToStorage.Length + 1)..];

    private ResourceStorage<T> Records<T>(ILogger logger, Storage storage, string folder) where T : class =>
        new(logger, ToAbsolutePath(folder), storage, (from, path) => from.Read<T>(path), (to, path, record) => to.Write(path, record));

    private static InvalidOperationException ReadOnly() => new("This resource can only be read.");
}
