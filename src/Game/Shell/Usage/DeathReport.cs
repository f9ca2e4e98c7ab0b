using System.Runtime.InteropServices;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Shell;

/// <summary>Sends an analytics event whenever its ball dies, with the last part of the ball's path.</summary>
public sealed class DeathReport : Component
{
    /// <summary>Maximum length of a parameter. Analytics services limit the length, so the path is split into several parameters.</summary>
    private const int MaxParameterLength = 100;

    private PathTraveled path = null!;

    protected override void Awake()
    {
        path = SceneObject.GetOrAddComponent<PathTraveled>();
        GetComponent<GameEntity>()!.OnEntityKilled += Report;
    }

    private void Report(Vector3 impact)
    {
        var encodedPoints = Convert.ToBase64String(MemoryMarshal.AsBytes(path.Points.AsSpan()));
        var parameters = new Dictionary<string, object> { ["Impact"] = impact };
        foreach (var (number, piece) in encodedPoints.Chunk(MaxParameterLength).Index()) parameters["Path" + number] = new string(piece);
        Analytics.LogWithMetadata("PlayerDeath", parameters);
        path.ResetPath();
    }
}
