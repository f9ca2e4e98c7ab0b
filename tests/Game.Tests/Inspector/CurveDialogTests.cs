/*
 * Tests the editing of curves outside the scene: the field with its plot, the dialog it opens, the
 * list of points, the presets and the circle factory. The constructor puts a field with a simple
 * ramp on the page and records the curves it reports. Tests of the dialog click the plot, edit,
 * and then either confirm with the check mark or click beside the dialog. Edits reach the field,
 * and the records, just when they are confirmed.
 */
using Rollendra.Engine.Maths;
using Rollendra.Game.Core;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Inspector;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Inspector;

public sealed class CurveDialogTests : ScreenTest
{
    private const string Reverse = GoogleIcons.swap_horiz;

    /// <summary>
    /// Holds each curve that the field reports, in order. Its length shows how often a change was
    /// announced.
    /// </summary>
    private readonly List<BezierCurve> reports = [];
    private readonly CurveField field;

    public CurveDialogTests()
    {
        field = Page.Add(View<CurveField>(UiTheme.Editor));
        field.Value = Ramp;
        // Subscribes after the first value is set, so the ramp itself can't end up among the
        // reports.
        field.OnValueChanged += reports.Add;
    }

    /// <summary>Two points, at x = 0 and x = 2. The first is banked by 30 degrees.</summary>
    private static BezierCurve Ramp => new([new(Vector3.Zero, NormalRotation: 30), new(new Vector3(2, 1, 0))]);

    [Theory]
    [InlineData(0, 1, 0)]
    [InlineData(-3, 1, 0)]
    [InlineData(0, 0, 5)] // A curve on the ground is shown from above.
    public void A_curve_fills_the_plot_wherever_it_lies(float startX, float endY, float endZ)
    {
        var plot = field.GetComponentInChildren<PlotBezier>()!;
        field.Value = new BezierCurve([new(new Vector3(startX, 0, 0)), new(new Vector3(2, endY, endZ))]);
        Host.Step();

        var margin = Vector2.One * PlotBezier.Margin;
        // The two points span the curve's extent, so they must land in opposite corners of the
        // plot, each a margin away from the edges. In the third case z takes the place of y.
        Assert.True(plot.PositionOf(field.Value[0].Position) == margin);
        Assert.True(plot.PositionOf(field.Value[1].Position) == plot.Rect.Size - margin);
    }

    [Fact]
    public void Points_can_be_added_edited_and_deleted_until_two_are_left()
    {
        var editor = Page.Add(View<BezierEditor>(UiTheme.Editor)).Sized(height: 700);
        Page.Rect().SizeDelta = new Vector2(1600, 1200);
        // The editor changes the curve it is given, so the test reads the results from this
        // variable.
        var curve = editor.Curve = Ramp;
        OldButton ButtonInRow(int row, string icon) =>
            editor.GetComponentsInChildren<OldButton>().Where(button => button.Icon == icon).ElementAt(row);

        User.Click(ButtonInRow(1, GoogleIcons.add));
        // The first box of a point is its x. The added point thus moves to 5, behind the others,
        // which must stay exactly as they were, bank included.
        User.Fill(editor.GetComponentsInChildren<BezierPointUi>().Last().GetComponentInChildren<InputBox>()!, "5");
        Assert.Equal([0, 2, 5], curve.Points.Select(point => point.Position.x));
        Assert.Equal(Ramp.Points, curve.Points[..2]);

        // Then the button is disabled, and Enter does nothing either.
        User.Click(ButtonInRow(1, GoogleIcons.delete));
        // Calls the handler directly, as a disabled button must also refuse what doesn't come from
        // a click.
        ButtonInRow(1, GoogleIcons.delete).OnSubmit(new());
        Assert.Equal([0, 5], curve.Points.Select(point => point.Position.x));
    }

    [Fact]
    public void A_double_click_deletes_one_point()
    {
        var editor = Page.Add(View<BezierEditor>(UiTheme.Editor)).Sized(height: 700);
        Page.Rect().SizeDelta = new Vector2(1600, 1200);
        var curve = editor.Curve = new BezierCurve([.. Enumerable.Range(0, 5).Select(x => new BezierPoint(new Vector3(x, 0, 0)))]);
        // This query runs anew each time it is used. The position below is taken from it once and
        // kept, because the test is about clicking the same spot again.
        var deleteButtons = editor.GetComponentsInChildren<OldButton>().Where(button => button.Icon == GoogleIcons.delete);
        var position = User.ScrollIntoReach(deleteButtons.ElementAt(1));

        // Less than half a second later, a click belongs to a double click.
        User.ClickAt(position, pause: 0.4f);
        // The list moves up after the first click, so another point's button now lies under the
        // cursor. Counted as a separate click, this one would delete x = 2 as well.
        User.ClickAt(position);
        Assert.Equal([0, 2, 3, 4], curve.Points.Select(point => point.Position.x));

        // By now the double click is over, so this click counts on its own and deletes x = 2,
        // which had moved up.
        User.ClickAt(position);
        Assert.Equal([0, 3, 4], curve.Points.Select(point => point.Position.x));
    }

