using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Input;

/// <summary>Options that belong together. Writing one stores it, makes it count at once and saves.</summary>
public abstract class SettingsGroup
{
    private readonly List<Action> all = [];
    private bool tryingOut;

    protected static AppSetttings Settings => Context.Settings;

    /// <summary>Makes everything count again, and tells the controls: there are other settings.</summary>
    public void Refresh()
    {
        foreach (var refresh in all) refresh();
    }

    /// <summary>Lets a value count without saving it: for the many that a slider passes on its way.</summary>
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

    protected PropertyBinding<T> Option<T>(Func<T> get, Action<T> set, Action? apply = null)
    {
        var option = new PropertyBinding<T>(get, value =>
        {
            set(value);
            apply?.Invoke();
            if (!tryingOut) Context.Instance.SettingsDataManager.Save();
        });
        all.Add(() =>
        {
            apply?.Invoke();
            option.TriggerUpdate();
        });
        return option;
    }
}
