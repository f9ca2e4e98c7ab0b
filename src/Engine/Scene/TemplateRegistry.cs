namespace Rollendra.Engine.Scene;

/// <summary>Creates objects from templates. Awake is called on their components when the whole object is complete.</summary>
public static class TemplateRegistry
{
    private static readonly Dictionary<string, Func<SceneObject>> builders = [];

    /// <param name="path">Folders and id, such as "Static/Block".</param>
    public static void Register(string path, Func<SceneObject> build)
    {
        if (!builders.TryAdd(path, build)) throw new ArgumentException($"Template [{path}] exists already.", nameof(path));
    }

    public static bool Exists(string path) => builders.ContainsKey(path);

    /// <summary>Returns all paths in a folder and its subfolders, in the order of registration.</summary>
    public static IEnumerable<string> In(string folder) =>
        builders.Keys.Where(path => path.StartsWith(folder + "/", StringComparison.Ordinal));

    /// <summary>Creates an object from a template. Its position, rotation and scale are then relative to the parent.</summary>
    public static SceneObject Create(string path, Transform? parent = null)
    {
        if (!builders.TryGetValue(path, out var build)) throw new ArgumentException($"Template [{path}] does not exist.", nameof(path));
        using var hold = Waking.DeferAwake();
        var item = build();
        if (parent is not null) item.Transform.SetParent(parent, keepWorld: false);
        return item;
    }
}
