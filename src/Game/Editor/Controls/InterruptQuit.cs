using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Editor;

/// <summary>Asks before the program ends, if there are unsaved changes.</summary>
public sealed class InterruptQuit : Component
{
    public string Edited = "level";
    public Func<bool> IsUnsaved = static () =>
        BuilderManager.Instance.isUnsaveChanged() || SceneManager.FindAll<IForm>().Any(form => form.IsChanged);

    /// <summary>The user has chosen to quit without saving.</summary>
    public event Action? OnGivenUp;

    private bool enableQuit;
    private Dialog? asking;

    public void QuiteNow()
    {
        WaitForFiles(true);
        enableQuit = true;
        Application.RequestQuit();
    }

    protected override void Awake()
    {
        WaitForFiles(false);
        Application.QuitRequested += Interrupt;
    }

    protected override void OnDestroy()
    {
        Application.QuitRequested -= Interrupt;
        WaitForFiles(true);
    }

    /// <summary>A quit request must not wait for files that are being written before the user has been asked.</summary>
    private static void WaitForFiles(bool isEnabled)
    {
        if (AltF4FreezeWorkaround.Instance is { IsAlive: true } workaround) workaround.Enabled = isEnabled;
    }

    private void GiveUp()
    {
        OnGivenUp?.Invoke();
        QuiteNow();
    }

    /// <summary>Keeps the program from ending while there are unsaved changes, and asks the user what to do.</summary>
    private void Interrupt(QuitRequest request)
    {
        if (enableQuit) return;

        request.Refuse();
        if (asking is { IsAlive: true }) return;

        try
        {
            if (IsUnsaved())
            {
                var question = $"You have unsaved changes in your {Edited}, are you sure you want to quit ?";
                asking = DialogUiManager.Instance.YesNo(GoogleIcons.warning, "UNSAVED CHANGES", question.ToUpperInvariant(), yes: GiveUp);
                asking.IsDangerous = true;
                return;
            }
        }
        catch (Exception error)
        {
            // If the check fails, the program ends all the same. Otherwise the user could never quit.
            EngineLog.Exception(error, this);
        }

        QuiteNow();
    }
}