    [Fact]
    public void A_preset_can_be_reversed_and_is_applied_once()
    {
        // A circle of diameter 2. Reversed, it begins downwards.
        User.Click(field.GetComponentInChildren<PlotBezier>()!);
        User.Click(GoogleIcons.list);
        User.Click("CIRCLE_XY_2");
        User.Click(Reverse);
        // Neither picking the preset nor reversing it is reported. The check mark then reports the
        // result once, with both steps in it.
        Assert.Empty(reports);
        User.Click(GoogleIcons.check);

        var curve = Assert.Single(reports);
        Vector3[] positions = [new(0, 0, 0), new(1, -1, 0), new(2, 0, 0), new(1, 1, 0), new(0, 0, 0)];
        Assert.Equal(positions, curve.Points.Select(point => point.Position));
        Assert.Equal(new Vector3(0, -0.56f, 0), curve[0].Handle2); // 0.28 of the diameter makes it round.
        // The circle is closed by its last point lying on its first, not by the flag.
        Assert.False(curve.close);
        Assert.Equal(curve, field.Value);
    }

    [Fact]
    public void Typing_keeps_the_bank_and_reversing_turns_it_round()
    {
        // Moves the ramp's first point, which is banked by 30 degrees, from x = 0 to x = 9.
        User.Click(field.GetComponentInChildren<PlotBezier>()!);
        User.Fill(User.FindBeside<InputBox>("POSITION"), "9");
        User.Click(Reverse);
        User.Click(GoogleIcons.check);

        // Before reversing, the points are (9, 30) and (2, 0). Reversing swaps their order and
        // negates the bank, since left and right change places when the curve runs the other way.
        Assert.Equal([(2, 0), (9, -30)], field.Value.Points.Select(point => (point.Position.x, point.NormalRotation)));
    }

    [Fact]
    public void A_click_beside_the_dialog_discards_its_edits()
    {
        User.Click(field.GetComponentInChildren<PlotBezier>()!);
        User.Fill(User.FindBeside<InputBox>("POSITION"), "9");
        User.Click(Reverse);
        User.ClickBackground();

        Assert.False(User.Sees("EDIT CURVE"));
        // The dialog must work on a copy. Otherwise the field's curve would have changed here
        // without any report.
        Assert.Empty(reports);
        Assert.Equal(Ramp, field.Value);
    }

    [Fact]
    public void The_twenty_presets_have_their_names()
    {
        var names = CurvePresets.Presets.Select(preset => $"{preset}").ToList();

        Assert.Equal(20, names.Distinct().Count());
        // The spelling matters: EveryAttributeTests finds the last of these presets by its text,
        // in capitals.
        Assert.Equal(["Circle_xy_.125", "Circle_xy_1", "Circle_xz_2", "Half Circle Botom"], [names[0], names[3], names[9], names[15]]);
    }

    /// <summary>
    /// Closing adds one quadrant: 3 closed quadrants make (3 + 1) / 4 = 1 turn, while 2 open ones
    /// make 0.5. With -1 and closing, nothing is left, and the length is 0.
    /// </summary>
    [Theory]
    [InlineData(3, false, true, 1)]
    [InlineData(3, true, true, 1)]
    [InlineData(2, true, false, 0.5f)]
    [InlineData(6, false, false, 1.5f)]
    [InlineData(-1, false, true, 0)]
    public void A_circle_is_round_and_as_long_as_its_turns(int quadrants, bool reverse, bool closed, float turns)
    {
        var curve = CircleCurveFactory.Build(new CircleSettings { Quandrants = quadrants, Radius = 4, Reverse = reverse, Closed = closed });

        Assert.Equal(turns * 4 * MathF.Tau, curve.length, 0.02f);
        Assert.All(curve.Outline(8), point => Assert.Equal(4, point.Length, 0.01f));
        // A circle starts at (4, 0, 0). Reversed, that point comes last, at the index equal to the
        // number of quadrants, such as 2 for half a turn.
        if (turns > 0) Assert.Equal(new Vector3(4, 0, 0), curve[reverse ? quadrants : 0].Position);
    }
}
