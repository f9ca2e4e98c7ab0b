namespace Rollendra.Game.Data;

/// <summary>How a level is played. These are flags, because a block may be offered for several types of level.</summary>
[Flags]
public enum LevelType { Race = 1, Arena = 2, Sandbox = 4 }
