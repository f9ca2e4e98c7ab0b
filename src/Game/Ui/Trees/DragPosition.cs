namespace Rollendra.Game.Ui;

/// <summary>Where on a row of a tree something is dropped.</summary>
public enum DragPosition { None, Before, Middle, After }
