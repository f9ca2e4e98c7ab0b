using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

// Dialogs in the dark theme of the editors, and dialogs for their forms.
public sealed partial class DialogUiManager
{
    private const int EditorWidth = 600;
    private const float ListMargin = 12;
    private const float FormHeight = 600;
    private static readonly Color editorMessage = Color.Rgb(0xFFE700);

    private readonly Func<BindUi> bindUiPrefab = static () => View<BindUi>(UiTheme.Editor);

    /// <summary>Wraps an element in a scroll view that is as high as the element, up to a maximum that depends on the screen.</summary>
    public static Transform WrapList(SceneObject wrap)
    {
        // The new components only wake when the view is complete.
        using var hold = Waking.DeferAwake();

        // The margin leaves space for the scroll bar, and for focus rings and the lower edges of buttons, which are outside the controls.
        var view = Scroll(Column(wrap.Transform).Padded(new Padding(ListMargin, Space.Tiny))).Named("Scroll List");

        // Adapts the height of the view to its content.
        view.SceneObject.AddComponent<SyncStuffIt>().ScrollRect = view;
        return view.Transform;
    }

    public Task<bool> BuilderOkAsync(
        string? icon = null, string? title = null, string? message = null, Transform? body = null, Action<Dialog>? callback = null) =>
        OkAsync(icon, title, message, body, EditorLook + callback);

    public Task<bool> BuilderYesNoAsync(
        string? icon = null, string? title = null, string? message = null, Transform? body = null, Action<Dialog>? callback = null,
        float width = EditorWidth) =>
        YesNoAsync(icon, title, message, body, EditorLook + (dialog => dialog.Width = width) + callback);

    public Task<bool?> BuilderYesNoCancelAsync(
        string? icon = null, string? title = null, string? message = null, Transform? body = null, Action<Dialog>? callback = null) =>
        YesNoCancelAsync(icon, title, message, body, EditorLook + callback);

    /// <summary>Returns null if the user chooses "no".</summary>
    public async Task<string?> TextBuilderAsync(string? icon = null, string? title = null, string? text = null)
    {
        var box = MakeInputBox(UiTheme.Editor, text).Sized(height: UiTheme.Play.FieldHeight);
        return await BuilderYesNoAsync(icon, title, null, box.Transform, FocusOn(box)) ? box.Value : null;
    }

    /// <param name="cancel">Whether a click on the background closes the dialog. Neither action runs then.</param>
    public Dialog editorBody(
        string? icon = null, string? title = null, Transform? body = null, Action? yes = null, Action? no = null, bool cancel = false,
        string? yesMessage = null, string? noMessage = null, int width = EditorWidth)
    {
        var dialog = EmptyBuilderDialog(icon, title, body, width, scroll: false);
        dialog.MessageColor = editorMessage;
        if (yesMessage != null || yes != null) dialog.AddAction(null, Upper(yesMessage), ButtonLook.EditorYes, dialog.Closing(yes));
        if (noMessage != null || no != null)
        {
            dialog.EscapeAction = dialog.Closing(no);
            dialog.AddAction(null, Upper(noMessage), ButtonLook.EditorNo, dialog.EscapeAction);
        }

        if (cancel) dialog.OnBackgroundClicked += dialog.Close;
        return dialog;
    }

    /// <summary>Shows a dialog without buttons, which the caller has to close.</summary>
    public Dialog EmptyBuilderDialog(
        string? icon = null, string? title = null, Transform? body = null, int width = EditorWidth, bool scroll = true)
    {
        var content = scroll && body is not null ? WrapList(body.SceneObject) : body;
        return Open(icon, title, null, content, width, capitals: true).With(EditorLook);
    }

    public Task<bool> BuilderBodyAsync(
        string? icon = null, string? title = null, Transform? body = null, string? yesMessage = null, string? noMessage = null,
        int width = EditorWidth, bool scroll = true) =>
        Ask<bool>(EmptyBuilderDialog(icon, title, body, width, scroll))
            .TextButton(yesMessage, ButtonLook.EditorYes, true).TextButton(noMessage, ButtonLook.EditorNo, false)
            .AnswerOnEscape(false).Answer();

    /// <summary>Shows a form in a dialog. Returns the value of the form, or the type's default if the user chooses "no".</summary>
    /// <param name="binding">The form, which must be a component. It is destroyed with the dialog.</param>
    /// <param name="store">Saves the value when the user chooses "yes". If it throws, the error is shown and the form stays open.</param>
    /// <param name="isChanged">
    /// If it returns true, Escape asks before it discards the changes. Users easily press Escape once too often, because it also ends
    /// typing and closes lists.
    /// </param>
    public Task<T?> SaveBuilderAsync<T>(
        string name, string? yes, string? no, IUiBinding<T> binding, int width = EditorWidth,
        Action<T>? store = null, Func<bool>? isChanged = null)
    {
        var dialog = EmptyBuilderDialog(GoogleIcons.edit, "edit " + name, ((Component)binding).Transform, width);
        var question = Ask<T?>(dialog);
        if (yes != null) dialog.AddAction(null, Upper(yes), ButtonLook.EditorYes, Save);
        dialog.EscapeAction = () => Escape().Forget();
        return question.TextButton(no, ButtonLook.EditorNo, default).Answer();

        void Save()
        {
            if (dialog.GetComponentsInChildren<InputBox>().FirstOrDefault(static box => !box.IsValid) is { } invalidBox)
            {
                invalidBox.Field.SelectAndReveal();
                Ok(GoogleIcons.warning, "NOT SAVED", $"{Upper(invalidBox.ErrorText)}\n\n{invalidBox.Field.Text}".TrimEnd());
                return;
            }

            var value = binding.Value;
            if (!dialog.IsOpen) return;
            var isStored = CheckError("Save Failed", () => store?.Invoke(value));
            if (isStored) question.Answering(value).Invoke();
        }

        async Task Escape()
        {
            var mayClose = isChanged?.Invoke() != true || await Delete("Unsaved changes", "Discard what you changed in this form?");
            if (mayClose) question.Answering(default).Invoke();
        }
    }

    public Task<bool> BuilderAutoBind(
        object value, string? icon = null, string? title = null, string? yesMessage = Yes, string? noMessage = No,
        float width = EditorWidth, float height = FormHeight, bool scroll = false) =>
        BuilderAutoBind([value], icon, title, yesMessage, noMessage, width, height, scroll);

    /// <summary>
    /// Shows a form for the properties that have a <see cref="ConfigTypeAttribute"/>. Changes take effect while the user edits, and "no"
    /// doesn't undo them.
    /// </summary>
    /// <param name="height">Height of the form if <paramref name="scroll"/> is set.</param>
    public Task<bool> BuilderAutoBind(
        object[] values, string? icon = null, string? title = null, string? yesMessage = Yes, string? noMessage = No,
        float width = EditorWidth, float height = FormHeight, bool scroll = false)
    {
        ArgumentNullException.ThrowIfNull(values);
        var form = bindUiPrefab();
        form.Targets = values;
        var body = scroll ? Scroll(form).Named("Scroll List").Sized(height: height).Transform : form.Transform;
        var dialog = Open(icon, title, null, body, width, capitals: true).With(EditorLook);
        dialog.Offsets = listOffsets;
        return Ask<bool>(dialog).Background(false)
            .TextButton(yesMessage, ButtonLook.EditorYes, true).TextButton(noMessage, ButtonLook.EditorNo, false).Answer();
    }

    private static Action<Dialog> EditorLook => static dialog => dialog.UseEditorLook();
}
