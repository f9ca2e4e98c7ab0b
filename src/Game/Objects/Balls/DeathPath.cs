namespace Rollendra.Game.Objects;

/// <summary>The last seconds of a ball: where it was, oldest first, and how hard it broke. A ball that fell has no impact.</summary>
public sealed class DeathPath
{
    public Vector3 Impact;
    public List<Vector3> Path = [];
}
