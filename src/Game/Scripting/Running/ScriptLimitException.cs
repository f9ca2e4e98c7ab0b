namespace Rollendra.Game.Scripting;

/// <summary>Thrown when a script exceeds the <see cref="ScriptLimits"/> or the level's budget. The script is then stopped.</summary>
public sealed class ScriptLimitException(string message) : Exception(message);
