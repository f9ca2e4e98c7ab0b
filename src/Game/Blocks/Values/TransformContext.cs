namespace Rollendra.Game.Blocks;

/// <summary>What the value belongs to.</summary>
/// <param name="Original">The attribute's value so far; only when reading.</param>
public sealed record TransformContext(MaterialProvider? MaterialManager, BlockGuidManager? GuidManager, object? Original = null);
