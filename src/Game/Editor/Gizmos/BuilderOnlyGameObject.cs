namespace Rollendra.Game.Editor;

/// <summary>Marks an object that is there for the level editor, which lets all on it and below it run.</summary>
public sealed class BuilderOnlyGameObject : Component;
