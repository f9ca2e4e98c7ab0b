using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>A lower and an upper bound. Both stay within the limits, and the lower one never exceeds the upper one.</summary>
public sealed class FloatRangeField : Component, IView, IUiBinding<FloatRange>
{
    private InputBox lowerBoundField = null!;
    private InputBox upperBoundField = null!;

    public event Action<FloatRange>? OnValueChanged;

    public float Min { get; set; } = float.MinValue;

    public float Max { get; set; } = float.MaxValue;

    public FloatRange Value
    {
        get => new(Lower.Value, Upper.Value);
        set
        {
            Lower.Value = value.LowerBound;
            Upper.Value = value.UpperBound;
        }
    }

    private InputBox<float> Lower => lowerBoundField.AsFloat();

    private InputBox<float> Upper => upperBoundField.AsFloat();

    void IView.Build() => this.AsRow(gap: Space.Tiny,
        lowerBoundField = MakeBox(number => number >= Min && number <= Upper.Value),
        Caption("–"),
        upperBoundField = MakeBox(number => number <= Max && number >= Lower.Value));

    private InputBox MakeBox(Func<float, bool> accepts)
    {
        var box = View<InputBox>().Stretching();
        box.AsFloat().OnValueChanged += _ => OnValueChanged?.Invoke(Value);
        box.AddValidator<FuncValidator>().Func = Fits;

        // Treat numbers that don't fit like invalid text, so that the box returns to its old value. Otherwise, it would keep the last one
        // that did fit, such as the 1 that was typed on the way to a refused 15.
        return box.ForNumbers(Fits);

        bool Fits(string text) => TypedNumber.Read(text) is { } number && accepts(number);
    }
}
