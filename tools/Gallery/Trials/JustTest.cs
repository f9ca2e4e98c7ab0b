/*
 * Shows a small hierarchy of scene objects in a tree view with one entry selected from the
 * beginning. Build makes the interface and a sample level of three parts, each with a floor and
 * two walls, and stores the references that Start needs. Start turns the hierarchy into nodes
 * through NodesBelow, looks up the node of the chosen object and binds both to the view.
 */
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Tools.Galleries;

/// <summary>Shows what lies below a scene object in the tree view.</summary>
public sealed class JustTest : Component
{
    public TreeView tree = null!;
    public SceneObject hierarchy = null!;

    /// <summary>The object that is selected at the start. It must lie below one of the tree's top nodes.</summary>
    public SceneObject startGo = null!;

    public PropertyBinding<IEnumerable<ITreeViewNode<SceneObject>>> StructureTree { get; } = new();

    public PropertyBinding<ITreeViewNode<SceneObject>?> SelectedStructure { get; } = new();

    public static void Build()
    {
        UiTheme.Editor.UseInScene();
        var test = Box(Style.Editor0).OnLayer(UiLayer.Race).SceneObject.AddComponent<JustTest>();
        test.Add(Panel(test.tree = View<TreeView>().Sized(flexibleHeight: 1)).At(Corner.Center, 0, 0, 720, 800));

        test.hierarchy = new SceneObject("Level");
        foreach (var part in (string[])["Start", "Bridge", "Finish"])
        {
            var group = new SceneObject(part, test.hierarchy.Transform);
            _ = new SceneObject("Floor", group.Transform);
            var walls = new SceneObject("Walls", group.Transform);
            _ = new SceneObject("Left", walls.Transform);
            var right = new SceneObject("Right", walls.Transform);
            // The names repeat in each part, so the selection is remembered as an object and not
            // by its name.
            if (part == "Bridge") test.startGo = right;
        }
    }

    protected override void Start()
    {
        StructureTree.Value = NodesBelow(hierarchy);
        // The selection has to be one of the nodes already in the tree, so it is searched for
        // there instead of being made anew. First throws if the object is not below a top node.
        SelectedStructure.Value = StructureTree.Value.SelectMany(top => top.AllChildren).First(node => node.Item == startGo);
        StructureTree.BindProperty(tree.As<SceneObject>().Values);
        SelectedStructure.BindProperty(tree.As<SceneObject>().Selected);
    }

    /// <summary>
    /// Calls itself for each child and ends at objects without children, which get an empty list.
    /// The list is filled at once: a lazy query would make new nodes on each pass, and the selected
    /// node would no longer be the one in the tree. Objects added later do not show up.
    /// </summary>
    private static List<ITreeViewNode<SceneObject>> NodesBelow(SceneObject parent) =>
    [
        .. Enumerable.Range(0, parent.Transform.ChildCount).Select(index => parent.Transform.GetChild(index).SceneObject)
            .Select(child => new TreeViewNode<SceneObject>(child, NodesBelow(child))),
    ];
}
