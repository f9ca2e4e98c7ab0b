using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>Divides the editor's window between its four panels, and remembers where the splitters were dragged.</summary>
public sealed class LayoutManager : Component, IView
{
    /// <summary>The area in which the level is seen. It has no background of its own.</summary>
    public RectTransform main = null!;
    public RectTransform hierarchy = null!;
    public RectTransform inspector = null!;
    public RectTransform prefabs = null!;

    private readonly Dictionary<string, RectTransform> map = new(StringComparer.OrdinalIgnoreCase);
    private RectTransform? container;

    /// <summary>Setting the layout applies and stores it.</summary>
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

    /// <summary>Arranges the panels as the layout says. If it lacks a panel or holds one twice, the default takes its place.</summary>
    public void SetupLayout(BinaryTreeNode<LayoutNode> tree)
    {
        // The new areas wake when the whole layout is complete.
        using var hold = Waking.HoldBack();
        var oldContainer = container;
        container = this.Add(Area().Named("Docks")).Fill();
        AddDock(IsComplete(tree) ? tree : LayoutSettings.DefaultLayout, container);

        // Comes last, because the panels were in it until they were moved into the new one.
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

        // No panel has this id, so a layout with an unreadable part never counts as complete.
        _ => ["unreadable"],
    };

    /// <summary>Divides an area into two sides, with a splitter between them that the author can drag.</summary>
    private void AddDock(BinaryTreeNode<LayoutNode> node, RectTransform area)
    {
        var dock = area.SceneObject.AddComponent<DockSlider>();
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

    /// <summary>Puts one side of a split into its area: a panel, or another split.</summary>
    private RectTransform Dostuff(BinaryTreeNode<LayoutNode> child, RectTransform area)
    {
        if (child.Item.Id is { } id) return area.Add(map[id]);

        var split = area.Add(Area().Named("Panel"));
        AddDock(child, split);
        return split;
    }
}
