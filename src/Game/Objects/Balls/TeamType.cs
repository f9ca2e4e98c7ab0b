namespace Rollendra.Game.Objects;

/// <summary>The side a ball plays for.</summary>
public enum TeamType { None, Team1, Team2, Team3, Team4, Team5, Team6, Team7, Team8 }
