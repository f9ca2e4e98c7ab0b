using System.Globalization;

namespace Rollendra.Game.Ui;

/// <summary>The slider on options pages. Setting another value in code raises the event, too.</summary>
public sealed class BWSlider : SliderTrack, IUiBinding<float>
{
    /// <summary>Whether <see cref="OnValueChanged"/> is raised only at the end of a drag.</summary>
    public bool updateOnMouseUp;

    private float value;

    public event Action<float>? OnValueChanged;

    /// <summary>Raised for each value during a drag, even if <see cref="updateOnMouseUp"/> is true.</summary>
    public event Action<float>? OnDragged;

    /// <summary>Raised when the user releases the slider, and after each change by key or gamepad.</summary>
    public event Action? OnChosen;

    /// <summary>The format of the number, such as "F1" or "0' S'".</summary>
    public string Format { get; set => SetAndRepaint(ref field, value); } = "P0";

    public float Value
    {
        get => value;
        set
        {
            if (value != this.value) SetValue(value, setFromMouse: false);
        }
    }

    protected override float ShownValue => Clamped(value);

    protected override string ShownText => ShownValue.ToString(Format, CultureInfo.InvariantCulture);

    public void SetValue(float value, bool setFromMouse)
    {
        SetAndRepaint(ref this.value, Clamped(value));
        if (!(updateOnMouseUp && setFromMouse)) OnValueChanged?.Invoke(this.value);
    }

    protected override void Move(float value, bool byPointer)
    {
        SetValue(value, byPointer);
        if (byPointer) OnDragged?.Invoke(this.value);
        else OnChosen?.Invoke();
    }

    protected override void Release()
    {
        if (updateOnMouseUp) OnValueChanged?.Invoke(value);
        OnChosen?.Invoke();
    }
}
