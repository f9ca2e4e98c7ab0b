/*
 * Operates the larger controls of the editor as a user would, through the Page, User and Host that
 * ScreenTest provides: list editor, chips, tabs and splitter, and the markup in texts. A test
 * binds a control to a property or listens to its event, clicks or drags, and compares what
 * arrives with what is on the screen.
 */
using Rollendra.Engine.Maths;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Ui;

public sealed class EditorControlTests : ScreenTest
{
    [Fact]
    public void A_list_editor_adds_moves_edits_and_deletes_items()
    {
        var editor = Page.Add(View<ListEditor>()).As<string>();
        var names = new PropertyBinding<IEnumerable<string>>(value: ["a", "b"]);
        // Binds in both directions, so each change made in the editor can be read from
        // names.Value.
        names.BindProperty(editor.List);
        Action<string> replace = null!;
        List<string> deleted = [];
        editor.OnCreateEvent += add => add("a"); // must not be mistaken for the first "a"
        editor.OnEditEvent += (_, replaceItem) => replace = replaceItem;
        // The event comes before the item leaves the list, so the handler still counts 3 items
        // when "c" is deleted.
        editor.OnDeletedEvent += items => deleted.Add($"{items.Single()} of {names.Value.Count()}");

        // The new "a" is added at the end and stays selected: a, b, a. Moving it up gives a, a, b.
        // If the editor looked items up by value, it would move the first "a", which is already at
        // the top.
        User.Click(GoogleIcons.add);
        User.Click(GoogleIcons.expand_less);
        Assert.Equal(["a", "a", "b"], names.Value);
        User.Click(GoogleIcons.edit);
        // The callback belongs to the item that was being edited, here the second "a". It can be
        // called long after the click, so once the item is deleted it must do nothing.
        replace("c");
        Assert.Equal(["a", "c", "b"], names.Value);
        User.Click(GoogleIcons.delete);

        // The edited item is gone.
        replace("too late");
        Assert.Equal(["a", "b"], names.Value);
        Assert.Equal(["c of 3"], deleted);
        Assert.False(User.Find(GoogleIcons.delete).GetComponentInParent<Selectable>()!.IsInteractable);
    }

    [Fact]
    public void Chips_continue_on_the_next_line_and_can_be_removed()
    {
        // Nine tags of this length don't fit on one line.
        var tags = new PropertyBinding<IEnumerable<string>>(value: [.. Enumerable.Range(1, 9).Select(number => $"long tag {number}")]);
        var chips = Page.Add(View<Chips>());
        tags.BindProperty(chips.Cast<string>());
        User.DoubleClick("long tag 8");
        // Turns the last character of a tag into its number, which works because the numbers have
        // one digit.
        Assert.Equal([1, 2, 3, 4, 5, 6, 7, 9], tags.Value.Select(tag => tag[^1] - '0'));

        var lastTag = User.CenterOf(User.Find("long tag 9"));
        // y grows upwards, so a smaller y means a lower line. The chips must also have grown in
        // height to contain that line.
        Assert.True(lastTag.y < User.CenterOf(User.Find("long tag 1")).y);
        Assert.True(Neighbours.PixelAreaOf(chips.Rect()).Contains(lastTag));
    }

    [Fact]
    public void Tabs_report_clicks_but_no_changes_by_code()
    {
        var tabs = Page.Add(TabManager.Create(Tab.Create(GoogleIcons.menu, Text("FILE")), Tab.Create(GoogleIcons.build, Text("TOOLS"))));
        List<int> heard = [];
        tabs.OnValueChanged += open => heard.Add(open.Count());

        // The value is the set of open tabs. Setting it by code closes "TOOLS" and isn't reported.
        tabs.Value = [tabs.Tabs[0]];
        Assert.False(User.Sees("TOOLS"));

        // A click opens this tab beside the one already open, so the only report counts 2 open
        // tabs.
        User.Click(GoogleIcons.build);
        Assert.True(User.Sees("FILE") && User.Sees("TOOLS"));
        Assert.Equal([2], heard);
    }

    [Theory]
    [InlineData(DockSlider.Direction.Horizontal)]
    [InlineData(DockSlider.Direction.Vertical)]
    public void A_splitter_divides_the_space_and_keeps_both_panels_visible(DockSlider.Direction direction)
    {
        const float size = 800;
        // Only the height is set to 800. The horizontal case relies on the page giving the dock
        // the same width.
        var dock = Page.Add(Area()).Sized(height: size).SceneObject.AddComponent<DockSlider>();
        dock.first = dock.Add(Area());
        dock.second = dock.Add(Area());
        dock.direction = direction;
        dock.ratio = 0.25f;
        var reported = 0f;
        dock.OnRatioChanged += ratio => reported = ratio;
        Host.Step(0.1f);
        // The number of the direction serves as the index into vectors, so it has to agree with
        // the order of x and y.
        var axis = (int)direction;

        // The line between the panels is 4 wide.
        Assert.Equal(size * 0.25f - 4 / 2, dock.first.Size[axis], 0.01f);
        Assert.True(User.CenterOf(dock.first)[axis] < User.CenterOf(dock.second)[axis]);

        // Dragging the handle to the middle gives half the space to each panel, hence 0.5.
        User.Drag(User.ScrollIntoReach(dock.Handle!), User.CenterOf(dock));
        Assert.Equal(0.5f, reported, 0.01f);

        // Each panel keeps a size of 80.
        User.Drag(User.ScrollIntoReach(dock.Handle!), Vector2.Zero);
        // The drag aims at 0 but stops at the smallest size: 80 of 800 is 0.1.
        Assert.Equal(0.1f, reported, 0.01f);
    }

    [Fact]
    public void Markup_can_make_text_bold_or_light()
    {
        // Both styles get the same size, so that a difference in width can only come from the
        // style and the markup.
        float Width(string text, TextStyle style) => Text(text, style with { Size = 30 }).PreferredWidth;
        Assert.Equal(Width("Door", Style.Caption), Width("<b>Door</b>", Style.Body));
        Assert.Equal(Width("Door", Style.Body), Width("<weight=300>Door</weight>", Style.Caption));
        // An empty pair of tags must not affect the text after it: "Door" stays light and
        // therefore narrower.
        Assert.True(Width("Door", Style.Caption) > Width("<b></b>Door", Style.Body));
    }
}
