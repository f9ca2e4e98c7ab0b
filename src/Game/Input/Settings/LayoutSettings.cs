using Newtonsoft.Json;

namespace Rollendra.Game.Input;

/// <summary>How the editor's panels share the window.</summary>
public sealed class LayoutSettings
{
    public const string Horizontal = "horizontal";
    public const string Vertical = "vertical";

    private BinaryTreeNode<LayoutNode>? layout;

    public BinaryTreeNode<LayoutNode> Layout
    {
        get => layout ??= DefaultLayout;
        set => layout = value;
    }

    /// <summary>A new tree each time: dragging a splitter changes the one in use.</summary>
    [JsonIgnore]
    public static BinaryTreeNode<LayoutNode> DefaultLayout =>
        Split(Horizontal, 0.7f, Panel("Main"),
            Split(Vertical, 0.3f, Panel("Prefabs"), Split(Horizontal, 0.5f, Panel("Hierarchy"), Panel("Inspector"))));

    [JsonIgnore]
    public static BinaryTreeNode<LayoutNode> InLineLayout =>
        Split(Horizontal, 0.6f, Panel("Main"),
            Split(Horizontal, 0.25f, Panel("Hierarchy"), Split(Horizontal, 0.3333f, Panel("Inspector"), Panel("Prefabs"))));

    private static BinaryTreeNode<LayoutNode> Panel(string id) => new(new LayoutNode { Id = id });

    private static BinaryTreeNode<LayoutNode> Split(
        string direction, float ratio, BinaryTreeNode<LayoutNode> first, BinaryTreeNode<LayoutNode> second) =>
        new(new LayoutNode { Direction = direction, Ratio = ratio }, first, second);
}

/// <summary>Either a panel, named by its id, or a split into two parts.</summary>
public sealed class LayoutNode
{
    public string? Id;

    /// <summary>The fraction of the split's size that the first part gets.</summary>
    public float Ratio;

    /// <summary>"horizontal" or "vertical".</summary>
    public string? Direction;
}
