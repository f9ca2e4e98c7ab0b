namespace Rollendra.Game.Data;

/// <summary>The slot of a local player; none stands for menus and the system's own input.</summary>
public enum PlayerSlot { None, P1, P2, P3, P4 }

public enum ActorType { Player, CPU }

public enum MedalType { None, Bronze, Silver, Gold, Platinum, Special }

[Flags]
public enum LevelType { Race = 1, Arena = 2, Sandbox = 4 }
