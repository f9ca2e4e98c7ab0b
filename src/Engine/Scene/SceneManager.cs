using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;

namespace Rollendra.Engine.Scene;

/// <summary>Loads scenes by name and finds things in those that are loaded. A scene is a function that builds its objects.</summary>
public static class SceneManager
{
    private static readonly Dictionary<string, Action> builders = [];
    private static readonly List<LoadedScene> loaded = [];
    private static readonly List<SceneLoad> loading = [];

    /// <summary>Holds the objects that survive scene changes.</summary>
    private static LoadedScene? keptObjects;

    /// <summary>The scene whose builder is running.</summary>
    private static LoadedScene? sceneBeingBuilt;
    private static int lastId;

    /// <summary>Raised when all active objects of a scene are awake, but before any of them starts.</summary>
    public static event Action<LoadedScene>? SceneLoaded;

    public static LoadedScene Active { get; private set; } = NewScene("");

    public static IReadOnlyList<LoadedScene> Loaded => loaded;

    /// <summary>Where new objects without a parent go.</summary>
    internal static LoadedScene Target => sceneBeingBuilt ?? Active;

    public static void Register(string name, Action build) => builders[name] = build;

    public static void Unregister(string name) => builders.Remove(name);

    public static bool Exists(string name) => builders.ContainsKey(name);

    /// <summary>Replaces all scenes before the next frame.</summary>
    public static void Load(string name) => LoadAsync(name);

    /// <summary>Like <see cref="Load"/>, but for callers that want to watch the progress or delay the change.</summary>
    public static SceneLoad LoadAsync(string name, bool additive = false)
    {
        if (!builders.ContainsKey(name)) throw new ArgumentException($"Scene [{name}] does not exist.", nameof(name));
        var load = new SceneLoad(name, additive);
        loading.Add(load);
        return load;
    }

    public static void LoadAdditive(string name) => LoadAsync(name, additive: true);

    public static void Unload(LoadedScene scene)
    {
        if (!loaded.Remove(scene)) return;
        scene.DestroyAll();
        if (scene == Active) Active = loaded.Count > 0 ? loaded[^1] : NewScene("");
    }

    /// <summary>The first component of a class or interface on an active object of any scene.</summary>
    public static T? Find<T>() where T : class
    {
        foreach (var scene in AllScenes())
            foreach (var root in scene.Roots)
                if (root.GetComponentInChildren<T>() is { } found) return found;
        return null;
    }

    public static List<T> FindAll<T>(bool includeInactive = false) where T : class
    {
        var found = new List<T>();
        foreach (var scene in AllScenes())
            foreach (var root in scene.Roots) found.AddRange(root.GetComponentsInChildren<T>(includeInactive));
        return found;
    }

    /// <summary>The first active object with a tag, in the order of the hierarchy.</summary>
    public static SceneObject? FindByTag(string tag) => TagIndex.First(tag);

    public static List<SceneObject> FindAllByTag(string tag, bool includeInactive = false) => TagIndex.All(tag, includeInactive);

    private static IEnumerable<LoadedScene> AllScenes()
    {
        if (keptObjects != null) yield return keptObjects;
        foreach (var scene in loaded.ToArray()) yield return scene;
        if (sceneBeingBuilt != null && !loaded.Contains(sceneBeingBuilt)) yield return sceneBeingBuilt;
    }

    internal static void Keep(SceneObject item)
    {
        if (item.Transform.Parent is not null) throw new InvalidOperationException($"[{item.Name}] has a parent and goes with it.");
        keptObjects ??= NewScene("Kept");
        item.Scene.RemoveRoot(item);
        keptObjects.AddRoot(item);
    }

    /// <summary>Called once a frame: advances the scenes that are loading, and changes to those that are ready.</summary>
    internal static void Advance()
    {
        for (var i = 0; i < loading.Count; i++)
        {
            var load = loading[i];
            if (!load.Advance()) continue;
            loading.RemoveAt(i--);
            ChangeTo(load);
        }
    }

    /// <summary>Builds a scene. Unless it is added to the present ones, those are destroyed first.</summary>
    private static void ChangeTo(SceneLoad load)
    {
        if (!load.Additive)
        {
            foreach (var old in loaded.ToArray()) old.DestroyAll();
            loaded.Clear();
            Active.DestroyAll();
            Atmosphere.Reset();
            TimeSkip.Clear();
        }

        var scene = NewScene(load.Name);
        loaded.Add(scene);
        if (!load.Additive) Active = scene;
        sceneBeingBuilt = scene;
        using (Waking.HoldBack())
        {
            try
            {
                builders[load.Name]();
            }
            catch (Exception error)
            {
                EngineLog.Exception(error);
            }

            sceneBeingBuilt = null;
        }

        load.Finish(scene);
        SceneLoaded.NotifyAll(scene);
    }

    private static LoadedScene NewScene(string name) => new(name, ++lastId);

    /// <summary>Destroys all scenes, so that the game can run again in the same process, as in tests.</summary>
    internal static void Clear()
    {
        loading.Clear();
        foreach (var scene in AllScenes().ToArray()) scene.DestroyAll();
        Active.DestroyAll();
        loaded.Clear();
        keptObjects = null;
        Active = NewScene("");
        loaded.Add(Active);
        Atmosphere.Reset();
        SceneLoaded = null;
    }
}
