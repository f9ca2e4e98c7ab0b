namespace Rollendra.Game.Core;

/// <summary>Base class of managers of which each scene has its own, single instance.</summary>
public abstract class SceneSingleton<T> : Component where T : SceneSingleton<T>
{
    private static T? instance;

    /// <summary>The instance of the current scene, or null if there is none. Also finds an instance whose Awake hasn't run yet.</summary>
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

    /// <summary>Replaces Awake in derived classes. Not called for a second instance, which is destroyed instead.</summary>
    protected abstract void OnSingletonAwake();
}
