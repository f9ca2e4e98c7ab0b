namespace Rollendra.Engine.Tweens;

/// <summary>One way for a figure to move, such as standing or running.</summary>
/// <param name="Path">Its name, behind those of the groups that it belongs to and a dot each.</param>
/// <param name="Pose">Puts the animator's objects where they are after so many seconds in this state.</param>
/// <param name="When">Whether it is wanted now; always, without one.</param>
public sealed record AnimatorState(
    string Path, Action<Animator, float> Pose, Func<Animator, bool>? When = null, int Layer = 0, string LayerName = "Base Layer")
{
    public string FullPath => $"{LayerName}.{Path}";

    public int FullPathHash => Animator.StringToHash(FullPath);

    public bool IsName(string name) => name == Path || name == FullPath || name == Path[(Path.LastIndexOf('.') + 1)..];
}
