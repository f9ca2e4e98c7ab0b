using System.Runtime.InteropServices;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Shell;

/// <summary>Reports each end of its ball, with the last of the way that led there.</summary>
public sealed class DeathReport : Component
{
    private const float Interval = 0.25f;
    private const int MostPoints = 256;
    private const int PieceLength = 100;

    private readonly Queue<Vector3> path = new(MostPoints);
    private GameEntity ball = null!;
    private double nextPoint;

    protected override void Awake()
    {
        ball = GetComponent<GameEntity>()!;
        ball.OnEntityKilled += Report;
    }

    protected override void Update()
    {
        if (Clock.Time < nextPoint || !ball.Alive) return;
        nextPoint = Clock.Time + Interval;
        if (path.Count == MostPoints) path.Dequeue();
        path.Enqueue(Transform.Position);
    }

    private void Report(Vector3 impact)
    {
        var text = Convert.ToBase64String(MemoryMarshal.AsBytes(path.ToArray().AsSpan()));
        var parameters = new Dictionary<string, object> { ["Impact"] = impact };
        foreach (var (number, piece) in text.Chunk(PieceLength).Index()) parameters["Path" + number] = new string(piece);
        Analytics.LogWithMetadata("PlayerDeath", parameters);
        path.Clear();
    }
}
