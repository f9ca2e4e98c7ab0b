using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A row of a tree; its value is the node. The tree itself has the focus, never a row.</summary>
public sealed class TreeViewItem : ListViewItem
{
    /// <summary>How much further right a row begins than its parent's row.</summary>
    internal static float Indent => UiTheme.Current.IsWork ? 28 : 44;

    /// <summary>A row with an indentation, an arrow that folds, and a text, which a formatter of the given kind fills.</summary>
    public static TreeViewItem WithFormatter<T>() where T : TreeNodeFormatter, new()
    {
        using var hold = Waking.HoldBack();
        var theme = UiTheme.Current;
        var step = Indent;
        var toggle = Box(Color.Clear).Sized(width: step, flexibleHeight: 1).SceneObject.AddComponent<ToggleButton>();
        toggle.Navigable = false;

        var space = Area().Sized(width: 0).GetComponent<LayoutElement>()!;
        var text = Tinted(Text("", theme.BodyText).WithoutMarkup().Shrinking().Stretching());
        var row = Create<TreeViewItem>(space, toggle.WithSound("toggle"), text);
        row.Navigable = false;
        row.GetComponent<RowLayout>()!.Padded(new Padding(Space.Tiny, 0)).Spacing = 0;
        row.GetComponent<TintStateFormatter>()!.With(tint => tint.HighlightedColor = theme.Control).DefaultColor = Color.Clear;

        var formatter = row.SceneObject.AddComponent<T>();
        formatter.space = space;
        formatter.spaceSize = step;
        formatter.text = text;
        formatter.collapseToggle = toggle;

        // The arrow lies on top of the toggle, not inside it, so that it's coloured by the row's state.
        formatter.arrow = space.Add(Tinted(Icon("", step))).At(Corner.Right, -step, 0, step, step);
        return row;
    }

    public override void OnPointerDown(PointerEvent pointer)
    {
        base.OnPointerDown(pointer);
        GetComponentInParent<TreeView>()?.Select();
    }
}
