using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>Arranges the editor's four panels, and saves the positions of the splitters between them.</summary>
public sealed class LayoutManager : Component, IView
{
    /// <summary>The panel that shows the level. It's transparent, because the level is drawn behind the user interface.</summary>
    public RectTransform main = null!;
    public RectTransform hierarchy = null!;
    public RectTransform inspector = null!;
    public RectTransform prefabs = null!;

    private readonly Dictionary<string, RectTransform> map = new(StringComparer.OrdinalIgnoreCase);
    private RectTransform? container;

    /// <summary>The arrangement of the panels. Setting it also saves it.</summary>
    public BinaryTreeNode<LayoutNode>? Layout
    {
        get;
        set
        {
            field = value;
            Stored.Layout = value!;
            SetupLayout(Stored.Layout);
            Context.Instance.SettingsDataManager.Save();
        }
    }

    private static LayoutSettings Stored => Context.Settings.BuilderSettings.LayoutSettings;

    /// <summary>Applies a layout. Uses the default layout instead if a panel is missing or appears twice.</summary>
    public void SetupLayout(BinaryTreeNode<LayoutNode> tree)
    {
        // Postpones Awake() of the new components until the whole layout is built.
        using var hold = Waking.DeferAwake();
        var oldContainer = container;
        container = this.Add(Area().Named("Docks")).Fill();
        AddDock(IsComplete(tree) ? tree : LayoutSettings.DefaultLayout, container);

        // Destroy the old container last: the panels were its children until they were moved to the new one.
        DestroyNow(oldContainer?.SceneObject);
    }

    void IView.Build()
    {
        this.Holds(
            map["main"] = main = Area().Named("Main"),
            map["hierarchy"] = hierarchy = MakePanel("Hierarchy"),
            map["inspector"] = inspector = MakePanel("Inspector"),
            map["prefabs"] = prefabs = MakePanel("Prefabs"));
        if (!IsComplete(Stored.Layout)) Stored.Layout = LayoutSettings.DefaultLayout;
        SetupLayout(Stored.Layout);
    }

    private static RectTransform MakePanel(string name) =>
        Box(UiTheme.Current.Panel).Named(name).With(panel => panel.SceneObject.AddComponent<Mask>()).Rect;

    private bool IsComplete(BinaryTreeNode<LayoutNode> tree)
    {
        var ids = PanelsOf(tree).ToList();
        return ids.Count == map.Count && map.Keys.All(name => ids.Contains(name, map.Comparer));
    }

    private static IEnumerable<string> PanelsOf(BinaryTreeNode<LayoutNode>? node) => node?.Item switch
    {
        { Id: { } id } => [id],
        { Direction: LayoutSettings.Horizontal or LayoutSettings.Vertical } => PanelsOf(node.Left).Concat(PanelsOf(node.Right)),

        // Invalid node. No panel has this id, so the layout won't be accepted as complete.
        _ => ["unreadable"],
    };

    /// <summary>Splits an area into two, with a draggable splitter between them.</summary>
    private void AddDock(BinaryTreeNode<LayoutNode> node, RectTransform area)
    {
        var dock = area.SceneObject.AddComponent<DockSlider>();

        // Creates the content of the two halves.
        dock.first = Dostuff(node.Left!, area);
        dock.second = Dostuff(node.Right!, area);
        dock.direction = node.Item.Direction == LayoutSettings.Horizontal ? DockSlider.Direction.Horizontal : DockSlider.Direction.Vertical;
        dock.ratio = node.Item.Ratio;
        dock.OnRatioChanged += ratio =>
        {
            node.Item.Ratio = ratio;
            Context.Instance.SettingsDataManager.Save();
        };
    }

    /// <summary>Adds one half of a split area: a panel, or an area that is split again.</summary>
    private RectTransform Dostuff(BinaryTreeNode<LayoutNode> child, RectTransform area)
    {
        if (child.Item.Id is { } id) return area.Add(map[id]);

        var split = area.Add(Area().Named("Panel"));
        AddDock(child, split);
        return split;
    }
}
