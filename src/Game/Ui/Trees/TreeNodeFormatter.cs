using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>Shows a node in a row of a tree: indented by its depth, and with an arrow if it can be expanded.</summary>
public class TreeNodeFormatter : ValueFormatter
{
    public LayoutElement space = null!;
    public float spaceSize;
    public Label text = null!;
    public Label arrow = null!;

    /// <summary>On while the node is collapsed.</summary>
    public ToggleButton collapseToggle = null!;

    private ITreeViewNode? node;

    public override void OnValueChanged(object? value)
    {
        node = value as ITreeViewNode;
        if (node is null) return;

        // Nodes without an arrow are indented by one more step, so that the texts of siblings are aligned.
        var hasArrow = node.Children.Count > 0;
        var indentation = hasArrow ? 0 : 1;
        for (var ancestor = node.Parent; ancestor is not null; ancestor = ancestor.Parent) indentation++;
        space.Sized(width: indentation * spaceSize);
        text.Text = TextOf(node.Item);
        collapseToggle.SceneObject.Active = hasArrow;
        collapseToggle.Value = node.Collapsed;
        var arrowIcon = node.Collapsed ? GoogleIcons.chevron_right : GoogleIcons.expand_more;
        arrow.ShowText(hasArrow ? arrowIcon : null);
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
