using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>Draws a node in a row of a tree: indented by its depth, with an arrow if it can be folded.</summary>
public class TreeNodeFormatter : ValueFormatter
{
    public LayoutElement space = null!;
    public float spaceSize;
    public Label text = null!;
    public Label arrow = null!;

    /// <summary>On while the node is folded.</summary>
    public ToggleButton collapseToggle = null!;

    private ITreeViewNode? node;

    /// <summary>Shows a node: its text, its indentation, and an arrow if it has children.</summary>
    public override void OnValueChanged(object? value)
    {
        node = value as ITreeViewNode;
        if (node is null) return;

        // Nodes without an arrow are indented by its width, so that all texts of a level line up.
        var canFold = node.Children.Count > 0;
        var indentation = canFold ? 0 : 1;
        for (var ancestor = node.Parent; ancestor is not null; ancestor = ancestor.Parent) indentation++;
        space.Sized(width: indentation * spaceSize);
        text.Text = TextOf(node.Item);
        collapseToggle.SceneObject.Active = canFold;
        collapseToggle.Value = node.Collapsed;
        arrow.ShowText(!canFold ? null : node.Collapsed ? GoogleIcons.chevron_right : GoogleIcons.expand_more);
    }

    protected virtual string TextOf(object? item) => $"{item}";

    protected override void Awake() => collapseToggle.OnValueChanged += collapsed =>
    {
        node?.Collapsed = collapsed;
        if (GetComponentInParent<TreeView>() is not { } tree) return;
        tree.Refresh();
        tree.Select();
    };
}
