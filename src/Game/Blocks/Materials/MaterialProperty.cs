namespace Rollendra.Game.Blocks;

/// <summary>Unused. The properties of stored materials are of the type <see cref="LevelMaterialProperty"/>.</summary>
public sealed class MaterialProperty;
