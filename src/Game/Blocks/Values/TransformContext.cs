namespace Rollendra.Game.Blocks;

/// <summary>The data for converting a value to its stored text, or back.</summary>
/// <param name="Original">The attribute's current value. Only set for reading.</param>
public sealed record TransformContext(MaterialProvider? MaterialManager, BlockGuidManager? GuidManager, object? Original = null);
