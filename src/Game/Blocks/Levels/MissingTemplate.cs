namespace Rollendra.Game.Blocks;

/// <summary>Marks the placeholder for a block whose template doesn't exist.</summary>
public sealed class MissingTemplate : Component;
