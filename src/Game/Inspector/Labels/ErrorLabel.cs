using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Inspector;

/// <summary>The caption of a row. It turns red when the row's value was refused, and then has a key that says why.</summary>
public sealed class ErrorLabel : OptionsLabel
{
    private const float Height = 32;

    private OldButton? errorButton;

    /// <summary>None while all is well.</summary>
    public string? Error
    {
        get;
        set
        {
            if (field == value) return;

            field = value;
            var failed = value is not null;
            Background.Color = failed ? Style.Error : Color.Clear;
            Label.Color = failed ? Color.White : Look.Text2;
            GetComponent<RowLayout>()!.Padding = new Padding(failed ? Space.Tiny : 0, 0, 0, 0);
            errorButton ??= AddAction(GoogleIcons.error, Explain);
            errorButton.SceneObject.Active = failed;
        }
    }

    /// <summary>Runs a write; if it fails, the label shows that and it goes no further.</summary>
    public bool Try(Action write)
    {
        try
        {
            write();
            return true;
        }
        catch (Exception error)
        {
            // The points of a curve go on writing when their row is gone.
            if (IsAlive) Error = error.Message;
            EngineLog.Exception(error, this);
            return false;
        }
    }

    protected override void Dress() => this.Sized(height: Height);

    private void Explain() => DialogUiManager.Instance.Ok(GoogleIcons.error, "ERROR", Error?.ToUpperInvariant());
}
