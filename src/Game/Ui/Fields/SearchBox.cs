using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A text field that raises its event when the user pauses typing or presses Enter, but not when code sets the value.</summary>
public sealed class SearchBox : Component, IView, IUiBinding<string>
{
    /// <summary>The time between the last keystroke and the event, in real time.</summary>
    public int DelayMilliseconds = 250;

    private double? reportAt;

    public event Action<string>? OnValueChanged;

    /// <summary>Raised when Enter is pressed, after <see cref="OnValueChanged"/>.</summary>
    public event Action? OnSubmitted;

    public InputBox Input { get; private set; } = null!;

    public string Value
    {
        get => Input.Value;
        set
        {
            reportAt = null;
            Input.Value = value ?? "";
        }
    }

    void IView.Build()
    {
        var theme = UiTheme.Current;
        var iconSize = theme.FieldText.Size * 1.25f;
        Input = View<InputBox>();
        Input.Add(Icon(GoogleIcons.search, iconSize, theme.MutedText).At(Corner.Right, Space.Tiny, 0, iconSize, iconSize));
        this.AsRow(gap: 0, Input);
        Input.Field.TextLabel!.Transform.Parent!.Fill(left: theme.FieldMargin, right: iconSize + Space.Small);
        Input.OnValueChanged += _ => reportAt = Clock.RealTime + DelayMilliseconds / 1000.0;
        Input.Field.Submitted += _ =>
        {
            Report();
            OnSubmitted?.Invoke();
        };
    }

    protected override void Update()
    {
        if (Clock.RealTime >= reportAt) Report();
    }

    private void Report()
    {
        if (reportAt is null) return;
        reportAt = null;
        OnValueChanged?.Invoke(Value);
    }
}
