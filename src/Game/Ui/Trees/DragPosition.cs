namespace Rollendra.Game.Ui;

/// <summary>The part of a tree row on which another row is dropped.</summary>
public enum DragPosition { None, Before, Middle, After }
