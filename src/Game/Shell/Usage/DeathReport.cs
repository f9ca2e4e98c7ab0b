using System.Runtime.InteropServices;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Shell;

/// <summary>Reports each death of its ball, with the last part of the ball's path.</summary>
public sealed class DeathReport : Component
{
    private const int PieceLength = 100;

    private PathTraveled path = null!;

    protected override void Awake()
    {
        path = SceneObject.GetOrAddComponent<PathTraveled>();
        GetComponent<GameEntity>()!.OnEntityKilled += Report;
    }

    private void Report(Vector3 impact)
    {
        var text = Convert.ToBase64String(MemoryMarshal.AsBytes(path.Points.AsSpan()));
        var parameters = new Dictionary<string, object> { ["Impact"] = impact };
        foreach (var (number, piece) in text.Chunk(PieceLength).Index()) parameters["Path" + number] = new string(piece);
        Analytics.LogWithMetadata("PlayerDeath", parameters);
        path.ResetPath();
    }
}
