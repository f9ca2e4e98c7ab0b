namespace Rollendra.Game.Blocks;

/// <summary>A component that only works in the level editor.</summary>
public interface IBuilderOnly;
