namespace Rollendra.Game.Objects;

/// <summary>A skin that doesn't react to anything, not even to hits.</summary>
public sealed class BlackHoleSkin : Skin;
