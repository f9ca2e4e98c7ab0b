using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Lets a button offer a list of actions. If an action fails, a toast says why.</summary>
public sealed class OptionsButton : Component
{
    public IEnumerable<(string Text, Action Action)> Actions { get; set; } = [];

    public static OptionsButton Attach(Button button)
    {
        var options = button.SceneObject.AddComponent<OptionsButton>();
        button.WhenClicked(options.Ask);
        return options;
    }

    private async Task Ask()
    {
        var (text, action) = await DialogUiManager.Instance.OptionsDialog(
            Actions, GoogleIcons.menu, "Options", entry => entry.Text.ToUpperInvariant());
        if (action is not null) Toasts.LogError(text, action);
    }
}
