namespace Rollendra.Game.Input;

/// <summary>What earns the points of an arena: hitting others, or staying on the ground longest.</summary>
public enum ArenaMode { Hit, Survive }
