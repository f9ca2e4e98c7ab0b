using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>
/// Shows messages and questions to the user. If the scene is closed while a dialog is open, the dialog is destroyed, and the task that
/// waits for its answer never completes.
/// </summary>
public sealed partial class DialogUiManager : Singleton<DialogUiManager>
{
    private const string Yes = GoogleIcons.check;
    private const string No = GoogleIcons.clear;

    private readonly Func<InputBox> inputBoxPrefab = View<InputBox>;
    private readonly Func<Dialog> dialogPrefab = View<Dialog>;

    /// <summary>Creates an input box in the current <see cref="UiTheme"/>.</summary>
    public Func<InputBox> InputBoxPrefab => inputBoxPrefab;

    /// <summary>Runs the action. If it throws, shows the error in a dialog and logs it.</summary>
    /// <param name="name">Title of the dialog.</param>
    /// <returns>Whether the action succeeded.</returns>
    public static bool CheckError(string? name, Action action)
    {
        try
        {
            action();
            return true;
        }
        catch (Exception error)
        {
            Instance.Ok(GoogleIcons.warning, Upper(name ?? "error"), Upper(string.Join(" | ", error.GetAllMessages())));
            EngineLog.Exception(error);
            return false;
        }
    }

    /// <summary>
    /// Shows a dialog with up to two buttons. Each button is only added if its text, icon or action is given. A click on the background
    /// only closes the dialog if there is a cancel action.
    /// </summary>
    public Dialog Show(
        string? icon = null, string? title = null, string? message = null, Transform? body = null,
        Action? yes = null, Action? no = null, Action? cancel = null,
        string? yesMessage = null, string? noMessage = null, string? yesIcon = null, string? noIcon = null, int? width = null)
    {
        var dialog = Open(icon, title, message, body, width);
        var hasNo = noMessage != null || noIcon != null || no != null;
        var hasYes = yesMessage != null || yesIcon != null || yes != null;
        if (hasNo)
        {
            dialog.EscapeAction = dialog.Closing(no);
            dialog.AddAction(noIcon, noMessage, ButtonLook.Neutral, dialog.EscapeAction);
        }

        if (hasYes) dialog.AddAction(yesIcon, yesMessage, ButtonLook.Confirm, dialog.Closing(yes));
        if (cancel != null) dialog.OnBackgroundClicked += dialog.Closing(cancel);
        return dialog;
    }

    public Dialog Ok(string? icon = null, string? title = null, string? message = null) =>
        Show(icon, title, message, cancel: OnlyClose, yesIcon: Yes);

    public Dialog YesNo(
        string? icon = null, string? title = null, string? message = null, Transform? body = null, Action? yes = null, Action? no = null) =>
        Show(icon, title, message, body, yes, no, cancel: OnlyClose, yesIcon: Yes, noIcon: No);

    public void Error(string? message, Action<Dialog>? callback = null)
    {
        var dialog = Show(GoogleIcons.error, "ERROR", Upper(message), yesIcon: Yes);
        dialog.EscapeAction = dialog.Close;
        callback?.Invoke(dialog);
    }

    /// <summary>Shows a dialog with any buttons. Returns the button that was clicked, or null for a click on the background.</summary>
    public Task<ActionButton?> ShowAsync(
        string? icon, string? title, string? message, Transform? body, Action? cancel, params ActionButton[] actionButtons)
    {
        var answer = new TaskCompletionSource<ActionButton?>();
        var dialog = Open(icon, title, message, body);
        foreach (var button in actionButtons)
        {
            var look = new ButtonLook(button.background ?? new Color(0.5f, 0.5f, 0.5f, 1), button.foreground ?? Color.White);
            var runAndAnswer = button.action + (() => answer.TrySetResult(button));
            dialog.AddAction(button.icon, button.message, look, dialog.Closing(runAndAnswer));
        }

        if (cancel != null) dialog.OnBackgroundClicked += dialog.Closing(cancel + (() => answer.TrySetResult(null)));
        return answer.Task;
    }

    /// <param name="callback">Called with the finished dialog, for example to change its style.</param>
    public async Task<bool> OkAsync(
        string? icon = null, string? title = null, string? message = null, Transform? body = null, Action<Dialog>? callback = null) =>
        await Ask<bool>(Open(icon ?? GoogleIcons.info, title ?? "info", message, body, capitals: true))
            .Button(Yes, ButtonLook.Confirm, true).Background(true).Answer(callback);

    public async Task<bool> YesNoAsync(
        string? icon = null, string? title = null, string? message = null, Transform? body = null, Action<Dialog>? callback = null,
        int? width = null) =>
        await Ask<bool>(Open(icon, title, message, body, width, capitals: true))
            .Button(No, ButtonLook.Neutral, false).Button(Yes, ButtonLook.Confirm, true).AnswerOnEscape(false).Answer(callback);

    public async Task<bool?> YesNoCancelAsync(
        string? icon = null, string? title = null, string? message = null, Transform? body = null, Action<Dialog>? callback = null) =>
        await Ask<bool?>(Open(icon, title, message, body, capitals: true))
            .Button(Yes, ButtonLook.Confirm, true).Button(No, ButtonLook.Neutral, false)
            .Button(GoogleIcons.remove, ButtonLook.Neutral, null)
            .Background(null).Answer(callback);

