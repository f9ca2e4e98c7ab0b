namespace Rollendra.Game.Editor;

/// <summary>The projection of the editor's camera: orthographic or perspective.</summary>
public enum CameraMode { Ortho, Persp }
