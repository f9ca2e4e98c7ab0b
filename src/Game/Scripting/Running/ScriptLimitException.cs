namespace Rollendra.Game.Scripting;

/// <summary>A script went beyond what a level grants it, and is stopped for good.</summary>
public sealed class ScriptLimitException(string message) : Exception(message);
