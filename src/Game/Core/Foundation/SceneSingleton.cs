namespace Rollendra.Game.Core;

/// <summary>A manager of one scene: there is one of each class, and the next scene brings its own.</summary>
public abstract class SceneSingleton<T> : Component where T : SceneSingleton<T>
{
    private static T? instance;

    /// <summary>The scene's manager of the class; none in scenes without one. It may be asked for before it has woken.</summary>
    public static T Instance => (instance is { IsAlive: true } ? instance : instance = SceneManager.Find<T>())!;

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

    /// <summary>Called once, and only for the manager that stays.</summary>
    protected abstract void OnSingletonAwake();
}
