namespace Rollendra.Game.Editor;

/// <summary>Marks an object that only exists in the level editor. Unlike in blocks, all components stay enabled there.</summary>
public sealed class BuilderOnlyGameObject : Component;
