using Newtonsoft.Json;

namespace Rollendra.Game.Race;

/// <summary>Position of a ball in world space, and its rotation as Euler angles in degrees.</summary>
public readonly record struct State(Vector3 position, Vector3 rotation);

/// <summary>The states of all balls at one moment, in the order of their IDs. The time is in seconds since the start of the race.</summary>
public readonly record struct Snapshot(float Time, ArraySegment<State> States);

/// <summary>The recording of a race.</summary>
public sealed class Replay
{
    public string[] EntityIds = [];
    public Snapshot[] Snapshots = [];
}

/// <summary>Content of a replay file: the recording of a race, and information about the level.</summary>
public sealed class ReplayFile
{
    public string? Author;
    public Version? Version;

    /// <summary>Unix time in seconds at which the file was created.</summary>
    public long Timestamp;

    /// <summary>ID of the campaign's workshop item, or of the level's item if the campaign has none.</summary>
    public long WorkshopId;
    public string? Campaign;
    public string? Level;

    /// <summary>The player slot of each ball, optionally followed by a name: "p1", "p2[Bob]".</summary>
    public string?[] EntityIds = null!;

    [JsonIgnore] public List<Snapshot> Snapshots = [];
}
