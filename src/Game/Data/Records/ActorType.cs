namespace Rollendra.Game.Data;

/// <summary>Whether a ball is controlled by a player or by the computer.</summary>
public enum ActorType { Player, CPU }
