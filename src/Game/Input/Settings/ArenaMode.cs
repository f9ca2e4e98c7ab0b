namespace Rollendra.Game.Input;

/// <summary>What earns points in an arena: having touched a ball last before it dies, or still being alive when another one dies.</summary>
public enum ArenaMode { Hit, Survive }
