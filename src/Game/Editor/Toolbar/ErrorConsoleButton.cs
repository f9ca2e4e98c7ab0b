using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Turns a button red while the error console contains messages. The value is the number of messages.</summary>
public sealed class ErrorConsoleButton(OldButton button) : IUiBinding<int>
{
    /// <summary>Never raised, because the button only displays the value.</summary>
    public event Action<int> OnValueChanged
    {
        add { }
        remove { }
    }

    public int Value
    {
        get;
        set
        {
            field = value;
            button.BackgroundOff = value > 0 ? Style.Error : Style.Paper;
            button.ForegroundOff = value > 0 ? Color.White : Style.OnPaper;
        }
    }
}
