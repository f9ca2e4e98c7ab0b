namespace Rollendra.Engine.Tweens;

/// <summary>One way for a figure to move, such as standing or running.</summary>
/// <param name="Path">The state's name, prefixed by the names of its groups, with a dot after each.</param>
/// <param name="Pose">Poses the animator's objects as they are after the given number of seconds in this state.</param>
/// <param name="When">Whether the state may play now. If null, it always may.</param>
public sealed record AnimatorState(
    string Path, Action<Animator, float> Pose, Func<Animator, bool>? When = null, int Layer = 0, string LayerName = "Base Layer")
{
    public string FullPath => $"{LayerName}.{Path}";

    public int FullPathHash => Animator.StringToHash(FullPath);

    public bool IsName(string name) => name == Path || name == FullPath || name == Path[(Path.LastIndexOf('.') + 1)..];
}
