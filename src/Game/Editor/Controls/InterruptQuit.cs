using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Editor;

/// <summary>Asks for confirmation when the user quits the game with unsaved changes.</summary>
public sealed class InterruptQuit : Component
{
    public string DocumentType = "level";
    public Func<bool> IsUnsaved = static () =>
        BuilderManager.Instance.isUnsaveChanged() || SceneManager.FindAll<IForm>().Any(form => form.IsChanged);

    /// <summary>Raised when the user has chosen to quit without saving.</summary>
    public event Action? OnQuitWithoutSaving;

    private bool enableQuit;
    private Dialog? question;

    public void QuiteNow()
    {
        SetWaitingForFiles(true);
        enableQuit = true;
        Application.RequestQuit();
    }

    protected override void Awake()
    {
        SetWaitingForFiles(false);
        Application.QuitRequested += OnQuitRequested;
    }

    protected override void OnDestroy()
    {
        Application.QuitRequested -= OnQuitRequested;
        SetWaitingForFiles(true);
    }

    /// <summary>
    /// Sets whether quit requests wait until all files are written. They only need to once the user has decided about unsaved changes.
    /// </summary>
    private static void SetWaitingForFiles(bool isEnabled)
    {
        if (AltF4FreezeWorkaround.Instance is { IsAlive: true } workaround) workaround.Enabled = isEnabled;
    }

    private void QuitWithoutSaving()
    {
        OnQuitWithoutSaving?.Invoke();
        QuiteNow();
    }

    /// <summary>Asks for confirmation if there are unsaved changes. Otherwise, lets the game quit.</summary>
    private void OnQuitRequested(QuitRequest request)
    {
        if (enableQuit) return;

        // Refuse this request even if nothing is unsaved. QuiteNow() then makes a new one that waits for files that are being written.
        request.Refuse();
        if (question is { IsAlive: true }) return;

        try
        {
            if (IsUnsaved())
            {
                var text = $"You have unsaved changes in your {DocumentType}, are you sure you want to quit ?".ToUpperInvariant();
                question = DialogUiManager.Instance.YesNo(GoogleIcons.warning, "UNSAVED CHANGES", text, yes: QuitWithoutSaving);
                question.IsDangerous = true;
                return;
            }
        }
        catch (Exception error)
        {
            // Quit even if the check fails. Otherwise, the user could never quit.
            EngineLog.Exception(error, this);
        }

        QuiteNow();
    }
}
