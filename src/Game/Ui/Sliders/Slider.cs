using System.Globalization;

namespace Rollendra.Game.Ui;

/// <summary>The slider in editors. Setting the value in code raises no event, and the value may exceed the limits.</summary>
public sealed class Slider : SliderTrack, IUiBinding<float>
{
    public event Action<float>? OnValueChanged;

    /// <summary>The format string of the label.</summary>
    public string FullFormat { get; set => SetAndRepaint(ref field, value); } = "{0:F2}";

    public float Value { get; set => SetAndRepaint(ref field, value); }

    protected override float ShownValue => Value;

    protected override string ShownText => string.Format(CultureInfo.InvariantCulture, FullFormat, Value);

    protected override void Move(float value, bool byPointer)
    {
        Value = value;
        OnValueChanged?.Invoke(value);
    }
}
