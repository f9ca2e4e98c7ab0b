/*
 * Checks that the hierarchy panel and the level agree when blocks are dropped, moved by buttons,
 * searched, selected or deleted. The constructor builds one fixed level on top of what PanelTest
 * sets up, and every expected row list starts from it. Tests act through the view, the builder or
 * real clicks and keys, then compare the text from Rows, which shows order and depth at once.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Editor;
using Rollendra.Game.Inspector;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

public sealed class HierarchyTests : PanelTest
{
    /// <summary>
    /// Leaves "Base .Block .Start .Finish Disc Container". A new block goes into the selected one,
    /// so "Finish" lands in "Base", while clearing the selection puts "Disc" at the top level.
    /// </summary>
    public HierarchyTests()
    {
        Editor.Select("Base");
        Editor.Place("Finish");
        Builder.SelectedPrefab.Value = null;
        Editor.Place("Disc");
        User.Click(Label(GoogleIcons.add));
    }

    private static HierarchyView View => BuilderUi.Instance.hierarchy;

    private static TreeView Tree => View.GetComponentInChildren<TreeView>()!;

    /// <summary>The names of all rows, with a dot in front for each level of depth.</summary>
    private static string Rows => string.Join(" ", Tree.Listed.Cast<ITreeViewNode<SceneObject>>()
        .Select(node => new string('.', node.GetParents(includingMe: false).Count()) + node.Item.Name));

    /// <summary>
    /// "Before" and "After" make the dragged block a sibling of the target, and "Middle" makes it
    /// the last child. The last two cases change nothing: "Disc" takes no children here, and "Base"
    /// can't be moved beside its own child.
    /// </summary>
    [Theory]
    [InlineData("Finish", "Block", DragPosition.Before, "Base .Finish .Block .Start Disc Container")]
    [InlineData("Block", "Start", DragPosition.After, "Base .Start .Block .Finish Disc Container")]
    [InlineData("Block", "Finish", DragPosition.Before, "Base .Start .Block .Finish Disc Container")]
    [InlineData("Disc", "Block", DragPosition.After, "Base .Block .Disc .Start .Finish Container")]
    [InlineData("Block", "Base", DragPosition.Middle, "Base .Start .Finish .Block Disc Container")]
    [InlineData("Start", "Container", DragPosition.Middle, "Base .Block .Finish Disc Container .Start")]
    [InlineData("Start", "Disc", DragPosition.Middle, "Base .Block .Start .Finish Disc Container")]
    [InlineData("Base", "Start", DragPosition.After, "Base .Block .Start .Finish Disc Container")]
    public void A_drop_puts_the_block_where_it_landed(string dragged, string target, DragPosition position, string rows)
    {
        View.DropGameobject(Editor.Find(dragged), Editor.Find(target), position);
        Assert.Equal(rows, Rows);
    }

    [Fact]
    public void A_block_dragged_into_a_container_keeps_its_position_and_is_saved_there()
    {
        // With the container moved and turned, a block that kept its local position instead of its
        // world position would end up elsewhere.
        Editor.Find("Container").Transform.SetPositionAndRotation(new Vector3(3, 1, 0), Quaternion.Euler(0, 90, 0));
        var position = Editor.Find("Block").Transform.Position;
        User.Drag(User.ScrollIntoReach(Label("Block")), User.ScrollIntoReach(Label("Container")));
        Assert.Equal("Block", Editor.Selected!.Name);

        Editor.SaveAndReopen();
        Assert.Equal("Container", Editor.Find("Block").Transform.Parent!.Name);
        Assert.Equal(0, (Editor.Find("Block").Transform.Position - position).Length, 0.01f);
    }

    /// <summary>
    /// The arrows swap a row with its neighbour at the same depth, so the first child can't go up
    /// and the last can't go down. The left arrow takes "Start" out of "Base" and puts it at the
    /// end of the top level, not right behind "Base".
    /// </summary>
    [Theory]
    [InlineData("Start", GoogleIcons.expand_less, "Base .Start .Block .Finish Disc Container")]
    [InlineData("Block", GoogleIcons.expand_less, "Base .Block .Start .Finish Disc Container")]
    [InlineData("Base", GoogleIcons.expand_more, "Disc Base .Block .Start .Finish Container")]
    [InlineData("Finish", GoogleIcons.expand_more, "Base .Block .Start .Finish Disc Container")]
    [InlineData("Start", GoogleIcons.keyboard_arrow_left, "Base .Block .Finish Disc Container Start")]
    [InlineData("Disc", GoogleIcons.keyboard_arrow_left, "Base .Block .Start .Finish Disc Container")]
    public void The_buttons_move_the_selected_row(string row, string button, string rows)
    {
        User.Click(Label(row));
        User.Click(Label(button));
        Assert.Equal((rows, row), (Rows, Editor.Selected!.Name));
    }

    [Fact]
    public void A_search_shows_matches_with_their_containers_and_keeps_the_selection()
    {
        Editor.Select("Disc");
        // The match is inside this collapsed row, so the search has to show it all the same.
        Tree.Listed[0].Collapsed = true;
        User.Fill(View.GetComponentInChildren<SearchBox>()!, "FIN");
        User.Press(KeyCode.Enter);
        Assert.Equal(("Base .Finish", "Disc"), (Rows, Editor.Selected!.Name));
    }

    [Fact]
    public void Selecting_rebuilds_nothing_and_deleting_keeps_rows_collapsed()
    {
        // Copied, so that a later change to the list can't alter what it is compared with.
        var before = Tree.Listed.ToList();
        Editor.Select("Disc");
        Assert.Equal(before, Tree.Listed);
        Assert.Same(Editor.Selected, Tree.Selected.Value!.Item);

        var rowOfBase = Tree.Listed[0];
        // Set before the deletion: if the rows were rebuilt without their state, the children of
        // "Base" would appear in the result.
        rowOfBase.Collapsed = true;
        Builder.DeletePrefab();
        Assert.Equal("Base Container", Rows); // without "Disc" and the blocks in "Base"
    }

    [Fact]
    public void Enter_in_a_picker_does_not_focus_the_selected_row()
    {
        User.Click(Label("Disc"));
        var view = Builder.tools.Camera.CurrentViewpoint;
        User.Click(SceneManager.Find<MaterialFieldPreview>()!, MouseButton.Right);
        User.Press(KeyCode.Enter);
        // Gives a wrongly started camera move time to show. Without it, the comparison could pass
        // too early.
        Editor.Host.Step(1);
        Assert.Equal(view, Builder.tools.Camera.CurrentViewpoint);

        // The first Enter went to the picker. This one reaches the hierarchy and moves the camera,
        // which proves that the key works at all.
        User.Press(KeyCode.Enter);
        Editor.Host.Step(1);
        Assert.NotEqual(view, Builder.tools.Camera.CurrentViewpoint);
    }

    /// <summary>
    /// Searches this panel only, since others can show the same text. First throws if no label
    /// matches.
    /// </summary>
    private static Label Label(string text) => View.GetComponentsInChildren<Label>().First(label => label.Text == text);
}
