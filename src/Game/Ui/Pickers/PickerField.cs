using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A field that shows the chosen value, and opens a list of values when clicked. The chosen one needn't be in the list.</summary>
public abstract class PickerField : Button, IView
{
    private List<object?> options = [];
    private Shape frame = null!;
    private Label arrow = null!;
    private Action<Label>? addFormatter;

    protected PickerField()
    {
        List = new UiBinding<IEnumerable<object?>>(() => options, values => options = [.. values ?? []]) { Owner = this };
        Choice = new UiBinding<object?>(null, Choose) { Owner = this };
    }

    public IUiBinding<IEnumerable<object?>> List { get; }

    public IUiBinding<object?> Selected => Choice;

    /// <summary>Shows the chosen value. Formatters on this label can replace its text.</summary>
    public Label Face { get; private set; } = null!;

    /// <summary>Returns the text for a value, in the field and in its list.</summary>
    public Func<object?, string>? Format { get; set => SetAndRefresh(ref field, value); }

    /// <summary>Shown while nothing is chosen.</summary>
    public string EmptyText { get; set => SetAndRefresh(ref field, value); } = "NONE";

    /// <summary>The message that appears when the user clicks the field while the list is empty.</summary>
    public string WhyEmpty { get; set; } = "This list is still empty";

    protected UiTheme Theme { get; } = UiTheme.Current;

    protected UiBinding<object?> Choice { get; }

    /// <summary>Sets the formatter that provides the text of the field and of each row in its list.</summary>
    public void UseFormatter<T>() where T : ValueFormatter, new()
    {
        addFormatter = label => label.SceneObject.AddComponent<T>();
        addFormatter(Face);
        Refresh();
    }

    /// <summary>Updates the text of the field, for example because the chosen value was renamed.</summary>
    public void Refresh()
    {
        Face.Text = TextOf(Choice.Value);
        ValueFormatter.Apply(this, Choice.Value);
    }

    void IView.Build()
    {
        frame = this.AsField(
            Face = Text("", Theme.FieldText).WithoutMarkup().Shrinking().Stretching(),
            arrow = Icon(GoogleIcons.expand_more, Theme.FieldText.Size * 1.3f));
        GetComponent<RowLayout>()!.Padding = new Padding(Theme.FieldMargin, 0, Theme.FieldMargin * 0.6f, 0);
        FocusRing.Attach(this, Theme.FieldRadius);
        StateChanged += Repaint;
        this.WithSound().Repaint();
        Refresh();
    }

    protected abstract void Open(List<object?> values);

    protected virtual string DefaultText(object value) => $"{value}";

    protected virtual void Choose(object? value) => Refresh();

    protected string TextOf(object? value) => value is null ? EmptyText : Format?.Invoke(value) ?? DefaultText(value);

    protected ListViewItem MakeRow()
    {
        var row = SelectFormatter.MakeRow();
        var label = row.GetComponentInChildren<Label>()!;

        // Runs after the row's own formatter, and replaces its text.
        label.SceneObject.AddComponent<TextFormatter>().Format = TextOf;
        addFormatter?.Invoke(label);
        return row;
    }

    protected override void Click(PointerEvent pointer)
    {
        base.Click(pointer);
        if (options.Count == 0)
        {
            // While the game is paused, the message must be animated in real time.
            var isPaused = Clock.Scale == 0;
            Toasts.Instance?.Left.Show(GoogleIcons.info, "Nothing to pick", WhyEmpty, duration: 3, independentUpdate: isPaused);
            return;
        }

        using var usage = Theme.MakeCurrent();
        Open(options);
    }

    private void SetAndRefresh<T>(ref T field, T value)
    {
        field = value;
        Refresh();
    }

    private void Repaint()
    {
        var usable = State != SelectableState.Disabled;
        Face.Color = usable ? Theme.Text : Theme.Disabled;
        arrow.Color = usable ? Theme.MutedText : Theme.Disabled;
        frame.StrokeColor = usable && State != SelectableState.Normal && !HasFocus ? Theme.Disabled : Theme.Line;
    }
}
