namespace Rollendra.Game.Input;

/// <summary>The corner in which a player's on-screen control lies.</summary>
public enum ScreenPosition { None = 0, TopLeft = 1, TopRight = 2, BottomLeft = 3, BottomRight = 4 }
