using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

// One value out of many. Each picker answers the default of the type when it is dismissed.
public sealed partial class DialogUiManager
{
    private static readonly Vector4 listOffsets = new(36, 36, 36, 36);

    private readonly Func<ContextDialog> contextDialogPrefab = View<ContextDialog>;
    private readonly Func<OldButton> contextDialogItem = static () => RowButton("");
    private readonly Func<OldButton> optionsItemButtonPrefab = static () => RowIn(UiTheme.Paper);
    private readonly Func<OldButton> builderOptionsItemButtonPrefab = static () => RowIn(UiTheme.Work);

    /// <param name="getText">Its texts are shown as they come; without it, each value's own in capitals.</param>
    /// <param name="height">Of the list, when it scrolls.</param>
    public Task<T?> OptionsDialog<T>(
        IEnumerable<T> values, string? icon = null, string? title = null, Func<T, string>? getText = null,
        float width = -1, float height = -1, bool scroll = false) =>
        OptionsDialogCommon(values, optionsItemButtonPrefab, icon, title, getText, width, height, scroll);

    public Task<T?> BuilderOptionsDialog<T>(
        IEnumerable<T> values, string? icon = null, string? title = null, Func<T, string>? getText = null,
        float width = -1, float height = -1, bool scroll = false) =>
        OptionsDialogCommon(values, builderOptionsItemButtonPrefab, icon, title, getText, width, height, scroll,
            EditorLook + (dialog => dialog.MessageColor = editorMessage));

    public Task<T?> OptionsDialogCommon<T>(
        IEnumerable<T> values, Func<OldButton> itemButtonPrefab, string? icon = null, string? title = null,
        Func<T, string>? getText = null, float width = -1, float height = -1, bool scroll = false, Action<Dialog>? getDialog = null)
    {
        var dialog = Open(icon, title, width: width, capitals: true);
        dialog.Offsets = listOffsets;
        var question = Ask<T?>(dialog).Background(default);
        var list = MakeList(values, itemButtonPrefab, getText, value => question.Giving(value)).Padded(Space.Small);
        dialog.Body = !scroll ? list.Transform
            : height < 0 ? WrapList(list.SceneObject)
            : Scroll(list).Named("Scroll List").Sized(height: height).Transform;
        return question.Answer(getDialog);
    }

    /// <param name="position">In pixels of the window.</param>
    public Task<T?> ContextDialog<T>(IEnumerable<T> values, Func<T, string>? getText = null, Vector3? position = null)
    {
        var answer = new TaskCompletionSource<T?>();
        var popup = contextDialogPrefab().Named("Context Dialog");
        popup.Body = MakeList(values, contextDialogItem, getText, value => popup.Answering(answer, value)).Transform;
        popup.OnBackgroundClicked += popup.Answering(answer, default);
        if (position is { } place) popup.Move(place);
        return answer.Task;
    }

    /// <summary>One button for each option.</summary>
    /// <param name="cancel">The background dismisses it.</param>
    public async Task<T?> BuilderMultiselectAsync<T>(string? icon, string? title, string? message, bool cancel = false, params T[] options)
    {
        var question = Ask<T?>(Open(icon, title, message, capitals: true).With(EditorLook));
        foreach (var option in options) question.TextButton($"{option}", ButtonLook.Neutral, option);
        if (cancel) question.Background(default);
        return await question.Answer();
    }

    private static OldButton RowIn(UiTheme look)
    {
        using var usage = look.Use();
        return RowButton("");
    }

    private static ColumnLayout MakeList<T>(IEnumerable<T> values, Func<OldButton> makeRow, Func<T, string>? getText, Func<T, Action> pick)
    {
        using var hold = Waking.HoldBack();
        var list = Column(gap: Space.Tiny).Named("List");
        foreach (var value in values) list.Add(makeRow().Does(pick(value))).Text = getText?.Invoke(value) ?? Upper($"{value}");
        return list;
    }
}
