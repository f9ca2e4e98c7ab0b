using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A row of a tree; its value is the node. The tree has the focus for all its rows.</summary>
public sealed class TreeViewItem : ListViewItem
{
    /// <summary>So much further right begins a row than the one that holds it.</summary>
    internal static float Indent => UiTheme.Current.IsWork ? 28 : 44;

    /// <summary>A row with an indentation, an arrow that folds, and a text, which a formatter of the given kind fills.</summary>
    public static TreeViewItem WithFormatter<T>() where T : TreeNodeFormatter, new()
    {
        using var hold = Waking.HoldBack();
        var look = UiTheme.Current;
        var step = Indent;
        var toggle = Box(Color.Clear).Sized(width: step, flexibleHeight: 1).SceneObject.AddComponent<ToggleButton>();
        toggle.Navigable = false;

        var space = Area().Sized(width: 0).GetComponent<LayoutElement>()!;
        var text = Tinted(Text("", look.BodyText).Plain().Shrinking().Stretching());
        var row = Create<TreeViewItem>(space, toggle.Sounding("toggle"), text);
        row.Navigable = false;
        row.GetComponent<RowLayout>()!.Padded(new Padding(Space.Tiny, 0)).Spacing = 0;
        row.GetComponent<TintStateFormatter>()!.With(tint => tint.HighlightedColor = look.Control).DefaultColor = Color.Clear;

        var formatter = row.SceneObject.AddComponent<T>();
        formatter.space = space;
        formatter.spaceSize = step;
        formatter.text = text;
        formatter.collapseToggle = toggle;

        // It lies over the toggle and not in it, to take the colours of the row.
        formatter.arrow = space.Add(Tinted(Icon("", step))).At(Corner.Right, -step, 0, step, step);
        return row;
    }

    public override void OnPointerDown(PointerEvent pointer)
    {
        base.OnPointerDown(pointer);
        GetComponentInParent<TreeView>()?.Select();
    }
}
