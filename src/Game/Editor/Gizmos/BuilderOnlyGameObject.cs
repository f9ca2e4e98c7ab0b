namespace Rollendra.Game.Editor;

/// <summary>Marks an object that only exists in the level editor. Components on it and below it aren't switched off there.</summary>
public sealed class BuilderOnlyGameObject : Component;