    public async Task<bool> Delete(string title, string message) =>
        await Ask<bool>(Open(null, title, message, capitals: true))
            .Button(No, ButtonLook.Neutral, false).Button(GoogleIcons.delete, ButtonLook.Delete, true).Background(false).Answer();

    public async Task<bool> WarningAsync(string? message, Action<Dialog>? callback = null) =>
        await Ask<bool>(Open(GoogleIcons.warning, "warning", message, capitals: true))
            .Button(Yes, ButtonLook.Confirm, true).AnswerOnEscape(true).Answer(callback);

    /// <summary>Asks a question whose "yes" destroys something. "No" has the focus when the dialog opens.</summary>
    public async Task<bool?> WarningYesNoCancelAsync(string? message, Action<Dialog>? callback = null) =>
        await Ask<bool?>(Open(GoogleIcons.warning, "warning", message, capitals: true))
            .Button(GoogleIcons.close, ButtonLook.Neutral, false).Button(Yes, ButtonLook.Confirm, true).Background(null)
            .Answer(Dangerous + callback);

    public async Task<bool> ErrorAsync(string? message, Action<Dialog>? callback = null) =>
        await Ask<bool>(Open(GoogleIcons.error, "error", message, capitals: true))
            .Button(Yes, ButtonLook.Confirm, true).AnswerOnEscape(true).Answer(callback);

    /// <summary>Asks for a text. The user can't cancel: a click on the background returns the text, too.</summary>
    public async Task<string> TextAsync(string? icon = null, string? title = null, string? text = null, Action<Dialog>? callback = null)
    {
        var box = MakeInputBox(UiTheme.Paper, text);
        await OkAsync(icon, title, null, box.Transform, FocusOn(box) + callback);
        return box.Value;
    }

    protected override void OnSingletonAwake()
    {
        Desktop.Failed += Tell;
        Destroyed += _ => Desktop.Failed -= Tell;

        // The address isn't converted to capitals, because the user may want to enter it elsewhere.
        void Tell(DesktopFailure failure) => Ok(GoogleIcons.error, "ERROR", $"{Upper(failure.Reason)}\n\n{failure.Address}".TrimEnd());
    }

    /// <summary>Callback for questions whose "yes" destroys the user's work.</summary>
    public static Action<Dialog> Dangerous => static dialog => dialog.IsDangerous = true;

    private static string? Upper(string? text) => text?.ToUpperInvariant();

    /// <summary>Cancel action for dialogs that a click on the background should close without any other effect.</summary>
    private static void OnlyClose() { }

    private static Question<T> Ask<T>(Dialog dialog) => new(dialog);

    /// <summary>Callback for dialogs with an input box. Focuses the box, and lets Enter press the last button, which is "yes".</summary>
    public static Action<Dialog> FocusOn(InputBox box) => dialog =>
    {
        box.Field.Select();
        box.Field.Submitted += _ => dialog.Actions[^1].SceneObject.Submit();
    };

    /// <summary>Creates an input box that ignores leading and trailing spaces, because the dialogs only ask for names and codes.</summary>
    private InputBox MakeInputBox(UiTheme theme, string? text)
    {
        using var usage = theme.MakeCurrent();
        var box = inputBoxPrefab();
        box.IgnoresOuterBlanks = true;
        box.Value = text!;
        return box;
    }

    /// <summary>Opens a dialog that has no buttons yet.</summary>
    private Dialog Open(
        string? icon, string? title, string? message = null, Transform? body = null, float? width = null, bool capitals = false)
    {
        var dialog = dialogPrefab().Named("Dialog " + title);
        dialog.TitleIcon = icon;
        dialog.TitleLabel = capitals ? Upper(title) : title;
        dialog.Message = capitals ? Upper(message) : message;
        dialog.Body = body;
        dialog.Width = width ?? dialog.Width;
        return dialog;
    }

    /// <summary>Describes a button of <see cref="ShowAsync"/>.</summary>
    public sealed class ActionButton(
        string? icon = null, string? message = null, Color? foreground = null, Color? background = null, Action? action = null)
    {
        public string? icon = icon;
        public string? message = message;
        public Color? foreground = foreground;
        public Color? background = background;
        public Action? action = action;
    }

    /// <summary>Adds buttons with different answers to a dialog. <see cref="Answer"/> waits for the user's choice.</summary>
    private sealed class Question<T>(Dialog dialog)
    {
        private readonly TaskCompletionSource<T> answer = new();

        public Question<T> Button(string icon, ButtonLook look, T value)
        {
            dialog.AddAction(icon, null, look, Answering(value));
            return this;
        }

        /// <summary>Adds a button, unless the text is null.</summary>
        public Question<T> TextButton(string? text, ButtonLook look, T value)
        {
            if (text != null) dialog.AddAction(null, Upper(text), look, Answering(value));
            return this;
        }

        /// <summary>Sets the answer for Escape and for a click on the background.</summary>
        public Question<T> Background(T value)
        {
            dialog.OnBackgroundClicked += Answering(value);
            return this;
        }

        /// <summary>Sets the answer for Escape only. A click on the background then has no effect.</summary>
        public Question<T> AnswerOnEscape(T value)
        {
            dialog.EscapeAction = Answering(value);
            return this;
        }

        /// <summary>Returns an action that closes the dialog and completes the task with this answer.</summary>
        public Action Answering(T value) => dialog.Answering(answer, value);

        public Task<T> Answer(Action<Dialog>? callback = null)
        {
            callback?.Invoke(dialog);
            return answer.Task;
        }
    }
}
