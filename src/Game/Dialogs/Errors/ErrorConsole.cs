using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>A panel that lists errors. Only visible while the user has opened it and there are errors.</summary>
public sealed class ErrorConsole : Component, IView, ICancelHandler
{
    /// <summary>Objects that are hidden while the console is closed.</summary>
    public readonly List<SceneObject> hideUi = [];

    private readonly PropertyBinding<IEnumerable<Log>> logsProperty = new(value: []);
    private readonly PropertyBinding<int> errorCountProperty;
    private readonly PropertyBinding<bool> anyErrorsProperty;

    /// <summary>The button that opens and closes the console.</summary>
    private OldButton? show;
    private OldButton close = null!;
    private ListView errorList = null!;
    private bool visible;

    public ErrorConsole()
    {
        errorCountProperty = new PropertyBinding<int>(() => visible ? logsProperty.Value.Count() : 0);
        anyErrorsProperty = new PropertyBinding<bool>(() => errorCountProperty.Value > 0);
        errorCountProperty.DependsOn(logsProperty, owner: null);
        anyErrorsProperty.DependsOn(errorCountProperty, owner: null);
    }

    public IEnumerable<Log> Logs => logsProperty.Value;

    public bool Closed
    {
        get;
        set
        {
            field = value;
            UpdatePanel();
        }
    } = true;

    /// <summary>Whether the indicators passed to <see cref="Connect"/> show the errors. Doesn't open or close the console.</summary>
    public bool Visible
    {
        set
        {
            visible = value;
            errorCountProperty.TriggerUpdate();
        }
    }

    private bool IsOpen => !Closed && Logs.Any();

    /// <summary>Connects the button that opens and closes the console, and indicators for the existence and number of errors.</summary>
    public void Connect(OldButton show, IUiBinding<bool>? anyErrors = null, IUiBinding<int>? errorCount = null)
    {
        this.show = show.WhenClicked(Toggle);
        if (anyErrors is not null) anyErrorsProperty.BindProperty(anyErrors);
        if (errorCount is not null) errorCountProperty.BindProperty(errorCount);
    }

    /// <summary>Creates a red button that opens the console. It shows the number of errors, and is hidden while there are none.</summary>
    public OldButton MakeErrorButton()
    {
        using var hold = Waking.DeferAwake();
        var count = Text("", Style.Caption, Style.OnPaper, TextAlign.Center);
        var button = RoundButton(GoogleIcons.error, look: ButtonLook.Delete);
        var badge = Row(count).Aligned(Corner.Center).Padded(new Padding(12, 0)).Sized(height: 40).WithBackground(Style.Paper, Shape.Pill);

        // The badge extends beyond the corner of the button. Its size follows from the number in it.
        button.Holds(badge.At(Corner.TopRight, x: -12, y: -12, width: 0, height: 0).FittingContent().OutsideLayout());

        var visibility = new UiBinding<bool>(getter: null, setter: isVisible => button.SceneObject.Active = isVisible) { Owner = button };
        var shownCount = TextBox.AddTo(count).AsInt;
        Connect(button, anyErrors: visibility, errorCount: shownCount);
        return button;
    }

    public void AppendLog(Log log) => AppendLogs([log]);

    public void AppendLogs(IEnumerable<Log> logs) => logsProperty.Value = Logs.Concat(logs).ToList();

    public void Clear() => logsProperty.Value = [];

    public void OnCancel(UiEvent data) => Close();

    void IView.Build()
    {
        var theme = UiTheme.Current;
        var buttonSize = theme.IsEditor ? 44 : 72;
        var textStyle = theme.IsEditor ? theme.ButtonText : Style.Caption;
        var radius = theme.IsEditor ? theme.ButtonRadius : Style.SmallButtonRadius;
        var inset = theme.IsEditor ? Space.Tiny : Space.Small;
        var panel = this.Fill().Add(Panel(
                Row(
                    Text("ERRORS", theme.IsEditor ? Style.Caption : Style.ButtonText).Stretching(),
                    PushButton(GoogleIcons.delete, "CLEAR", style: textStyle, radius: radius)
                        .Sized(height: buttonSize).WhenClicked(Clear).WhenClicked(Close),
                    close = PushButton(GoogleIcons.close, null, style: textStyle, radius: radius)
                        .SizedForIcon(buttonSize, buttonSize).WhenClicked(Close))
                    .Padded(new Padding(inset, inset, inset, theme.Lip)),
                Scroll(errorList = ListView.AddTo(Column(gap: Space.Tiny).Padded(inset), ErrorConsoleItemFormatter.MakeRow))
                    .Sized(flexibleHeight: 1))
            .Padded(inset).WithBackground(theme.Panel.WithAlpha(1)).Fill().Hidden());
        panel.GetComponent<Shape>()!.Stroked(theme.Line, theme.Stroke);
        hideUi.Add(panel.SceneObject);
        logsProperty.OnValueChanged += _ => UpdatePanel();
    }

    private void Toggle()
    {
        Closed = !Closed;
        if (IsOpen) close.Select();
    }

    private void Close()
    {
        Closed = true;
        if (show is { Running: true }) show.Select();
    }

    /// <summary>Shows or hides the panel. Rows are only created while it is open, because there may be an error in every frame.</summary>
    private void UpdatePanel()
    {
        foreach (var part in hideUi) part.Active = IsOpen;
        if (IsOpen) errorList.As<Log>().List.Value = Logs;
    }
}
