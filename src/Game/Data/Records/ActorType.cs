namespace Rollendra.Game.Data;

/// <summary>Who steers a ball.</summary>
public enum ActorType { Player, CPU }
