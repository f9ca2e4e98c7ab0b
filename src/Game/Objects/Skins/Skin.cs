namespace Rollendra.Game.Objects;

/// <summary>What a ball looks and sounds like, and how it breaks.</summary>
public abstract class Skin : Component;
