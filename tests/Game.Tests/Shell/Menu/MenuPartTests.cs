/*
 * Tries single pieces of the menu without playing through the whole game: a page over the editor,
 * a continue button, a film strip and the cleaning of event names. The screen tests put the piece
 * on a page or frame, change the state it depends on, and then read the result from the screen,
 * the clock or the layout.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Shell.Menu;

public sealed class MenuPartTests : ScreenTest
{
    private sealed class EmptyPage : GONavLink, IView
    {
        void IView.Build() => this.Fill();
    }

    [Fact]
    public void A_page_over_the_editor_hides_its_panels_and_toasts_also_without_a_camera()
    {
        var frame = View<GameNavigation>(); // in a scene without a camera
        frame.SceneObject.AddComponent<EditorMenu>().Ui = Page.SceneObject;
        (float, bool, bool) State() => (Clock.Scale, Page.SceneObject.Active, Toasts.Instance.GetComponent<Canvas>()!.Enabled);

        frame.Navigation.Go(frame.AddPage<EmptyPage>());
        Assert.Equal((0, false, false), State());
        User.Click(Rollendra.Game.Core.GoogleIcons.arrow_back);
        Assert.Equal((1, true, true), State());
    }

    [Theory]
    [InlineData(ContinueCampaign.Scope.Campaign, "Blue B")]
    [InlineData(ContinueCampaign.Scope.Chapter, "Blue B")]
    [InlineData(ContinueCampaign.Scope.Level, "Blue D")]
    public void A_continue_button_goes_on_in_what_was_chosen_last(ContinueCampaign.Scope scope, string level)
    {
        var next = Page.Add(ContinueCampaign.Around(PushButton(null, "GO ON"), scope));
        Assert.False(User.Sees("GO ON"));

        var colors = Context.Instance.GameProgressManager.For("Colors");
        // Blue A is the one level given a time here, so the campaign and the chapter go on with
        // Blue B, while the level scope opens Blue D itself.
        colors.SetLevelTime(colors.GetLevel("Blue A")!, 10, 10);
        LevelSession.Settings.ContinueCampaign = colors.Campaign;
        LevelSession.Settings.ContinueChapter = colors.Campaign.Chapters[0];
        LevelSession.Settings.ContinueLevel = colors.GetLevel("Blue D")!.Level;
        next.Refresh();
        User.Click("GO ON");
        Assert.Equal(level, LevelSession.Settings.Level!.Name);
    }

    [Theory]
    [InlineData(1, 10 + 2 * 100, 3)] // Two lines of 90 fit into 300, each with a gap of 10.
    [InlineData(3, 10 + 3 * 100, 2)]
    public void A_film_strip_has_as_many_lines_as_fit(int minLines, float height, int columns)
    {
        // With five areas, 300 holds two lines, as 10 + 2 * 100 = 210, which makes three columns.
        // A minimum of three lines wins over the space: 310 is higher than 300, and two columns
        // are enough.
        var grid = Element<GridLayout>().Holds(Area(), Area(), Area(), Area(), Area());
        Page.Add(Area(grid).Sized(height: 300)).SceneObject.AddComponent<FilmStrip>().With(film =>
        {
            film.size = 90;
            film.padding = 10;
            film.minLines = minLines;
            film.grid = grid;
            film.strip = grid.Rect();
        });
        Host.Step(0.1f);
        Assert.Equal((height, columns), (grid.Rect().Size.y, grid.Columns));
    }

    [Theory]
    [InlineData("Level 1-A", "level_1_a")]
    [InlineData("", "NA")]
    public void Names_of_events_hold_only_letters_and_digits(string name, string clean) =>
        Assert.Equal(clean, Analytics.sanitizeName(name));
}
