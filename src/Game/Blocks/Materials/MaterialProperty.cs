namespace Rollendra.Game.Blocks;

/// <summary>Holds nothing: the values of a stored material are each a <see cref="LevelMaterialProperty"/>.</summary>
public sealed class MaterialProperty;
