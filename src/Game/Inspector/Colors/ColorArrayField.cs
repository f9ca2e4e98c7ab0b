using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>A swatch for each colour of an array. It changes the given array itself, and reports the same array.</summary>
public sealed class ColorArrayField : Component, IView, IUiBinding<Color[]>
{
    private readonly UiTheme theme = UiTheme.Current;
    private readonly List<ColorBox> swatches = [];

    public event Action<Color[]>? OnValueChanged;

    public Color[] Value
    {
        get;
        set
        {
            field = value ?? [];

            // If the number of colours is the same, the swatches are kept, so that the focus stays.
            if (swatches.Count != field.Length) MakeSwatches(field.Length);
            for (var i = 0; i < field.Length; i++) swatches[i].Value = field[i];
        }
    } = [];

    void IView.Build() => this.Sized(flexibleWidth: 1).SceneObject.AddComponent<FlowLayout>().Spacing = 12;

    private void MakeSwatches(int count)
    {
        Transform.DestroyChildren();
        swatches.Clear();
        foreach (var index in Enumerable.Range(0, count))
        {
            swatches.Add(this.Add(View<ColorBox>(theme)));
            swatches[index].OnValueChanged += color =>
            {
                Value[index] = color;
                OnValueChanged?.Invoke(Value);
            };
        }
    }
}
