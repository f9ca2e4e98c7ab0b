using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A row of a tree. Its value is the node. Only the tree itself can have the focus, not its rows.</summary>
public sealed class TreeViewItem : ListViewItem
{
    /// <summary>The indentation of a row relative to the row of its parent.</summary>
    internal static float Indent => UiTheme.Current.IsEditor ? 28 : 44;

    /// <summary>Creates a row with an indentation, an arrow for collapsing it, and a text. The formatter sets all of them.</summary>
    public static TreeViewItem WithFormatter<T>() where T : TreeNodeFormatter, new()
    {
        using var hold = Waking.DeferAwake();
        var theme = UiTheme.Current;
        var step = Indent;
        var toggle = Box(Color.Clear).Sized(width: step, flexibleHeight: 1).SceneObject.AddComponent<ToggleButton>();
        toggle.Navigable = false;

        var space = Area().Sized(width: 0).GetComponent<LayoutElement>()!;
        var text = Tinted(Text("", theme.BodyText).WithoutMarkup().Shrinking().Stretching());
        var row = Create<TreeViewItem>(space, toggle.WithSound("toggle"), text);
        row.Navigable = false;
        row.GetComponent<RowLayout>()!.Padded(new Padding(Space.Tiny, 0)).Spacing = 0;
        var background = row.GetComponent<TintStateFormatter>()!;
        background.HighlightedColor = theme.Control;
        background.DefaultColor = Color.Clear;

        var formatter = row.SceneObject.AddComponent<T>();
        formatter.space = space;
        formatter.spaceSize = step;
        formatter.text = text;
        formatter.collapseToggle = toggle;

        // The arrow lies on the toggle but isn't its child, because it would get the toggle's colours instead of the row's. It's a child of
        // the space to the left of the toggle, and the negative margin moves it to the right.
        formatter.arrow = space.Add(Tinted(Icon("", step))).At(Corner.Right, x: -step, y: 0, width: step, height: step);
        return row;
    }

    public override void OnPointerDown(PointerEvent pointer)
    {
        base.OnPointerDown(pointer);
        GetComponentInParent<TreeView>()?.Select();
    }
}
