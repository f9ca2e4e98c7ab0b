using Rollendra.Game.Data;

namespace Rollendra.Game.Race;

public enum ReplaySettingsType { None, Ghost, Replay }

/// <summary>Which stored replay goes with a game: none, one to race beside, or one to watch.</summary>
public sealed record ReplaySettings(ReplaySettingsType Type = ReplaySettingsType.None, string? FileName = null);

/// <summary>What to play next. Menus, editor and buttons make it; the level scene reads it.</summary>
public sealed class GameplaySettings(
    Campaign campaign, Level level, Player[] players, ReplaySettings? replaySettings = null, Vector3? startPosition = null)
{
    public Campaign Campaign { get; } = campaign;
    public Level Level { get; } = level;
    public Player[] Players { get; } = players;
    public ReplaySettings ReplaySettings { get; } = replaySettings ?? new ReplaySettings();

    /// <summary>If set, the first ball begins here instead of at its start.</summary>
    public Vector3? StartPosition { get; } = startPosition;
}
