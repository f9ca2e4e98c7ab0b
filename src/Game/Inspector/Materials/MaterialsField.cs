/*
 * Wraps one preview card, which itself stores the value, so Value can only be used after Build.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>One material; a right click picks another.</summary>
public sealed class MaterialsField : Component, IView, IUiBinding<Material?>
{
    private MaterialFieldPreview materialPreview = null!;

    public event Action<Material?>? OnValueChanged;

    public Material? Value
    {
        get => materialPreview.Material;
        set => materialPreview.Material = value;
    }

    void IView.Build() => this.AsRow(gap: 0, materialPreview = MaterialPicker.MakeCard(Choose));

    private void Choose(Material material)
    {
        // Only a pick in the pop-up raises the event; setting Value from code does not.
        Value = material;
        OnValueChanged?.Invoke(material);
    }
}
