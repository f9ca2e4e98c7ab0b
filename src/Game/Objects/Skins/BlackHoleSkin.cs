namespace Rollendra.Game.Objects;

/// <summary>Nothing impresses it.</summary>
public sealed class BlackHoleSkin : Skin;
