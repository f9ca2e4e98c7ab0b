using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;

namespace Rollendra.Engine.Scene;

/// <summary>Loads scenes by name, and finds objects in them. Each scene has a registered function that creates its objects.</summary>
public static class SceneManager
{
    private static readonly Dictionary<string, Action> builders = [];
    private static readonly List<LoadedScene> loaded = [];
    private static readonly List<SceneLoad> loading = [];

    /// <summary>Contains the objects that survive scene changes.</summary>
    private static LoadedScene? keptObjects;

    /// <summary>The scene whose objects are being created.</summary>
    private static LoadedScene? sceneBeingBuilt;
    private static int lastId;

    /// <summary>Raised after Awake was called on all active objects of a new scene, and before any Start.</summary>
    public static event Action<LoadedScene>? SceneLoaded;

    public static LoadedScene Active { get; private set; } = NewScene("");

    public static IReadOnlyList<LoadedScene> Loaded => loaded;

    /// <summary>The scene to which new objects without a parent are added.</summary>
    internal static LoadedScene Target => sceneBeingBuilt ?? Active;

    public static void Register(string name, Action build) => builders[name] = build;

    public static void Unregister(string name) => builders.Remove(name);

    public static bool Exists(string name) => builders.ContainsKey(name);

    /// <summary>Replaces all loaded scenes, at the latest at the beginning of the next frame.</summary>
    public static void Load(string name) => LoadAsync(name);

    /// <summary>Like <see cref="Load"/>, but the result shows the progress and can delay the change.</summary>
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

    /// <summary>Returns the first component of a class or interface on an active object of any scene.</summary>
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

    /// <summary>Returns the first active object with a tag, in the order of the hierarchy.</summary>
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

    /// <summary>Called once per frame. Switches to each scene that has finished loading.</summary>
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

    /// <summary>Creates the objects of a scene. Unless the scene is additive, destroys all loaded scenes first.</summary>
    private static void ChangeTo(SceneLoad load)
    {
        if (!load.Additive)
        {
            foreach (var old in loaded.ToArray()) old.DestroyAll();
            loaded.Clear();

            // Callbacks may have created new objects in the active scene, after its old ones were destroyed. So destroy its objects again.
            Active.DestroyAll();
            Atmosphere.Reset();
            TimeSkip.Clear();
        }

        var scene = NewScene(load.Name);
        loaded.Add(scene);
        if (!load.Additive) Active = scene;
        sceneBeingBuilt = scene;
        using (Waking.DeferAwake())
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

    /// <summary>Destroys all scenes, so that another run can start in the same process.</summary>
    internal static void Clear()
    {
        loading.Clear();
        foreach (var scene in AllScenes().ToArray()) scene.DestroyAll();

        // Callbacks may have created new objects in the active scene, after its old ones were destroyed. So destroy its objects again.
        Active.DestroyAll();
        loaded.Clear();
        keptObjects = null;
        Active = NewScene("");
        loaded.Add(Active);
        Atmosphere.Reset();
        SceneLoaded = null;
    }
}
