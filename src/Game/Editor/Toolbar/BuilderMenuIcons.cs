/*
 * Remembers the open tabs by position: a binding reads them from the settings through OpenTabs,
 * and Store writes one flag per tab and saves the settings.
 */
using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Saves which tabs of the toolbar are open.</summary>
public sealed class BuilderMenuIcons : Component
{
    public TabManager tabManager = null!;

    /// <summary>For each tab, whether it's open.</summary>
    private static bool[] OpenFlags
    {
        get => Context.Settings.BuilderSettings.MenuTabs ?? [];
        set => Context.Settings.BuilderSettings.MenuTabs = value;
    }

    protected override void Awake() => new PropertyBinding<IEnumerable<Tab>>(OpenTabs, Store).BindProperty(tabManager);

    /// <summary>
    /// Tabs beyond the end of the saved array count as closed.
    /// </summary>
    private List<Tab> OpenTabs() => [.. tabManager.Tabs.Where((_, index) => OpenFlags.ElementAtOrDefault(index))];

    private void Store(IEnumerable<Tab> open)
    {
        OpenFlags = [.. tabManager.Tabs.Select(open.Contains)];
        Context.Instance.SettingsDataManager.Save();
    }
}
