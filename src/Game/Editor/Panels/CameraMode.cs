namespace Rollendra.Game.Editor;

/// <summary>Whether the editor shows the level without or with perspective.</summary>
public enum CameraMode { Ortho, Persp }
