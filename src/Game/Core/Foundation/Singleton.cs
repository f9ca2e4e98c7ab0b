namespace Rollendra.Game.Core;

/// <summary>A manager of the whole program: there is one of each class, and it outlives the scenes.</summary>
public abstract class Singleton<T> : Component where T : Singleton<T>
{
    private static T? instance;

    static Singleton() => Application.Ended += static () => instance = null;

    /// <summary>The only manager of this class, or null if there is none yet. Also finds a manager whose Awake hasn't run yet.</summary>
    public static T Instance => instance ??= SceneManager.Find<T>()!;

    /// <summary>If there is already another manager of this class, this one is destroyed at once, with its whole object.</summary>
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

    /// <summary>Called once by Awake. Not called for a second manager of the class, which is destroyed instead.</summary>
    protected abstract void OnSingletonAwake();
}
