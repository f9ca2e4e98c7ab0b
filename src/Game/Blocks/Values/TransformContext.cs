namespace Rollendra.Game.Blocks;

/// <summary>What a text form needs to know of the block whose value it reads or writes.</summary>
/// <param name="Original">The attribute's present value; only set for reading.</param>
public sealed record TransformContext(MaterialProvider? MaterialManager, BlockGuidManager? GuidManager, object? Original = null);
