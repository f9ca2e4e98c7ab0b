namespace Rollendra.Engine.Tweens;

/// <summary>An animation state of a figure, such as standing or running.</summary>
/// <param name="Path">The state's name, prefixed by the names of its groups, with a dot after each.</param>
/// <param name="Pose">Poses the animator's objects as they are after the given number of seconds in this state.</param>
/// <param name="When">Whether the state may play now. If null, it always may.</param>
public sealed record AnimatorState(
    string Path, Action<Animator, float> Pose, Func<Animator, bool>? When = null, int Layer = 0, string LayerName = "Base Layer")
{
    public string FullPath => $"{LayerName}.{Path}";

    public int FullPathHash => Animator.StringToHash(FullPath);

    /// <summary>Returns true if this is the state's name, with or without its groups and layer.</summary>
    public bool IsName(string name)
    {
        if (name == Path || name == FullPath) return true;
        var nameWithoutGroups = Path[(Path.LastIndexOf('.') + 1)..];
        return name == nameWithoutGroups;
    }
}
