using Rollendra.Engine.Editing;

namespace Rollendra.Game.Editor;

/// <summary>Marks what only the level editor shows, so that pictures of a block can leave it out.</summary>
public sealed class EditorGraphic : Component, IDrawingAid;
