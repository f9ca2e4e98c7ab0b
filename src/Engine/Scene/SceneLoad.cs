namespace Rollendra.Engine.Scene;

/// <summary>
/// The progress of loading a scene. The change to the new scene can be delayed, for example until the screen has faded out.
/// </summary>
public sealed class SceneLoad(string name, bool additive)
{
    private const float Ready = 0.9f;
    private readonly TaskCompletionSource<LoadedScene> completion = new();

    public string Name { get; } = name;
    public bool Additive { get; } = additive;

    /// <summary>From 0 to 1. Stays at 0.9 while <see cref="AllowChange"/> is false.</summary>
    public float Progress { get; private set; }

    public bool AllowChange { get; set; } = true;
    public bool IsDone => Progress >= 1;
    public Task<LoadedScene> Task => completion.Task;

    /// <summary>Called in each frame until it returns true. The scene is built then.</summary>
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
