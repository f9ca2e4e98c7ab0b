namespace Rollendra.Game.Core;

/// <summary>Base class of managers with a single instance that survives scene changes.</summary>
public abstract class Singleton<T> : Component where T : Singleton<T>
{
    private static T? instance;

    static Singleton() => Application.Ended += static () => instance = null;

    /// <summary>The only instance, or null if there is none yet. Also finds an instance whose Awake hasn't run yet.</summary>
    public static T Instance => instance ??= SceneManager.Find<T>()!;

    /// <summary>Destroys this object immediately if there is already another instance.</summary>
    protected override void Awake()
    {
        if (Instance is not { IsAlive: true }) instance = (T)this;
        if (!ReferenceEquals(instance, this))
        {
            DestroyNow(SceneObject);
            return;
        }

        // An object with a parent lives as long as the parent.
        if (Transform.Parent is null) SceneObject.SurviveSceneChanges();
        OnSingletonAwake();
    }

    /// <summary>Replaces Awake in derived classes. Not called for a second instance, which is destroyed instead.</summary>
    protected abstract void OnSingletonAwake();
}
