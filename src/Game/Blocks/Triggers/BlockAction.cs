namespace Rollendra.Game.Blocks;

/// <summary>A button in the inspector of a block.</summary>
public sealed record BlockAction(string Name, Action Action);
