using System.Runtime.InteropServices;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Shell;

/// <summary>Reports each death of its ball, with the last part of the ball's path.</summary>
public sealed class DeathReport : Component
{
    /// <summary>The path is reported in pieces of this many letters, since analytics services limit the length of a value.</summary>
    private const int PieceLength = 100;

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
        foreach (var (number, piece) in encodedPoints.Chunk(PieceLength).Index()) parameters["Path" + number] = new string(piece);
        Analytics.LogWithMetadata("PlayerDeath", parameters);
        path.ResetPath();
    }
}
