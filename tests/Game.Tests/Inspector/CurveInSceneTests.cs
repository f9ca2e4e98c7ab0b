/*
 * Edits the curve of a slide directly in the scene, where each curve point is an object that can
 * be selected, moved and turned. Show places the slide, gives it a curve and makes the points
 * appear, and Select picks a point, one of its handles or the slide itself. After a change, most
 * tests step the host so that the moved objects are written back to the curve, and then compare
 * its points. The comparisons are mostly exact, so a value that is merely rounded or wrapped on
 * the way counts as a change.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Inspector;
using Rollendra.Game.Procedural;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Inspector;

public sealed class CurveInSceneTests : InspectorTest
{
    /// <summary>
    /// A section 4 long whose handles are zero, so that lengths and cuts are easy to calculate.
    /// </summary>
    private static readonly BezierPoint[] straight = [new(Vector3.Zero), new(new Vector3(4, 0, 0))];

    /// <summary>A roll beyond half a turn, a kink, and a handle that points straight up.</summary>
    private static readonly BezierPoint[] awkward =
    [
        new(Vector3.Zero, default, new Vector3(0, 0, 2.123457f), NormalRotation: 200),
        new(new Vector3(3, 1, 5), new Vector3(0, 0, -3), new Vector3(1, 0.5f, 0), -30, BezierPoint.HandleTypeEnum.Broken),
        new(new Vector3(7, -4, 5), new Vector3(0, 2, 0), NormalRotation: 45),
    ];

    /// <summary>
    /// Set by Show. It has to be looked up again after a level is reopened, because reopening
    /// builds new objects.
    /// </summary>
    private SceneObject slide = null!;

    private BezierCurve Curve => slide.GetComponent<ProceduralEasySlide>()!.Curve;

    /// <summary>
    /// The points exist just while the curve is shown. The list is read anew each time, since
    /// inserting, deleting and reversing change which objects belong to it.
    /// </summary>
    private List<BezierPointGizmo> Points => slide.GetComponentInChildren<CurveInGameEditor>()!.Points;

    [Fact]
    public void Showing_the_curve_of_a_turned_and_stretched_block_changes_nothing()
    {
        Show(awkward);
        var transform = slide.GetComponent<TransformFragment>()!;
        transform.Rotation.Value = new Vector3(20, 130, 10);
        transform.Scale.Value = new Vector3(2, 2, 3);
        // Points and handles are stored relative to the block, and a handle relative to its point.
        // So both are added before the block's rotation and scale apply.
        Assert.True(Points[1].HandlerB.Position == slide.Transform.TransformPoint(awkward[1].Position + awkward[1].Handle2));

        Select(Points[1].HandlerA);
        // Back to the slide, whose rows offer the button that hides the curve.
        Select(slide.Transform);
        User.Click("HIDE CURVE");

        // Writing the objects' positions and angles back without an edit would round 2.123457 or
        // turn a roll of 200 into -160. So looking at a curve must not write to it.
        Assert.Equal(awkward, Curve.Points);
        Assert.Empty(slide.GetComponentsInChildren<BezierPointGizmo>());
    }

    [Fact]
    public void Dragging_a_point_rebuilds_the_mesh_and_saves_only_the_curve()
    {
        Show(awkward);
        Builder.tools.FocusSelection();
        // Lets focusing finish before clicks depend on where the points appear on the screen.
        Editor.Host.Step(1f);
        var mesh = slide.GetComponentInChildren<MeshFilter>()!.Mesh;

        // The points can be clicked, also after the slide was selected again.
        Editor.Click(Points[0].Transform.Position);
        Assert.Same(Points[0].SceneObject, Editor.Selected);
        Select(slide.Transform);
        Editor.Click(Points[1].Transform.Position);
        Editor.Drag(Builder.tools.HandlePositions()["Y"], new Vector2(0, 80));

        var edited = Curve.Points;
        Assert.NotEqual(awkward[1].Position, edited[1].Position);
        // How far 80 pixels move the point depends on the view, so the new position is taken from
        // the result. The rest of the point and its neighbours must be unchanged.
        Assert.Equal([awkward[0], awkward[1] with { Position = edited[1].Position }, awkward[2]], edited);
        Assert.NotSame(mesh, slide.GetComponentInChildren<MeshFilter>()!.Mesh);

        // The objects with which the curve is edited aren't saved.
        Editor.SaveAndReopen();
        slide = Editor.Find("Slide");
        Assert.Equal(edited, Curve.Points);
        Assert.DoesNotContain("Curve Editor", File.ReadAllText(Editor.BlockFile));
    }

    /// <summary>
    /// The turn is added to the stored roll and not read from the object's angles: 200 + 45 stays
    /// 245 instead of becoming -115.
    /// </summary>
    [Theory]
    [InlineData(0, 200 + 45)]
    [InlineData(1, -30 + 45)]
    [InlineData(2, 45 + 45)]
    public void Turning_a_point_adds_to_its_roll_and_keeps_its_handles(int index, float expectedRoll)
    {
        Show(awkward);

        Points[index].Transform.LocalRotation *= Quaternion.AngleAxis(45, Vector3.Forward);
        // The object was turned directly, without a tool, and the step lets the curve take that
        // over.
        Editor.Host.Step(0.1f);

        Assert.Equal(awkward[index] with { NormalRotation = expectedRoll }, Curve[index]);
    }

    /// <summary>
    /// The moved handle (3, 4, 0) is 5 long, and the other one was (0, 0, -3), which is 3 long.
    /// ALIGN gives -(3, 4, 0) * 3 / 5 = (-1.8, -2.4, 0).
    /// </summary>
    [Theory]
    [InlineData("NONE", 0, 0, -3)] // as before
    [InlineData("ALIGN", -1.8f, -2.4f, 0)] // opposite, but still 3 long
    [InlineData("MIRROR", -3, -4, 0)] // opposite
    public void The_other_handle_follows_as_chosen(string mode, float x, float y, float z)
    {
        var moved = new Vector3(3, 4, 0);
        Show(awkward);
        Select(Points[1]);
        User.Click(mode);
        Select(Points[1].HandlerB);
        // Choosing a mode changes no handle yet, even though these two don't lie opposite each
        // other. The mode takes effect when one is moved.
        Assert.Equal(awkward, Curve.Points);

        Points[1].HandlerB.Position = slide.Transform.TransformPoint(awkward[1].Position + moved);
        Editor.Host.Step(0.1f);

        Assert.True(Curve[1].Handle2 == moved);
        Assert.True(Curve[1].Handle1 == new Vector3(x, y, z));
    }

    [Theory, InlineData("NONE"), InlineData("ALIGN"), InlineData("MIRROR")]
    public void Undoing_the_drag_of_a_handle_restores_both_handles(string mode)
    {
        Show(awkward);
        Select(Points[1]);
        User.Click(mode);
        Select(Points[1].HandlerB);
        Builder.tools.FocusSelection();
        Editor.Drag(Builder.tools.HandlePositions()["Y"], new Vector2(0, 80));
        Editor.Host.Step(0.1f);
        Assert.NotEqual(awkward, Curve.Points);

        // Pressed once. With ALIGN and MIRROR the drag moved two handles, and one step back has to
        // restore them together.
        Editor.Press(KeyCode.LeftControl, KeyCode.Z);
        Editor.Host.Step(0.1f);
        Assert.Equal(awkward, Curve.Points);
    }

    [Fact]
    public void Points_can_be_inserted_and_deleted_until_two_are_left()
    {
        Show(straight);
        Select(Points[0]);

        // A new point is selected.
        User.Click("CUT AFTER");
        // Halving the controls 0, 0, 4, 4 gives 0, 2, 4, then 1 and 3, then 2. So the new point
        // lies at 2 with handles of -1 and 1, and the outer handles stay zero.
        Assert.Equal(new BezierPoint(new Vector3(2, 0, 0), new Vector3(-1, 0, 0), new Vector3(1, 0, 0)), Curve[1]);
        Assert.Equal(4, Curve.length, 0.001f);

        // Adds a copy of the selected point.
        User.Click("ADD BEFORE");
        // The copy goes before the point at x = 2 and becomes the selected one, so it has index 1.
        Assert.Equal([0, 2, 2, 4], Curve.Points.Select(point => point.Position.x));
        Assert.Same(Points[1].SceneObject, Editor.Selected);

        // The third deletion does nothing, because two points are left.
        User.Click("DELETE");
        // The click above left x = 0, 2 and 4. The first pass removes the middle, and the second
        // finds two points and must leave them.
        for (var i = 0; i < 2; i++)
        {
            Select(Points[1]);
            User.Press(KeyCode.Delete);
        }

        // Equal again because cutting left the outer points' handles at zero.
        Assert.Equal(straight, Curve.Points);
    }

    [Fact]
    public void A_loop_has_a_point_before_its_first_and_can_be_reversed()
    {
        Show(awkward);
        Select(Points[0]);

        User.Click(FindButton(Panel, GoogleIcons.chevron_left));
        // Without a loop nothing comes before the first point, so the selection stays. With a
        // loop, the same button leads to the last point.
        Assert.Same(Points[0].SceneObject, Editor.Selected);
        User.Click(User.FindBeside<SwitchToggle>("LOOP"));
        User.Click(FindButton(Panel, GoogleIcons.chevron_left));
        Assert.Same(Points[2].SceneObject, Editor.Selected);

        // Seen in the other direction, a roll has the opposite sign.
        User.Click("REVERSE");
        Assert.True(Curve.close);
        var reversed = new BezierCurve(awkward).Reverse().Points;
        // BezierCurve.Reverse keeps the sign of the roll, so the expected points are negated here,
        // as the button does it.
        Assert.Equal(reversed.Select(point => point with { NormalRotation = -point.NormalRotation }), Curve.Points);
    }

    [Fact]
    public void A_banked_track_keeps_its_shape_when_it_is_reversed_or_cut()
    {
        Show([new(Vector3.Zero, NormalRotation: 30), new(new Vector3(0, 0, 4), NormalRotation: 30)]);
        Select(Points[0]);
        var before = Corners();

        User.Click("REVERSE");
        // Reversing may reorder the corners, so each one is searched for among the old ones
        // instead of being compared by index.
        Assert.All(Corners(), corner => Assert.Contains(before, old => Vector3.Distance(old, corner) < 0.02f));
        User.Click("CUT BEFORE");
        // The point added by the cut takes its roll from its two neighbours, which have had -30
        // since the reversal.
        Assert.Equal([-30, -30, -30], Curve.Points.Select(point => point.NormalRotation));

        Vector3[] Corners() => [.. slide.GetComponentInChildren<MeshFilter>()!.Mesh!.Vertices];
    }

    [Fact]
    public void Deleting_the_section_of_a_curve_removes_its_points()
    {
        Show(straight);
        // Kept from before the deletion, as the row through which it is found goes away with the
        // section.
        var fragment = Row("CURVE").Fragment;
        var title = fragment.ShowName!.SplitPascalCase().ToUpperInvariant();
        ChooseOption(Section(title), "DELETE");

        Assert.False(((Component)fragment).IsAlive);
        Assert.Empty(slide.GetComponentsInChildren<BezierPointGizmo>());
    }

    [Fact]
    public void Making_a_circle_replaces_the_shown_points()
    {
        Show(straight);

        ChooseOption(Row("CURVE").Label, "CIRCLE");
        User.Fill(User.FindBeside<InputBox>("RADIUS"), "4");
        User.Click(SceneManager.Find<Dialog>()!.Actions[0]);

        Assert.True(Curve.close);
        Assert.Equal(4 * MathF.Tau, Curve.length, 0.02f);
        // The objects in the scene have to belong to the new circle. Left over from the straight
        // curve, they would edit points that are gone.
        Assert.Equal(Curve.Points, Points.Select(gizmo => gizmo.Point));
    }

    [Fact]
    public void Paths_are_shown_again_when_the_edited_block_is_deleted()
    {
        var path = Editor.Place("Saw").GetComponent<BuilderRenderPath>()!;
        Show(straight);
        // The saw's path is hidden while a curve is being edited. Deleting the slide, which is
        // still selected, ends the editing without the button that hides the curve.
        Assert.False(path.line.Active);

        Builder.DeletePrefab();
        Editor.Host.Step(0.1f);

        Assert.True(path.line.Active);
    }

    private void Show(BezierPoint[] points)
    {
        // Placing the slide also selects it, which the row and the button below depend on. The
        // curve is set before it is shown, so the points are created from it.
        slide = Editor.Place("EasySlide", "Slide");
        Editor.Host.Step(0.1f);
        Row("CURVE").Value = new BezierCurve(points);
        User.Click("SHOW CURVE");
    }

    private void Select(Component part)
    {
        // Sets the selection directly, so it also works for parts that can't be clicked from the
        // present view. The step lets the panel and the points follow.
        Builder.SelectedPrefab.Value = part.SceneObject;
        Editor.Host.Step(0.1f);
    }
}
