using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A button with content that it unfolds beside itself, such as a group of tools in a toolbar.</summary>
public sealed class Tab : Component
{
    public IconToggle Header { get; private set; } = null!;

    public Component Content { get; private set; } = null!;

    public bool IsOpen
    {
        get => Header.Value;
        set => Header.Value = value;
    }

    /// <summary>Makes a tab that starts closed.</summary>
    public static Tab Create(string icon, Component content)
    {
        using var hold = Waking.HoldBack();
        var tab = Element<Tab>();
        tab.AsRow(UiTheme.Current.Gap,
            tab.Header = IconToggle.Create(icon),
            tab.Content = content.Hidden());
        tab.Header.OnValueChanged += open => content.SceneObject.Active = open;
        return tab;
    }
}
