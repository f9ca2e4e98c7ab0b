namespace Rollendra.Game.Input;

/// <summary>Where an author wants a block in the palette.</summary>
public enum PrefabState { Favorite, Normal, Hidden }
