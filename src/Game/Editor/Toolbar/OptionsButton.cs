using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Makes a button open a menu of actions. If an action throws, shows the error in a toast.</summary>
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
