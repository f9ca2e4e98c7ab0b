namespace Rollendra.Game.Core;

/// <summary>A manager of one scene: there is one of each class, and the next scene brings its own.</summary>
public abstract class SceneSingleton<T> : Component where T : SceneSingleton<T>
{
    private static T? instance;

    /// <summary>The scene's manager of this class, or null if there is none. Also finds a manager whose Awake hasn't run yet.</summary>
    public static T Instance
    {
        get
        {
            if (instance is not { IsAlive: true }) instance = SceneManager.Find<T>();
            return instance!;
        }
    }

    protected override void Awake()
    {
        if (Instance is null) instance = (T)this;
        if (ReferenceEquals(instance, this)) OnSingletonAwake();
        else DestroyNow(SceneObject);
    }

    protected override void OnDestroy()
    {
        if (ReferenceEquals(instance, this)) instance = null;
    }

    /// <summary>Called once by Awake. Not called for a second manager of the class, which is destroyed instead.</summary>
    protected abstract void OnSingletonAwake();
}
