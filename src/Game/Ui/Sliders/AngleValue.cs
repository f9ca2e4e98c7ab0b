/*
 * A label bound to a number, which raises its event on each assignment, even of an equal value.
 */
using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Shows an angle in whole degrees.</summary>
public sealed class AngleValue : Component, IView, IUiBinding<float>
{
    private Label text = null!;

    public event Action<float>? OnValueChanged;

    public float Value
    {
        get;
        set
        {
            field = value;
            // The cast drops decimals without rounding: 89.9 shows as 89°, while Value keeps the
            // fraction.
            text.Text = FormattableString.Invariant($"{(int)value}°");
            OnValueChanged?.Invoke(value);
        }
    }

    void IView.Build() => this.AsRow(gap: 0, text = Text("0°", UiTheme.Current.ButtonText).WithEvenDigits());
}
