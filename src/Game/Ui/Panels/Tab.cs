using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A button that shows and hides the content beside it, such as a group of tools in a toolbar.</summary>
public sealed class Tab : Component
{
    public IconToggle Header { get; private set; } = null!;

    public Component Content { get; private set; } = null!;

    public bool IsOpen
    {
        get => Header.Value;
        set => Header.Value = value;
    }

    /// <summary>Creates a closed tab.</summary>
    public static Tab Create(string icon, Component content)
    {
        using var hold = Waking.DeferAwake();
        var tab = Element<Tab>();
        tab.Header = IconToggle.Create(icon);
        tab.Content = content.Hidden();
        tab.AsRow(UiTheme.Current.Gap, tab.Header, tab.Content);
        tab.Header.OnValueChanged += open => content.SceneObject.Active = open;
        return tab;
    }
}
