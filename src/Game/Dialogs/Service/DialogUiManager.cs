using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>
/// Shows the dialogs in which the game asks or tells the user something. A dialog that is still open when its scene ends is destroyed, and
/// never returns an answer.
/// </summary>
public sealed partial class DialogUiManager : Singleton<DialogUiManager>
{
    private const string Yes = GoogleIcons.check;
    private const string No = GoogleIcons.clear;

    private readonly Func<InputBox> inputBoxPrefab = View<InputBox>;
    private readonly Func<Dialog> dialogPrefab = View<Dialog>;

    /// <summary>Makes an input box in the current <see cref="UiTheme"/>.</summary>
    public Func<InputBox> InputBoxPrefab => inputBoxPrefab;

    /// <summary>Runs something that the user asked for; if it fails, a dialog says why.</summary>
    /// <returns>Whether it went well.</returns>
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
    /// Shows a dialog with up to two buttons. Each of them appears only if its text, icon or action is given. Without a cancel action, a
    /// click on the background does nothing.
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

    /// <summary>Returns the button that was pressed, or null if the user clicked on the background.</summary>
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

    /// <param name="callback">Gets the finished dialog, to restyle or extend it.</param>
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

    /// <summary>For a "yes" that destroys something. The focus is on "no" at first.</summary>
    public async Task<bool?> WarningYesNoCancelAsync(string? message, Action<Dialog>? callback = null) =>
        await Ask<bool?>(Open(GoogleIcons.warning, "warning", message, capitals: true))
            .Button(GoogleIcons.close, ButtonLook.Neutral, false).Button(Yes, ButtonLook.Confirm, true).Background(null)
            .Answer(Dangerous + callback);

    public async Task<bool> ErrorAsync(string? message, Action<Dialog>? callback = null) =>
        await Ask<bool>(Open(GoogleIcons.error, "error", message, capitals: true))
            .Button(Yes, ButtonLook.Confirm, true).AnswerOnEscape(true).Answer(callback);

    /// <summary>The user can't cancel: a click on the background returns the text as well.</summary>
    public async Task<string> TextAsync(string? icon = null, string? title = null, string? text = null, Action<Dialog>? callback = null)
    {
        var box = MakeInputBox(UiTheme.Paper, text);
        await OkAsync(icon, title, null, box.Transform, WritingIn(box) + callback);
        return box.Value;
    }

    protected override void OnSingletonAwake()
    {
        Desktop.Failed += Tell;
        Destroyed += _ => Desktop.Failed -= Tell;

        // An address keeps its small letters: the user may want to type it elsewhere.
        void Tell(DesktopFailure failure) => Ok(GoogleIcons.error, "ERROR", $"{Upper(failure.Reason)}\n\n{failure.Address}".TrimEnd());
    }

    /// <summary>For a question whose "yes" destroys the user's own work.</summary>
    public static Action<Dialog> Dangerous => static dialog => dialog.IsDangerous = true;

    private static string? Upper(string? text) => text?.ToUpperInvariant();

    /// <summary>Passed as the cancel action, it lets a click on the background close the dialog.</summary>
    private static void OnlyClose() { }

    private static Question<T> Ask<T>(Dialog dialog) => new(dialog);

    /// <summary>Gives the box the focus, and lets Enter in it press the dialog's last button, which is "yes".</summary>
    public static Action<Dialog> WritingIn(InputBox box) => dialog =>
    {
        box.Field.Select();
        box.Field.Submitted += _ => dialog.Actions[^1].SceneObject.Submit();
    };

    /// <summary>The box ignores spaces at both ends, because the dialogs only ask for names and codes.</summary>
    private InputBox MakeInputBox(UiTheme theme, string? text)
    {
        using var usage = theme.Use();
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

    /// <summary>A button of <see cref="ShowAsync"/>.</summary>
    public sealed class ActionButton(
        string? icon = null, string? message = null, Color? foreground = null, Color? background = null, Action? action = null)
    {
        public string? icon = icon;
        public string? message = message;
        public Color? foreground = foreground;
        public Color? background = background;
        public Action? action = action;
    }

    /// <summary>A dialog and the one answer that it will give.</summary>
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

        /// <summary>Sets the answer that a click on the background gives, and Escape too.</summary>
        public Question<T> Background(T value)
        {
            dialog.OnBackgroundClicked += Answering(value);
            return this;
        }

        /// <summary>Sets the answer that Escape gives if a click on the background does nothing.</summary>
        public Question<T> AnswerOnEscape(T value)
        {
            dialog.EscapeAction = Answering(value);
            return this;
        }

        /// <summary>Returns an action that closes the dialog and gives this answer.</summary>
        public Action Answering(T value) => dialog.Answering(answer, value);

        public Task<T> Answer(Action<Dialog>? callback = null)
        {
            callback?.Invoke(dialog);
            return answer.Task;
        }
    }
}
