using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>Badges that tell whether the open block is shared by all levels, and whether it has resources of its own.</summary>
public sealed class GroupAttributes : Component, IView, IUiBinding<string?>
{
    private Label text = null!;

    /// <summary>Never raised, because the badges only display the value.</summary>
    public event Action<string?> OnValueChanged
    {
        add { }
        remove { }
    }

    /// <summary>The id of a section.</summary>
    public string? Value
    {
        get;
        set
        {
            field = value;
            var catalogue = BuilderManager.Instance.PrefabProvider?.BlockProvider;
            var group = value is null or LevelBlockSource.RootId ? null : catalogue?.GetGroup(value);
            var globalBadge = group?.BlockSourceType == BlockSourceType.Global ? GoogleIcons.language : "";
            var resourceBadge = group?.IsCustomResource == true ? GoogleIcons.archive : "";
            text.ShowText(globalBadge + resourceBadge);
        }
    }

    void IView.Build() => this.AsRow(gap: 0, text = Icon("", 32, UiTheme.Current.Text2).Hidden());
}
