namespace Rollendra.Game.Blocks;

/// <summary>All files of one kind in one folder of a storage.</summary>
/// <param name="relativeToStorage">The folder; empty for the storage's root.</param>
public sealed class ResourceStorage<T>(
    ILogger logger, string relativeToStorage, Storage storage, Func<Storage, string, T?> getter, Action<Storage, string, T> setter)
    where T : class
{
    public ILogger Logger { get; } = logger;
    public string RelativeToStorage { get; } = relativeToStorage;
    public Storage Storage { get; } = storage;

    /// <summary>Logs an error and returns null if the file can't be read.</summary>
    public T? Read(string path)
    {
        var fullPath = ToAbsolute(path);
        try
        {
            // Throws if the path leads out of the folder, since it may come from a downloaded level. An empty path is harmless.
            if (path != "") _ = SafePath.RequireInside(Path.Combine(Storage.Root, RelativeToStorage), path);
            return getter(Storage, fullPath);
        }
        catch (Exception error)
        {
            Logger.LogError(error, "Cannot load resource at path: " + fullPath);
            return null;
        }
    }

    public List<string> Files()
    {
        var prefixLength = RelativeToStorage == "" ? 0 : RelativeToStorage.Length + 1;
        return [.. Storage.Files(RelativeToStorage).Select(file => file[prefixLength..])];
    }

    public List<T> ReadAll() => [.. Files().Select(Read).OfType<T>()];

    /// <summary>Returns each resource and the name of its file without extension. Files that can't be read are included as null.</summary>
    public List<(T? Resource, string Name)> ReadAllWithNames() =>
        [.. Files().Select(file => (Read(file), Path.GetFileNameWithoutExtension(file)))];

    public void Write(string path, T value) => setter(Storage, ToAbsolute(path), value);

    public void Delete(string path) => Storage.Delete(ToAbsolute(path));

    private string ToAbsolute(string path) => RelativeToStorage == "" ? path : RelativeToStorage + "/" + path;
}
