using Rollendra.Game.Data;

namespace Rollendra.Game.Race;

public enum ReplaySettingsType { None, Ghost, Replay }

/// <summary>Selects a stored replay to race against as a ghost, or to watch.</summary>
public sealed record ReplaySettings(ReplaySettingsType Type = ReplaySettingsType.None, string? FileName = null);

/// <summary>Describes what the level scene should play.</summary>
public sealed class GameplaySettings(
    Campaign campaign, Level level, Player[] players, ReplaySettings? replaySettings = null, Vector3? startPosition = null)
{
    public Campaign Campaign { get; } = campaign;
    public Level Level { get; } = level;
    public Player[] Players { get; } = players;
    public ReplaySettings ReplaySettings { get; } = replaySettings ?? new ReplaySettings();

    /// <summary>If set, the first ball starts here instead of at the level's start. Used to test a part of a level in the editor.</summary>
    public Vector3? StartPosition { get; } = startPosition;
}
