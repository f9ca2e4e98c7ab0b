namespace Rollendra.Game.Blocks;

/// <summary>What is needed to convert a block's value to its stored text, or back.</summary>
/// <param name="Original">The attribute's present value; only set for reading.</param>
public sealed record TransformContext(MaterialProvider? MaterialManager, BlockGuidManager? GuidManager, object? Original = null);
