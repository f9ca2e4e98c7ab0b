/*
 * Plays keys and mouse movements into a running level editor, then checks the selection, the
 * blocks, the handles and the camera. xUnit creates this class anew for each test, so each one
 * starts with its own EditorRun on a new level, which Dispose cleans up. Handle positions are
 * points on the screen. The tests read them right before a drag, because they depend on the block
 * and the camera at that moment.
 */
using Rollendra.Engine.Editing;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Editor;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

public sealed class ControlTests : IDisposable
{
    private const KeyCode ScaleTool = KeyCode.Q;
    private const KeyCode FaceTool = KeyCode.R;

    /// <summary>Along the X axis on the screen.</summary>
    private static readonly Vector2 alongX = new(60, -40);

    private readonly EditorRun editor = new();

    private EditorTools Tools => editor.Builder.tools;

    private int BlockCount => editor.Builder.AllPrefabs.Count;

    public void Dispose() => editor.Dispose();

    [Fact]
    public void Shortcuts_act_once_with_their_exact_modifiers_and_not_while_typing()
    {
        // A new level has 3 blocks. A held key repeats, but duplicates only once.
        editor.Press(KeyCode.D, KeyCode.D, KeyCode.D);
        Assert.Equal(4, BlockCount);

        // With Shift held, D must not duplicate. The Delete after it counts as typing and must not
        // remove a block. If either acted alone, the count would no longer be 4.
        editor.Press(KeyCode.LeftShift, KeyCode.D);
        Keyboard.TextFieldActive = true;
        editor.Press(KeyCode.Delete);
        // The flag is static, so it would hold back the next shortcut too if it stayed set.
        Keyboard.TextFieldActive = false;
        editor.Host.Step();
        Assert.Equal(4, BlockCount);

        editor.Press(KeyCode.Delete);
        Assert.Equal(3, BlockCount);
        Assert.Null(editor.Selected);
    }

    [Fact]
    public void Tab_selects_no_text_box_after_a_drag_in_the_scene()
    {
        SceneManager.Find<HierarchyView>()!.GetComponentInChildren<SearchBox>()!.Input.Field.Select();
        editor.Press(KeyCode.Enter);
        editor.Drag(Tools.HandlePositions()["X"], alongX);
        // If the search box still had the focus after the drag, Tab would go on to another text
        // box.
        editor.Press(KeyCode.Tab);

        // In a text box, this would delete a letter instead of the block.
        editor.Press(KeyCode.Delete);
        Assert.Null(editor.Selected);
    }

    [Fact]
    public void Stretching_a_block_rebuilds_its_pattern_and_can_be_undone()
    {
        var block = editor.Selected!;
        var pattern = block.GetComponent<MeshFilter>()!.SharedMesh!.Uv;
        editor.Press(ScaleTool);
        editor.Drag(Tools.HandlePositions()["X"], alongX);
        var stretched = block.Transform.LocalScale;
        // Multiples of 0.5 are exact as floats, so the remainder can be compared with 0.
        Assert.True(stretched.x > 4 && stretched.x % 0.5f == 0); // It was 4 wide, and grows in steps.
        Assert.NotEqual(pattern, block.GetComponent<MeshFilter>()!.SharedMesh!.Uv);

        // A single undo must lead back to the saved state, so the whole drag has to count as one
        // change.
        editor.Press(KeyCode.LeftControl, KeyCode.Z);
        Assert.False(editor.Builder.isUnsaveChanged());
        editor.Press(KeyCode.LeftControl, KeyCode.LeftShift, KeyCode.Z);
        Assert.Equal(stretched, block.Transform.LocalScale);
    }

    [Fact]
    public void Dragging_a_face_of_any_template_keeps_the_opposite_face()
    {
        editor.Press(FaceTool);
        // Collects the failures, so that one run names each template and axis that slipped.
        var slipped = new List<string>();
        foreach (var card in editor.Builder.PrefabProvider.AvailablePrefabCards.ToList())
        {
            var block = editor.Place(card.Key);
            // Measures anew on each call, so it follows the box as it is stretched. The handles X,
            // Y and Z pull the upper faces, which leaves the corner Min on the side that must
            // stay.
            float OppositeFace(int axis) => block.Transform.TransformPoint(ObjectBox.Measure(block)!.Value.Min)[axis];
            editor.Host.Step();
            Tools.FocusSelection();
            foreach (var (name, axis) in new[] { ("X", 0), ("Y", 1), ("Z", 2) })
            {
                // A template need not offer all three handles.
                if (!Tools.HandlePositions().TryGetValue(name, out var handle)) continue;
                var before = OppositeFace(axis);

                // On the screen, X points down to the right, and Y and Z point up.
                editor.Drag(handle, new Vector2(70, axis == 0 ? -50 : 70));
                var slip = OppositeFace(axis) - before;
                if (MathF.Abs(slip) > 0.005f) slipped.Add($"{card.Key} {name} {slip}");
            }

            editor.Builder.DeletePrefab();
        }

        Assert.True(slipped.Count == 0, string.Join(", ", slipped));
    }

    [Fact]
    public void A_zone_that_fills_the_view_lets_clicks_through()
    {
        var zone = editor.Place("DeathZone");
        var start = editor.Select("Start");
        Tools.FocusSelection();
        zone.Transform.Position = new Vector3(5, 0, 0);
        editor.Click(new Vector3(5, 0.5f, 0));
        Assert.Same(zone, editor.Selected);

        // The zone now surrounds the start as well, and a click there must reach the start inside
        // it.
        zone.Transform.LocalScale = new Vector3(200, 3, 200);
        editor.Click(start.Transform.Position);
        Assert.Same(start, editor.Selected);

        // A click near the edge of the view, where nothing else is.
        editor.Drag(new Vector2(20, 660), movement: default);
        // Only the zone covers this point. If it caught the click, it would be selected.
        Assert.Null(editor.Selected);
    }

    [Fact]
    public void The_top_view_shows_the_selection_and_hides_the_upright_arrow()
    {
        var start = editor.Select("Start");
        editor.Press(KeyCode.LeftShift, KeyCode.LeftControl, KeyCode.Digit2);
        editor.Host.Step(0.4f);
        // Straight down is -1. The limit allows a tilt of about 0.8 degrees.
        Assert.True(Tools.Camera.Transform.Forward.y < -0.9999f);
        Assert.True(Vector3.Distance(Tools.Camera.Pivot, start.Transform.Position) < 0.6f);
        // No handle that involves Y may be left. The keys are sorted because their own order does
        // not matter.
        Assert.Equal(["All", "X", "XZ", "Z"], Tools.HandlePositions().Keys.Order());
    }
}
