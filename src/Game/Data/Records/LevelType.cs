namespace Rollendra.Game.Data;

/// <summary>How a level is played; flags, because a block may be offered in several kinds.</summary>
[Flags]
public enum LevelType { Race = 1, Arena = 2, Sandbox = 4 }
