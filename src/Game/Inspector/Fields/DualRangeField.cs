using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>Edits the lower and upper end of a range, with a two-ended slider and a number box for each end.</summary>
public sealed class DualRangeField : Component, IView, IUiBinding<DualRange>
{
    private const float BarHeight = 32;

    /// <summary>The number of steps in the bar's range. With more steps, a drag would only give numbers with more digits.</summary>
    private const int StepCount = 100;

    private DualRange range = new(0, 1, 0, 1);
    private Shape sliderArea = null!;
    private RectTransform fill = null!;
    private InputBox fromInputField = null!;
    private InputBox toInputField = null!;

    public event Action<DualRange>? OnValueChanged;

    /// <summary>An invalid range is ignored.</summary>
    public DualRange Value
    {
        get => range;
        set
        {
            if (!IsValid(value)) return;

            range = value;
            UpdateRange();
        }
    }

    public static bool IsValid(DualRange range) => range.Lower < range.Upper && range.Lower >= range.Min && range.Upper <= range.Max;

    public static DualRange ValidRange(DualRange range) => range with
    {
        Lower = MathF.Max(MathF.Min(range.Lower, range.Upper), range.Min),
        Upper = MathF.Min(MathF.Max(range.Lower, range.Upper), range.Max),
    };

    /// <param name="delta">Position on the slider, from 0 to 1.</param>
    public float DeltaToValue(float delta) => range.Min + (range.Max - range.Min) * delta;

    /// <summary>Returns the position of a value on the slider, from 0 to 1.</summary>
    public float ValueToDelta(float value) => (value - range.Min) / (range.Max - range.Min);

    void IView.Build()
    {
        var theme = UiTheme.Current;
        this.AsColumn(gap: Space.Tiny,
            sliderArea = Box(theme.Field, theme.FieldRadius).Stroked(theme.Line, theme.Stroke).Sized(height: BarHeight)
                .Holds(fill = Box(theme.Chosen, theme.FieldRadius).Fill().Rect),
            Row(gap: Space.Medium,
                fromInputField = MakeBox(number => range with { Lower = number }),
                toInputField = MakeBox(number => range with { Upper = number })));
        sliderArea.GetOrAddComponent<OnPointerDownCallback>().OnPointerDownEvent += MoveNearerEnd;
        sliderArea.GetOrAddComponent<OnDragCallback>().OnDragEvent += MoveNearerEnd;
        UpdateRange();
    }

    /// <param name="withNumber">Returns the range with a typed number as one of its ends.</param>
    private InputBox MakeBox(Func<float, DualRange> withNumber)
    {
        var box = View<InputBox>().Stretching();
        box.AsFloat().OnValueChanged += number => Report(withNumber(number));
        box.AddValidator<FuncValidator>().Func = text => IsValid(withNumber(TypedNumber.Read(text) ?? 0));
        return box;
    }

    private void MoveNearerEnd(PointerEvent pointer)
    {
        if (!pointer.IsPrimary) return;

        var area = sliderArea.Rect;
        var fraction = (area.InverseTransformPoint(pointer.Position).x - area.Rect.XMin) / area.Size.x;
        var value = DeltaToValue(MathF.Round(fraction * StepCount) / StepCount);
        var isNearerToUpper = value > (range.Lower + range.Upper) / 2;
        Report(ValidRange(isNearerToUpper ? range with { Upper = value } : range with { Lower = value }));
    }

    private void Report(DualRange wanted)
    {
        Value = wanted;
        OnValueChanged?.Invoke(range);
    }

    private void UpdateRange()
    {
        fromInputField.AsFloat().Value = range.Lower;
        toInputField.AsFloat().Value = range.Upper;
        fill.SetAnchorMinX(ValueToDelta(range.Lower));
        fill.SetAnchorMaxX(ValueToDelta(range.Upper));
    }
}
