using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Input;

/// <summary>Options that belong together. A change takes effect and is saved at once.</summary>
public abstract class SettingsGroup
{
    private readonly List<Action> refreshActions = [];
    private bool tryingOut;

    protected static AppSetttings Settings => Context.Settings;

    /// <summary>Applies all options and updates the controls that show them, because other settings were loaded.</summary>
    public void Refresh()
    {
        foreach (var refresh in refreshActions) refresh();
    }

    /// <summary>Applies a value without saving it, for the many values that a slider passes while it is dragged.</summary>
    public void TryOut<T>(PropertyBinding<T> option, T value)
    {
        tryingOut = true;
        try
        {
            option.Value = value;
        }
        finally
        {
            tryingOut = false;
        }
    }

    /// <summary>Makes an option of this group.</summary>
    /// <param name="set">Writes the value into the settings, which are then saved.</param>
    /// <param name="apply">Makes the rest of the program follow the new value.</param>
    protected PropertyBinding<T> Option<T>(Func<T> get, Action<T> set, Action? apply = null)
    {
        var option = new PropertyBinding<T>(get, value =>
        {
            set(value);
            apply?.Invoke();
            if (!tryingOut) Context.Instance.SettingsDataManager.Save();
        });
        refreshActions.Add(() =>
        {
            apply?.Invoke();
            option.TriggerUpdate();
        });
        return option;
    }
}
