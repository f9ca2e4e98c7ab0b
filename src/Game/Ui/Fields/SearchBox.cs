using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A field that reports its text when the typing pauses or Enter is pressed. Setting the value in code raises no event.</summary>
public sealed class SearchBox : Component, IView, IUiBinding<string>
{
    /// <summary>How long after the last key the text is reported, in real time.</summary>
    public int DelayMilliseconds = 250;

    private double? due;

    public event Action<string>? OnValueChanged;

    /// <summary>Raised when Enter is pressed, after the text has been reported.</summary>
    public event Action? OnSubmitted;

    public InputBox Input { get; private set; } = null!;

    public string Value
    {
        get => Input.Value;
        set
        {
            due = null;
            Input.Value = value ?? "";
        }
    }

    void IView.Build()
    {
        var look = UiTheme.Current;
        var size = look.FieldText.Size * 1.25f;
        this.AsRow(gap: 0,
            (Input = View<InputBox>()).Holds(Icon(GoogleIcons.search, size, look.Text2).At(Corner.Right, Space.Tiny, 0, size, size)));
        Input.Field.TextLabel!.Transform.Parent!.Fill(left: look.FieldMargin, right: size + Space.Small);
        Input.OnValueChanged += _ => due = Clock.RealTime + DelayMilliseconds / 1000.0;
        Input.Field.Submitted += _ =>
        {
            Report();
            OnSubmitted?.Invoke();
        };
    }

    protected override void Update()
    {
        if (Clock.RealTime >= due) Report();
    }

    private void Report()
    {
        if (due is null) return;
        due = null;
        OnValueChanged?.Invoke(Value);
    }
}
