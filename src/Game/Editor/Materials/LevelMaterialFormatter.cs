using Rollendra.Game.Blocks;
using Rollendra.Game.Inspector;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Shows a <see cref="LevelMaterial"/> in the <see cref="MaterialPreview"/> component of the same object.</summary>
public sealed class LevelMaterialFormatter : ValueFormatter
{
    /// <summary>The provider of the level or block that the material belongs to.</summary>
    public MaterialProvider Provider = null!;

    private MaterialPreview preview => GetComponent<MaterialPreview>()!;

    public override void OnValueChanged(object? value) => preview.Material = value is LevelMaterial material
        ? Provider.MaterialsMap.GetValueOrDefault(material) ?? Provider.CreateMaterial(material)
        : null;
}
