using System.Globalization;

namespace Rollendra.Game.Ui;

/// <summary>The slider of the editors. What code sets raises nothing, and is kept also when it lies beyond the limits.</summary>
public sealed class Slider : SliderTrack, IUiBinding<float>
{
    public event Action<float>? OnValueChanged;

    /// <summary>The whole format of the label.</summary>
    public string FullFormat { get; set => Change(ref field, value); } = "{0:F2}";

    public float Value { get; set => Change(ref field, value); }

    protected override float Shown => Value;

    protected override string ShownText => string.Format(CultureInfo.InvariantCulture, FullFormat, Value);

    protected override void Move(float value, bool byPointer)
    {
        Value = value;
        OnValueChanged?.Invoke(value);
    }
}
