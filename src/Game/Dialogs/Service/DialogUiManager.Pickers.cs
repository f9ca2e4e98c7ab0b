using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

// Dialogs in which the user chooses one of several values. They return the type's default if the user cancels.
public sealed partial class DialogUiManager
{
    private static readonly Vector4 listOffsets = new(36, 36, 36, 36);

    private readonly Func<ContextDialog> contextDialogPrefab = View<ContextDialog>;
    private readonly Func<OldButton> contextDialogItem = static () => RowButton("");
    private readonly Func<FilterDialog> filterDialog = View<FilterDialog>;
    private readonly Func<FilterDialog> filterDialog2 = View<FilterDialog>;
    private readonly Func<ListViewItem> filterDialogItem = static () => SelectFormatter.MakeRow();
    private readonly Func<OldButton> optionsItemButtonPrefab = static () => RowIn(UiTheme.Paper);
    private readonly Func<OldButton> builderOptionsItemButtonPrefab = static () => RowIn(UiTheme.Editor);

    /// <param name="getText">Returns the text for a value. If null, the text is the value's ToString() in capitals.</param>
    /// <param name="height">Height of the list if <paramref name="scroll"/> is set.</param>
    public Task<T?> OptionsDialog<T>(
        IEnumerable<T> values, string? icon = null, string? title = null, Func<T, string>? getText = null,
        float width = -1, float height = -1, bool scroll = false) =>
        OptionsDialogCommon(values, optionsItemButtonPrefab, icon, title, getText, width, height, scroll);

    public Task<T?> BuilderOptionsDialog<T>(
        IEnumerable<T> values, string? icon = null, string? title = null, Func<T, string>? getText = null,
        float width = -1, float height = -1, bool scroll = false) =>
        OptionsDialogCommon(values, builderOptionsItemButtonPrefab, icon, title, getText, width, height, scroll,
            EditorLook + (dialog => dialog.MessageColor = editorMessage));

    /// <summary>Shows a dialog with a button for each value, and returns the value that the user chooses.</summary>
    public Task<T?> OptionsDialogCommon<T>(
        IEnumerable<T> values, Func<OldButton> itemButtonPrefab, string? icon = null, string? title = null,
        Func<T, string>? getText = null, float width = -1, float height = -1, bool scroll = false, Action<Dialog>? getDialog = null)
    {
        var dialog = Open(icon, title, width: width, capitals: true);
        dialog.Offsets = listOffsets;
        var question = Ask<T?>(dialog).Background(default);
        var list = MakeList(values, itemButtonPrefab, getText, value => question.Answering(value)).Padded(Space.Small);
        dialog.Body = !scroll ? list.Transform
            : height < 0 ? WrapList(list.SceneObject)
            : Scroll(list).Named("Scroll List").Sized(height: height).Transform;
        return question.Answer(getDialog);
    }

    /// <summary>Shows a list of the values with a search box. The best matches come first.</summary>
    /// <param name="limit">Maximum number of rows.</param>
    /// <param name="searchDelay">Seconds between the last keystroke and the search.</param>
    public Task<T?> FilterDialog<T>(
        IEnumerable<T> values, Func<T, string>? getText = null, float width = 600, float height = 600, int limit = 100,
        float searchDelay = 0.25f)
    {
        var picker = filterDialog2().As<T>();
        if (getText != null) picker.Backing.FilterFunc = candidate => getText((T)candidate!);
        picker.Height = height;
        picker.Width = width;
        picker.Limit = limit;
        picker.SearchDelay = searchDelay;
        return Pick(picker, values);
    }

    public async Task<T?> FilterDialogOld<T>(IEnumerable<T> values, Func<T, string> getText)
    {
        var picker = filterDialog().As<Bullloool<T>>();
        picker.Backing.itemPrefab = filterDialogItem;
        var picked = await Pick(picker, values.Select(value => new Bullloool<T>(value, getText)));
        return picked is null ? default : picked.value;
    }

    /// <summary>Shows the values in a context menu. Returns the type's default if the user clicks beside it.</summary>
    /// <param name="position">Position in the window, in pixels.</param>
    public Task<T?> ContextDialog<T>(IEnumerable<T> values, Func<T, string>? getText = null, Vector3? position = null)
    {
        var answer = new TaskCompletionSource<T?>();
        var popup = contextDialogPrefab().Named("Context Dialog");
        popup.Body = MakeList(values, contextDialogItem, getText, actionFor: value => popup.Answering(answer, value)).Transform;
        popup.OnBackgroundClicked += popup.Answering(answer, default);
        if (position is { } point) popup.Move(point);
        return answer.Task;
    }

    /// <summary>Shows a dialog with one button for each option.</summary>
    /// <param name="cancel">Whether a click on the background cancels the dialog.</param>
    public async Task<T?> BuilderMultiselectAsync<T>(string? icon, string? title, string? message, bool cancel = false, params T[] options)
    {
        var question = Ask<T?>(Open(icon, title, message, capitals: true).With(EditorLook));
        foreach (var option in options) question.TextButton($"{option}", ButtonLook.Neutral, option);
        if (cancel) question.Background(default);
        return await question.Answer();
    }

    private static Task<T?> Pick<T>(FilterDialog<T> picker, IEnumerable<T> values)
    {
        var answer = new TaskCompletionSource<T?>();
        picker.List.Value = values;
        picker.OnSelected += value => picker.Backing.Answering(answer, value).Invoke();
        picker.OnClosed += () => answer.TrySetResult(default);
        return answer.Task;
    }

    private static OldButton RowIn(UiTheme theme)
    {
        using var usage = theme.MakeCurrent();
        return RowButton("");
    }

    /// <summary>Creates a column with a button for each value.</summary>
    private static ColumnLayout MakeList<T>(
        IEnumerable<T> values, Func<OldButton> makeRow, Func<T, string>? getText, Func<T, Action> actionFor)
    {
        using var hold = Waking.DeferAwake();
        var list = Column(gap: Space.Tiny).Named("List");
        foreach (var value in values)
        {
            var row = list.Add(makeRow().WhenClicked(actionFor(value)));
            row.Text = getText?.Invoke(value) ?? Upper($"{value}");
        }

        return list;
    }

    /// <summary>A value together with the function that returns its text.</summary>
    private sealed record Bullloool<T>(T value, Func<T, string> lol)
    {
        public override string ToString() => lol(value);
    }
}
