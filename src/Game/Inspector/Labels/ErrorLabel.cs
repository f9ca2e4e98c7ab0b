using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Inspector;

/// <summary>The caption of a row. If the row's value was refused, it turns red and has a button that says why.</summary>
public sealed class ErrorLabel : OptionsLabel
{
    private const float Height = 32;

    private OldButton? errorButton;

    /// <summary>Null if there is no error.</summary>
    public string? Error
    {
        get;
        set
        {
            if (field == value) return;

            field = value;
            var failed = value is not null;
            Background.Color = failed ? Style.Error : Color.Clear;
            Label.Color = failed ? Color.White : Theme.MutedText;
            GetComponent<RowLayout>()!.Padding = new Padding(failed ? Space.Tiny : 0, 0, 0, 0);
            errorButton ??= AddAction(GoogleIcons.error, Explain);
            errorButton.SceneObject.Active = failed;
        }
    }

    /// <summary>Runs an action that writes a value. If it throws, the label shows the error, and the exception isn't passed on.</summary>
    public bool RunAndShowError(Action write)
    {
        try
        {
            write();
            return true;
        }
        catch (Exception error)
        {
            // The label may be gone: a curve's points can still be moved in the level when the curve's row no longer exists.
            if (IsAlive) Error = error.Message;
            EngineLog.Exception(error, this);
            return false;
        }
    }

    protected override void Dress() => this.Sized(height: Height);

    private void Explain() => DialogUiManager.Instance.Ok(GoogleIcons.error, "ERROR", Error?.ToUpperInvariant());
}
