using System.Globalization;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Shows the progress of a task, from 0 to 1.</summary>
public sealed class ProgressBar : Component, IView, IUiBinding<float>
{
    /// <summary>The format string of the label. It's used from the next change of the value.</summary>
    public string Format = "{0:P0}";

    public event Action<float>? OnValueChanged;

    public TwoToneBar Bar { get; private set; } = null!;

    public float Value
    {
        get;
        set
        {
            field = float.IsNaN(value) ? 0 : Math.Clamp(value, 0, 1);
            Bar.Show(field, string.Format(CultureInfo.InvariantCulture, Format, field));
            OnValueChanged?.Invoke(field);
        }
    }

    void IView.Build()
    {
        var theme = UiTheme.Current;
        this.Sized(height: theme.IsEditor ? theme.FieldHeight : UiTheme.Play.FieldHeight, flexibleWidth: 1).Holds(Bar = View<TwoToneBar>());
        if (!theme.IsEditor) Bar.Track.Stroke = 0;
        Value = 0;
    }
}
