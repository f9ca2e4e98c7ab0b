using Rollendra.Engine.Editing;

namespace Rollendra.Game.Editor;

/// <summary>Marks objects that are only visible in the level editor, so that they can be hidden in thumbnails.</summary>
public sealed class EditorGraphic : Component, IDrawingAid;
