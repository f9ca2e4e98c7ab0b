namespace Rollendra.Game.Editor;

/// <summary>The two colours of a checkered texture.</summary>
public sealed record GenerateTextureSettings(Color ColorA, Color ColorB);
