namespace Rollendra.Game.Data;

/// <summary>The game mode of a level. These are flags, because a block can be available in several modes.</summary>
[Flags]
public enum LevelType { Race = 1, Arena = 2, Sandbox = 4 }
