namespace Rollendra.Game.Blocks;

/// <summary>The resources in one folder of a storage.</summary>
public sealed class ResourceManager(Storage storage, string relativeToStorage)
{
    public Storage Storage { get; } = storage;

    /// <summary>The folder, seen from the storage's root.</summary>
    public string RelativeToStorage { get; } = relativeToStorage;

    public string Path => System.IO.Path.Combine(Storage.Root, RelativeToStorage);
}
