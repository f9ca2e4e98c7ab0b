/*
 * Arranges three panes with two nested splitters: the inner one holds the console and the tools,
 * and the outer one holds that pair and the tree. Each pane is a masked ground that its own method
 * fills with content. The tools and the tree report to the gallery, while the console takes its
 * records from a local function.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Tools.Galleries;

/// <summary>The large parts of the editors between splitters: tabs, a tree of 5,000 rows, the side panel and the error console.</summary>
internal static class EditorSheet
{
    private const string Paragraph = "Runs the path at <b>True</b> when the condition holds, else the one at <b>False</b>.\n\n";

    public static Component Build(WidgetGallery gallery) => Split(DockSlider.Direction.Horizontal, 0.7f,
        Split(DockSlider.Direction.Vertical, 0.5f, Console(), Tools(gallery)),
        Tree(gallery));

    private static RectTransform Split(DockSlider.Direction direction, float ratio, Component first, Component second)
    {
        // The splitter sits on the area that contains both parts and gets their rectangles. Its
        // own rectangle is returned, so a split can be a part of another split.
        var dock = Area(first, second).SceneObject.AddComponent<DockSlider>();
        dock.first = first.Rect();
        dock.second = second.Rect();
        dock.direction = direction;
        dock.ratio = ratio;
        return dock.Rect();
    }

    private static Shape Tools(WidgetGallery gallery)
    {
        var side = View<SidePanel>();
        // Trim removes the blank line after the last paragraph. The buttons switch between 1 and
        // 12 paragraphs, so the panel is seen with short and with long content.
        void Explain(int paragraphs) =>
            side.SetContent("<size=140%><b>If</b></size>\n\n" + string.Concat(Enumerable.Repeat(Paragraph, paragraphs)).Trim());
        Explain(1);
        var tabs = TabManager.Create(
            Tab.Create(GoogleIcons.subject, Row(
                EditorButton(GoogleIcons.short_text).WhenClicked(() => Explain(1)),
                EditorButton(GoogleIcons.format_align_left).WhenClicked(() => Explain(12)))),
            Tab.Create(GoogleIcons.build, Text("TOOLS")));
        // Opens the first tab before the handler is attached, so this is not reported. The value
        // is a collection, because several tabs or none can be open; hence the report of a count.
        tabs.Value = [tabs.Tabs[0]];
        tabs.OnValueChanged += open => gallery.Tell("Open tabs", open.Count());
        return Ground().Holds(
            tabs.At(Corner.TopLeft, Space.Small, Space.Small, 0, 0).FittingContent(),
            side.At(Corner.TopRight, Space.Small, Space.Small, 0, 0).FittingContent()).WithBackground(Style.Editor3);
    }

    private static Shape Console()
    {
        var console = View<ErrorConsole>();
        console.Visible = true;
        // Appends one record for each severity. It runs once below and again at each click on the
        // add button, so the console can be filled step by step.
        void Report() => console.AppendLogs(Enum.GetValues<Log.SeverityType>().Select(severity => new Log
        {
            Severity = severity,
            Message = $"A record of severity {severity}",
            Exception = Environment.StackTrace[..400],
        }));

        Report();
        // The console leaves 160 free at the left for the column with the two buttons.
        return Ground().Holds(
            console.Fill(left: 160, bottom: Space.Small, right: Space.Small, top: Space.Small),
            Column(gap: Space.Wide, EditorButton(GoogleIcons.add).WhenClicked(Report), console.MakeErrorButton())
                .Aligned(Corner.Top).At(Corner.TopLeft, Space.Wide, Space.Wide, 96, 200));
    }

    private static Shape Tree(WidgetGallery gallery)
    {
        var tree = View<TreeView>().As<string>();
        // 500 groups of one row and nine blocks each make 500 * 10 = 5,000 rows.
        tree.Values.Value = Enumerable.Range(0, 500).Select(group => new TreeViewNode<string>(
            $"Group {group}", Enumerable.Range(1, 9).Select(block => new TreeViewNode<string>($"Block {group}.{block}")))
        {
            // Group 0 starts closed and the others open, so both states are visible and 4,991 rows
            // are unfolded at first.
            Collapsed = group == 0,
        });
        // The kind of a node is read from its name: "Group 3" accepts dropped nodes, "Block 3.1"
        // does not.
        tree.TakesChildren = name => name.StartsWith("Group", StringComparison.Ordinal);
        tree.Selected.OnValueChanged += node => gallery.Tell("Selected", node?.Item);
        tree.OnItemDoubleClicked += name => gallery.Tell("Double click", name);
        tree.OnDropEvent += (dragged, target, position) => gallery.Tell("Dropped", $"{dragged}: {position} {target}");
        return Ground().Holds(tree.Backing.Fill(Space.Tiny, Space.Tiny, Space.Tiny, Space.Tiny));
    }

    /// <summary>
    /// The mask cuts off content that is larger than its pane when a splitter makes the pane small.
    /// </summary>
    private static Shape Ground() => Box(UiTheme.Current.Panel).With(ground => ground.SceneObject.AddComponent<Mask>());
}
