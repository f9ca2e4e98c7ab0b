namespace Rollendra.Game.Input;

/// <summary>The shape on which the editor shows a material.</summary>
public enum MaterialPreviewRenderType { Sphere, Quad, Cube }
