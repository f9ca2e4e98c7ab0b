namespace Rollendra.Game.Blocks;

/// <summary>A template of which blocks can be made.</summary>
/// <param name="Path">Where it is registered.</param>
/// <param name="Block">What the template says about itself. The rest of the sample is gone.</param>
public sealed record Prefab(string Path, Block Block);
