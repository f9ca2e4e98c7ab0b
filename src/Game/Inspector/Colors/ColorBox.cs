using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>A swatch that opens the colour picker. It raises its event only when a colour is confirmed there.</summary>
public sealed class ColorBox : Button, IView, IUiBinding<Color>
{
    private ColorSwatch image = null!;

    public event Action<Color>? OnValueChanged;

    public Color Value
    {
        get => image.Color;
        set => image.Color = value;
    }

    /// <summary>Opens the colour picker, and takes over its colour if the author confirms it.</summary>
    public async Task Show()
    {
        var picker = View<ColorPicker>(UiTheme.Editor);
        picker.Value = Value;
        var confirmed = await DialogUiManager.Instance!.BuilderYesNoAsync(GoogleIcons.edit, "Choose Color", body: picker.Transform);
        if (!confirmed || !IsAlive) return;
        Value = picker.Value;
        OnValueChanged?.Invoke(Value);
    }

    void IView.Build()
    {
        image = SceneObject.AddComponent<ColorSwatch>();
        this.Sized(72, UiTheme.Current.RowHeight).WithSound().WhenClicked(Show);
        FocusRing.Attach(this, Style.EditorRadius);
    }
}
