using Newtonsoft.Json;

namespace Rollendra.Game.Race;

/// <summary>Where a ball was in the world, and its angles in degrees.</summary>
public readonly record struct State(Vector3 position, Vector3 rotation);

/// <summary>All balls at one moment, in the order of their ids; the time counts from the start of the race.</summary>
public readonly record struct Snapshot(float Time, ArraySegment<State> States);

/// <summary>A race as it was recorded.</summary>
public sealed class Replay
{
    public string[] EntityIds = [];
    public Snapshot[] Snapshots = [];
}

/// <summary>A recorded race as it is stored, with the level that it was raced in.</summary>
public sealed class ReplayFile
{
    public string? Author;
    public Version? Version;

    /// <summary>In Unix seconds.</summary>
    public long Timestamp;

    /// <summary>The workshop item of the campaign, or else that of the level.</summary>
    public long WorkshopId;
    public string? Campaign;
    public string? Level;

    /// <summary>A slot and perhaps a name for each ball: "p1", "p2[Bob]".</summary>
    public string?[] EntityIds = null!;

    [JsonIgnore] public List<Snapshot> Snapshots = [];
}
