using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>Icons in the toolbar that show whether the open group is shared by all levels, and whether it has its own resources.</summary>
public sealed class GroupAttributes : Component, IView, IUiBinding<string?>
{
    private Label text = null!;

    /// <summary>Never raised, because the user can't change the value here.</summary>
    public event Action<string?> OnValueChanged
    {
        add { }
        remove { }
    }

    /// <summary>The id of the open section.</summary>
    public string? Value
    {
        get;
        set
        {
            field = value;
            var palette = BuilderManager.Instance.PrefabProvider?.BlockProvider;
            var group = value is null or LevelBlockSource.RootId ? null : palette?.GetGroup(value);
            var globalIcon = group?.BlockSourceType == BlockSourceType.Global ? GoogleIcons.language : "";
            var resourceIcon = group?.IsCustomResource == true ? GoogleIcons.archive : "";
            text.ShowText(globalIcon + resourceIcon);
        }
    }

    void IView.Build() => this.AsRow(gap: 0, text = Icon("", 32, UiTheme.Current.MutedText).Hidden());
}
