namespace Rollendra.Game.Data;

/// <summary>What a time in a level earns.</summary>
public enum MedalType { None, Bronze, Silver, Gold, Platinum, Special }
