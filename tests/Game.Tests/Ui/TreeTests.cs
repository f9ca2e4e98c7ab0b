/*
 * Tests a tree of text nodes: unfolding, selecting, keys, dropping rows and large trees. The
 * constructor builds a small tree in which only "Track" has children. Selections and the events
 * that a test subscribes to go into one shared list, so a single comparison checks both what
 * happened and in which order. A formatter that counts its calls shows how often rows are drawn.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Ui;

public sealed class TreeTests : ScreenTest
{
    private readonly TreeView<string> tree;
    private readonly List<string> heard = [];

    public TreeTests()
    {
        tree = Page.Add(View<TreeView>(UiTheme.Editor)).Sized(height: 600, flexibleHeight: 0).As<string>();
        // Set before the nodes, so that the rows made for them already count.
        tree.Backing.CreateRow = TreeViewItem.WithFormatter<CountingFormatter>;
        tree.Values.Value = [Node("Start"), Node("Track", Node("Lane"), Node("Bend")), Node("Goal")];
        // Hears the user's selections. A selection cleared to null would throw here.
        tree.Selected.OnValueChanged += node => heard.Add(node!.Item);
    }

    [Fact]
    public void Rows_unfold_select_and_report_double_clicks_and_keys()
    {
        tree.OnItemDoubleClicked += item => heard.Add("open " + item);
        tree.OnKeyDown += (key, item) => heard.Add($"{key} {item}");
        Host.Step(0.1f);
        Assert.False(User.Sees("Lane"));

        User.ClickAt(User.CenterOf(User.Find(GoogleIcons.chevron_right))); // unfolds "Track"
        User.DoubleClick("Bend");
        User.Press(KeyCode.Enter);
        // The double click selects the row once and then opens it. Unfolding "Track" by its arrow
        // didn't select it.
        Assert.Equal(["Bend", "open Bend", "Enter Bend"], heard);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Arrow_keys_select_and_unfold_rows(bool inEditor)
    {
        UiNavManager.Disabled = inEditor;
        User.Click("Start");

        // The right arrow unfolds "Track". The first left arrow leads from "Lane" back to it, and the second folds it.
        KeyCode[] keys =
            [KeyCode.DownArrow, KeyCode.RightArrow, KeyCode.DownArrow, KeyCode.LeftArrow, KeyCode.LeftArrow, KeyCode.DownArrow];
        foreach (var key in keys) User.Press(key);
        // Six keys add only four entries to the click's one, because unfolding and folding select
        // nothing. After the folding, the down arrow skips the children and reaches "Goal".
        Assert.Equal(["Start", "Track", "Lane", "Track", "Goal"], heard);
    }

    [Theory]
    [InlineData("Goal", 0.4f, "Start Before Goal")]
    [InlineData("Goal", 0, "Start Middle Goal")]
    [InlineData("Goal", -0.4f, "Start After Goal")]
    [InlineData("Goal", -3, null)] // below the tree's last row
    [InlineData("Start", -0.4f, null)] // on the dragged row itself
    [InlineData("Track", -0.4f, "Start Before Lane")] // "Track" is unfolded, so its first child follows
    public void Rows_can_be_dropped_before_on_or_after_others(string target, float rowsAbove, string? expected)
    {
        tree.OnDropEvent += (dragged, on, position) => heard.Add($"{dragged} {position} {on}");
        tree.Values.Value.ElementAt(1).Collapsed = false;
        // Collapsed was set on the node itself, so the rows have to be brought up to date.
        tree.Refresh();
        var from = User.ScrollIntoReach(User.Find("Start"));
        // Neighbouring rows are one row height apart. With it, 0.4 means near the upper edge of
        // the target and -0.4 near the lower one.
        var rowHeight = from.y - User.CenterOf(User.Find("Track")).y;
        User.Drag(from, User.CenterOf(User.Find(target)) + new Vector2(40, rowsAbove * rowHeight)); // only the height counts
        // Gives null if nothing was dropped and throws if there is more than one entry, so a drag
        // that also selected a row would fail.
        Assert.Equal(expected, heard.SingleOrDefault());
    }

    [Fact]
    public void A_drag_from_the_edge_of_a_row_moves_that_row()
    {
        tree.OnDropEvent += (dragged, on, position) => heard.Add($"{dragged} {position} {on}");
        tree.Values.Value = [.. Enumerable.Range(0, 50).Select(number => Node($"{number}"))];
        var centerOf3 = User.ScrollIntoReach(User.Find("3"));
        var halfRowDown = (User.CenterOf(User.Find("4")) - centerOf3) / 2;
        // Starts just inside the lower edge of row 3. The pointer is over row 4 almost at once,
        // but the row where the button went down must be the one that moves.
        User.Drag(centerOf3 + halfRowDown * 0.98f, User.CenterOf(User.Find("6")));
        Assert.Equal(["3 Middle 6"], heard);

        // The drag hasn't scrolled the long tree.
        Assert.Equal(0, tree.Backing.Scroller.Offset.y);
    }

    [Fact]
    public void Selecting_a_node_among_thousands_scrolls_to_it_and_redraws_no_rows()
    {
        var blocks = Enumerable.Range(0, 5000).Select(number => Node($"Block {number}")).ToArray();
        tree.Values.Value = [Node("All", blocks)];
        // Also unfolds "All", or the block would have no row to scroll to.
        tree.Selected.Value = blocks[4000];
        Host.Step(0.1f);
        Assert.True(Neighbours.PixelAreaOf(tree.Backing.Rect()).Contains(User.CenterOf(User.Find("Block 4000"))));

        var formatters = tree.Backing.GetComponentsInChildren<CountingFormatter>();
        var drawn = formatters.Sum(formatter => formatter.Drawn);
        tree.Selected.Value = blocks[3995];
        User.Click("Block 3997");
        // Neither a selection by code nor one by click asks for the text of a row again.
        Assert.Equal(drawn, formatters.Sum(formatter => formatter.Drawn));
        // The two selections made by code aren't reported here.
        Assert.Equal(["Block 3997"], heard);
        tree.RefreshSelected();
        // Refreshing the selection redraws just the selected row.
        Assert.Equal(drawn + 1, formatters.Sum(formatter => formatter.Drawn));

        // The tree was scrolled to a place that no longer exists.
        tree.Values.Value = [Node("Alone")];
        User.Click("Alone");
    }

    private static TreeViewNode<string> Node(string name, params TreeViewNode<string>[] children) => new(name, children);

    private sealed class CountingFormatter : TreeNodeFormatter
    {
        public int Drawn;

        protected override string TextOf(object? item)
        {
            // A row asks for its text when it is drawn, so this counts drawings.
            Drawn++;
            return base.TextOf(item);
        }
    }
}
