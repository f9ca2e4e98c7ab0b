using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The main menu's red error button and the list that it opens, with all errors from loading the game's data.</summary>
public sealed class ShowMenuErrors : Component, IView, IUiBinding<bool>
{
    private ErrorConsole errorListUi = null!;

    /// <summary>Never raised: the value is only changed on the options page.</summary>
    public event Action<bool> OnValueChanged
    {
        add { }
        remove { }
    }

    public bool Value
    {
        get;
        set
        {
            field = errorListUi.Visible = value;
            if (!value) errorListUi.Closed = true;
        }
    }

    void IView.Build() => this.Fill().Holds(
        Area(errorListUi = View<ErrorConsole>()).At(Corner.TopRight, MainMenu.Margin, 188, 880, 640),
        errorListUi.MakeErrorButton().At(Corner.TopRight, MainMenu.Margin, Space.Page, 88, 88));

    protected override void Start()
    {
        errorListUi.AppendLogs(Context.Instance.Logs ?? []);
        SettingsManager.Instance.GameplaySettingsManager.ShowErrors.BindProperty(this);
    }
}
