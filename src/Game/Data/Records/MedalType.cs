namespace Rollendra.Game.Data;

/// <summary>The medals for finishing a level in time, from the lowest to the highest.</summary>
public enum MedalType { None, Bronze, Silver, Gold, Platinum, Special }
