namespace Rollendra.Game.Editor;

/// <summary>The two colours of a texture with checks.</summary>
public sealed record GenerateTextureSettings(Color ColorA, Color ColorB);
