using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>Picks a block of the open section by its name, or something that blocks have, such as a trigger.</summary>
public sealed class GameObjectField : Component, IView, IUiBinding<object?>
{
    /// <summary>Returns whether a block is listed. Set this and the next two functions before the value.</summary>
    public Func<SceneObject, bool> filter = static _ => true;

    /// <summary>Returns the items that a listed block offers: the block itself or, for example, its triggers.</summary>
    public Func<SceneObject, IEnumerable<object>> selectFactory = static block => [block];

    /// <summary>Returns the item together with its text in the list.</summary>
    public Func<object, (object Item, string Text)> name = static item => (item, item is SceneObject { IsAlive: true } o ? o.Name : "");

    private Select select = null!;
    private bool isSetByCode;

    /// <summary>Not raised when code sets the value. Otherwise, showing a reference that isn't in the list would clear it.</summary>
    public event Action<object?>? OnValueChanged;

    /// <summary>Null if the picker doesn't offer the value that was set.</summary>
    public object? Value
    {
        get => select.Selected.Value is (object item, string) ? item : null;
        set
        {
            isSetByCode = true;
            select.Selected.Value = value is not null && IsOffered(value) ? name(value) : null;
            isSetByCode = false;

            // A reference to a block inside a group is valid, although the list doesn't offer such blocks.
            if (BlockOf(value) is { IsAlive: true } block && IsInGroup(block)) select.Face.Text = "INSIDE A GROUP";
        }
    }

    void IView.Build()
    {
        var theme = UiTheme.Current;
        this.AsRow(gap: Space.Tiny,
                select = View<Select>().Stretching().WhenClicked(Offer),
                PushButton(GoogleIcons.clear, null).SizedForIcon(theme.FieldHeight + 4, theme.FieldHeight - theme.Lip)
                    .WithTooltip("Clear").WhenClicked(() => select.Selected.Value = null))
            .Aligned(Corner.TopLeft);
        select.As<(object Item, string Text)>().Filter = static entry => entry.Text;
        select.UseFormatter<GameObjectFieldFormatter>();
        select.WhyEmpty = "No block offers this yet";
        select.Selected.OnValueChanged += _ =>
        {
            if (!isSetByCode) OnValueChanged?.Invoke(Value);
        };
    }

    /// <summary>Collects the offered blocks only when the list is opened, because a level may have thousands of them.</summary>
    private void Offer() =>
        select.As<(object, string)>().List.Value = BuilderManager.Instance.AllPrefabs.Where(filter).SelectMany(selectFactory).Select(name);

    private bool IsOffered(object item) =>
        BlockOf(item) is { IsAlive: true } block && BuilderManager.IsBlock(block) && filter(block) && selectFactory(block).Contains(item);

    private static SceneObject? BlockOf(object? item) => item switch
    {
        SceneObject block => block,
        Component component => component.SceneObject,
        ITrigger trigger => trigger.Component?.SceneObject,
        _ => null,
    };

    private static bool IsInGroup(SceneObject block) =>
        block.Transform.GetParents(includeItself: false).Any(static parent => parent.GetComponent<Block>() is { Group: true });
}
