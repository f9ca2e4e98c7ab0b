namespace Rollendra.Engine.Scene;

/// <summary>A scene that is being loaded. The change to it can be held back, for example until a curtain covers the screen.</summary>
public sealed class SceneLoad(string name, bool additive)
{
    private const float Ready = 0.9f;
    private readonly TaskCompletionSource<LoadedScene> completion = new();

    public string Name { get; } = name;
    public bool Additive { get; } = additive;

    /// <summary>Stays at 0.9 until the change is allowed, and ends at 1.</summary>
    public float Progress { get; private set; }

    public bool AllowChange { get; set; } = true;
    public bool IsDone => Progress >= 1;
    public Task<LoadedScene> Task => completion.Task;

    /// <summary>Returns whether the change can take place now.</summary>
    internal bool Advance()
    {
        Progress = Ready;
        return AllowChange;
    }

    internal void Finish(LoadedScene scene)
    {
        Progress = 1;
        completion.SetResult(scene);
    }
}
