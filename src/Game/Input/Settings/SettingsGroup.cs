using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Input;

/// <summary>Options that belong together. A change takes effect and is saved at once.</summary>
public abstract class SettingsGroup
{
    private readonly List<Action> refreshActions = [];
    private bool isPreview;

    protected static AppSetttings Settings => Context.Settings;

    /// <summary>Applies all options and updates the controls that show them. Call this after loading other settings.</summary>
    public void Refresh()
    {
        foreach (var refresh in refreshActions) refresh();
    }

    /// <summary>Applies a value without saving it, as a preview while a slider is being dragged.</summary>
    public void TryOut<T>(PropertyBinding<T> option, T value)
    {
        isPreview = true;
        try
        {
            option.Value = value;
        }
        finally
        {
            isPreview = false;
        }
    }

    /// <summary>Adds an option to this group.</summary>
    /// <param name="set">Writes the value into the settings, which are then saved.</param>
    /// <param name="apply">Applies the new value to the running game.</param>
    protected PropertyBinding<T> Option<T>(Func<T> get, Action<T> set, Action? apply = null)
    {
        var option = new PropertyBinding<T>(get, value =>
        {
            set(value);
            apply?.Invoke();
            if (!isPreview) Context.Instance.SettingsDataManager.Save();
        });
        refreshActions.Add(() =>
        {
            apply?.Invoke();
            option.TriggerUpdate();
        });
        return option;
    }
}
