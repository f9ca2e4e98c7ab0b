namespace Rollendra.Game.Objects;

/// <summary>The last seconds of a ball: its positions, oldest first, and the force that broke it. Zero if it fell.</summary>
public sealed class DeathPath
{
    public Vector3 Impact;
    public List<Vector3> Path = [];
}
