using Rollendra.Game.Blocks;
using Rollendra.Game.Inspector;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Shows a material's record in the preview on its object.</summary>
public sealed class LevelMaterialFormatter : ValueFormatter
{
    /// <summary>Belongs to the folder that holds the record's textures.</summary>
    public MaterialProvider Provider = null!;

    private MaterialPreview preview => GetComponent<MaterialPreview>()!;

    public override void OnValueChanged(object? value) => preview.Material = value is LevelMaterial record
        ? Provider.MaterialsMap.GetValueOrDefault(record) ?? Provider.CreateMaterial(record)
        : null;
}
