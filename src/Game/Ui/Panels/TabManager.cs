/*
 * Puts tabs in a row and turns a change of any header into one event with all open tabs. Tabs open
 * independently, so several can be open at once.
 */
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Tabs side by side. Its value contains all open tabs. Setting it in code raises no event.</summary>
public sealed class TabManager : Component, IUiBinding<IEnumerable<Tab>>
{
    private bool isSetByCode;

    public event Action<IEnumerable<Tab>>? OnValueChanged;

    public IReadOnlyList<Tab> Tabs { get; private set; } = [];

    public IEnumerable<Tab> Value
    {
        get => Tabs.Where(tab => tab.IsOpen).ToList();
        set
        {
            // Copied before any tab changes, so that a lazy query over the tabs' state can't shift
            // during the loop. Null closes all tabs.
            List<Tab> open = [.. value ?? []];
            isSetByCode = true;
            foreach (var tab in Tabs) tab.IsOpen = open.Contains(tab);
            isSetByCode = false;
        }
    }

    public static TabManager Create(params Tab[] tabs)
    {
        var manager = Element<TabManager>();
        manager.Tabs = tabs;
        manager.AsRow(Space.Medium, tabs);
        foreach (var tab in tabs) tab.Header.OnValueChanged += manager.Report;
        return manager;
    }

    private void Report(bool open)
    {
        // Stays silent while the setter switches tabs one by one.
        if (!isSetByCode) OnValueChanged?.Invoke(Value);
    }
}
