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
    public void A_bound_list_editor_adds_moves_edits_and_deletes_among_equal_items()
    {
        var editor = Page.Add(View<ListEditor>()).As<string>();
        var names = new PropertyBinding<IEnumerable<string>>(value: ["a", "b"]);
        names.BindProperty(editor.List);
        Action<string> replace = null!;
        List<string> deleted = [];
        editor.OnCreateEvent += add => add("a");
        editor.OnEditEvent += (_, type) => replace = type;
        editor.OnDeletedEvent += items => deleted.Add($"{items.Single()} of {names.Value.Count()}");

        User.Click(GoogleIcons.add);
        User.Click(GoogleIcons.expand_less);
        Assert.Equal(["a", "a", "b"], names.Value);
        User.Click(GoogleIcons.edit);
        replace("c");
        Assert.Equal(["a", "c", "b"], names.Value);
        User.Click(GoogleIcons.delete);
        replace("too late");
        Assert.Equal(["a", "b"], names.Value);
        Assert.Equal(["c of 3"], deleted);
        Assert.False(User.Find(GoogleIcons.delete).GetComponentInParent<Selectable>()!.IsInteractable);
    }

    [Fact]
    public void Chips_break_into_lines_and_go_with_a_click()
    {
        var tags = new PropertyBinding<IEnumerable<string>>(value: [.. Enumerable.Range(1, 9).Select(number => $"long tag {number}")]);
        var chips = Page.Add(View<Chips>());
        tags.BindProperty(chips.Cast<string>());
        User.DoubleClick("long tag 8");
        Assert.Equal([1, 2, 3, 4, 5, 6, 7, 9], tags.Value.Select(tag => tag[^1] - '0'));
        Assert.True(User.CenterOf(User.Find("long tag 9")).y < User.CenterOf(User.Find("long tag 1")).y);
        Assert.True(Neighbours.PixelAreaOf(chips.Rect()).Contains(User.CenterOf(User.Find("long tag 9"))));
    }

    [Fact]
    public void Tabs_report_only_what_the_user_opens()
    {
        var tabs = Page.Add(TabManager.Create(Tab.Create(GoogleIcons.menu, Text("FILE")), Tab.Create(GoogleIcons.build, Text("TOOLS"))));
        List<int> heard = [];
        tabs.OnValueChanged += open => heard.Add(open.Count());
        tabs.Value = [tabs.Tabs[0]];
        Assert.False(User.Sees("TOOLS"));
        User.Click(GoogleIcons.build);
        Assert.True(User.Sees("FILE") && User.Sees("TOOLS"));
        Assert.Equal([2], heard);
    }

    [Theory]
    [InlineData(DockSlider.Direction.Horizontal)]
    [InlineData(DockSlider.Direction.Vertical)]
    public void A_splitter_shares_the_room_and_never_closes_a_panel(DockSlider.Direction direction)
    {
        var dock = Page.Add(Area()).Sized(height: 800).SceneObject.AddComponent<DockSlider>();
        dock.first = dock.Add(Area());
        dock.second = dock.Add(Area());
        dock.direction = direction;
        dock.ratio = 0.25f;
        var reported = 0f;
        dock.OnRatioChanged += ratio => reported = ratio;
        Host.Step(0.1f);
        var axis = (int)direction;
        Assert.Equal(198, dock.first.Size[axis], 0.01f);
        Assert.True(User.CenterOf(dock.first)[axis] < User.CenterOf(dock.second)[axis]);

        User.Drag(User.Aim(dock.Handle!), User.CenterOf(dock));
        Assert.Equal(0.5f, reported, 0.01f);
        User.Drag(User.Aim(dock.Handle!), Vector2.Zero);
        Assert.Equal(0.1f, reported, 0.01f);
    }

    [Fact]
    public void Weight_marks_change_the_letters()
    {
        float Width(string text, TextStyle style) => Text(text, style with { Size = 30 }).PreferredWidth;
        Assert.Equal(Width("Door", Style.Caption), Width("<b>Door</b>", Style.Body));
        Assert.Equal(Width("Door", Style.Body), Width("<weight=300>Door</weight>", Style.Caption));
        Assert.True(Width("Door", Style.Caption) > Width("<b></b>Door", Style.Body));
    }
}
