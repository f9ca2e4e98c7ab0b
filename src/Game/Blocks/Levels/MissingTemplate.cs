namespace Rollendra.Game.Blocks;

/// <summary>Marks the empty object that stands where a block of an unknown template should be.</summary>
public sealed class MissingTemplate : Component;
