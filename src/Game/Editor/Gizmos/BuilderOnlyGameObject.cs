namespace Rollendra.Game.Editor;

/// <summary>Marks an object that only exists in the level editor. Its components stay enabled there, unlike those of blocks.</summary>
public sealed class BuilderOnlyGameObject : Component;
