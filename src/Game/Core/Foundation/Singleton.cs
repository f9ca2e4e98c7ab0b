namespace Rollendra.Game.Core;

/// <summary>A manager of the whole program: there is one of each class, and it outlives the scenes.</summary>
public abstract class Singleton<T> : Component where T : Singleton<T>
{
    private static T? instance;

    static Singleton() => Application.Ended += static () => instance = null;

    /// <summary>The one manager of the class; none before it exists. It may be asked for before it has woken.</summary>
    public static T Instance => instance ??= SceneManager.Find<T>()!;

    /// <summary>A manager that wakes while another lives goes at once, with its whole object.</summary>
    protected override void Awake()
    {
        if (Instance is not { IsAlive: true }) instance = (T)this;
        if (!ReferenceEquals(instance, this))
        {
            DestroyNow(SceneObject);
            return;
        }

        // Below a parent it stays as long as the parent does.
        if (Transform.Parent is null) SceneObject.SurviveSceneChanges();
        OnSingletonAwake();
    }

    /// <summary>Called once, and only for the manager that stays.</summary>
    protected abstract void OnSingletonAwake();
}
