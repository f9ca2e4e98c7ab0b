/*
 * Drives the inspector panel of the level editor with simulated clicks, typing and drags, then
 * checks the selected block, the panel's rows and the stored attributes. The panel follows the
 * selection, so a test first places or selects a block and then looks up rows and buttons by
 * caption or icon. Where a value is to be refused, LoggedErrors.Expect comes before the action,
 * and the mark on the row is a separate check. The tests of groups share one path: fill a
 * container, turn it into a group, which also opens it, expose a value inside, save, and return to
 * the level with LoadPrevious.
 */
using Rollendra.Engine.Editing;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Editor;
using Rollendra.Game.Inspector;
using Rollendra.Game.Tests.Editor;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Inspector;

public sealed class InspectorPanelTests : InspectorTest
{
    /// <summary>
    /// Constants rather than properties, because the InlineData attributes below need values known
    /// at compile time.
    /// </summary>
    private const string AddBehaviour = GoogleIcons.list, Unpack = GoogleIcons.remove;
    private const string Open = GoogleIcons.edit, MakeCard = GoogleIcons.add;

    /// <summary>
    /// Finds the header as the parent of the button for adding behaviours, so that button has to be
    /// there for every selection checked. The list is built anew on each access and keeps the order
    /// of the buttons, which the comparisons rely on.
    /// </summary>
    private static IEnumerable<string?> HeaderButtons => FindButton(Panel, AddBehaviour).Transform.Parent!
        .GetComponentsInChildren<OldButton>().Select(button => button.Icon);

    [Fact]
    public void The_header_has_the_buttons_that_fit_the_selection()
    {
        string[] always = [AddBehaviour, GoogleIcons.content_copy, GoogleIcons.delete];
        Editor.Select("Block");
        Assert.Equal([.. always, MakeCard], HeaderButtons);

        // A group of the game itself can be unpacked, but not changed.
        Editor.Place("internal_Turnstile", "Mill");
        Assert.Equal([.. always, Open, Unpack], HeaderButtons);
        Assert.False(FindButton(Panel, Open).IsInteractable);
        // The spot is kept because the button is gone after the first click, and the second click
        // has to land at exactly the same place.
        var position = User.ScrollIntoReach(FindButton(Panel, Unpack));
        User.ClickAt(position);
        Assert.Equal([.. always, MakeCard], HeaderButtons);

        // No other button has moved there, so a later click does nothing.
        Editor.Host.Step(2);
        User.ClickAt(position);
        Assert.Equal("Mill", Editor.Selected!.Name);

        // The new container is still empty, so the header offers neither making a group nor
        // opening or unpacking one.
        Builder.CreateContainer();
        Assert.Equal(always, HeaderButtons);

        // Without a selection the panel is only made transparent and still exists. Its buttons
        // must therefore be checked too, as an invisible delete button could otherwise still be
        // pressed.
        Builder.SelectedPrefab.Value = null;
        Assert.Equal(0, Panel.GetComponent<CanvasGroup>()!.Alpha);
        Assert.False(FindButton(Panel, GoogleIcons.delete).IsInteractable);
    }

    /// <summary>
    /// The block is placed while the container "Own" is selected and so becomes its content.
    /// CreateBlock turns "Own" into a group and opens it, and LoadPrevious goes back to the level,
    /// where "Own" has to be selected again to show the buttons for opening and unpacking.
    /// </summary>
    [Theory]
    [InlineData(Unpack)]
    [InlineData(Open)]
    public void Repeated_clicks_do_not_press_the_button_that_appears_there(string icon)
    {
        Builder.CreateContainer();
        Editor.Selected!.Name = "Own";
        Editor.Place("Block");
        Editor.Select("Own");
        Builder.CreateBlock();
        Builder.LoadPrevious();
        Editor.Select("Own");

        // The replacing button would make a second group.
        var position = User.ScrollIntoReach(FindButton(Panel, icon));
        // With Unpack, the first click leaves a plain container, whose button for making a group
        // may now be under the pointer for the other two clicks.
        for (var click = 0; click < 3; click++) User.ClickAt(position, pause: 0.4f);
        Assert.NotNull(Editor.Selected); // Nothing was deleted either.
        // Each group has a folder of its own in "blocks". The one folder is that of "Own", and a
        // second would mean that a further click made another group.
        Assert.Single(Directory.GetDirectories(Path.Combine(Builder.Level!.Path!, "blocks")));
    }

    [Theory]
    [InlineData("Fan")]
    [InlineData("Catapult")]
    [InlineData("Light")]
    [InlineData("BowlingBall")]
    public void Later_pictures_of_a_block_are_taken_from_the_same_distance(string id)
    {
        // A new block lands where the selected one is. The inspector takes its first picture at once.
        Editor.Select("Block").Transform.Position = new Vector3(50, 0, 0);
        var camera = SceneManager.Find<BlockPortrait>()!;
        var block = Editor.Place(id);
        // Distance() reads the camera where it is now, so the first value must be taken before the
        // steps and the second picture move it.
        var firstDistance = Distance();
        Editor.Host.Step(0.5f);

        // Taking a picture moves the camera. The picture itself isn't needed.
        EngineObject.DestroyNow(camera.Take(block, 100, 100));
        // The block is at x = 50, so a camera left near the origin would exceed the limit of 30.
        // Without this check, two equally wrong distances would pass the comparison below.
        Assert.InRange(Distance(), 0, 30);
        Assert.Equal(firstDistance, Distance(), 0.1f);

        float Distance() => Vector3.Distance(camera.Transform.Position, block.Transform.Position);
    }

    [Fact]
    public void Typing_a_name_renames_the_block_in_the_hierarchy()
    {
        var block = Editor.Select("Block");
        // Counted before typing, so that a block added or deleted by a letter such as "d" would
        // show up in the comparison at the end.
        var count = Builder.AllPrefabs.Count;
        User.Fill(Panel.GetComponentInChildren<InputBox>()!, "dead end");
        Assert.Equal("dead end", block.Name);
        Assert.Contains(BuilderUi.Instance.hierarchy.GetComponentsInChildren<Label>(), label => label.Text == "dead end");
        Assert.Equal(count, Builder.AllPrefabs.Count); // The letters weren't taken for shortcuts.
    }

    [Fact]
    public void A_drag_moves_in_the_chosen_steps_and_updates_its_row()
    {
        var block = Editor.Place("Block");
        User.Click(FindButton(Panel, GoogleIcons.settings));
        User.Fill(SceneManager.Find<SnappingSettings>()!.GetComponentInChildren<InputBox>()!, "2");
        User.Click("CLOSE");
        // The step is typed once but checked on the scaling gizmo, while the drag below uses a
        // position handle. Together they show that one setting reaches both.
        Assert.Equal(2, Builder.tools.Gizmo(GizmoKind.VolumeScale).Step);

        Editor.Drag(Builder.tools.HandlePositions()["X"], new Vector2(250, -150));
        var x = block.Transform.LocalPosition.x;
        // The check for 0 is needed because 0 % 2 is 0 as well, so a drag that missed the handle
        // would otherwise pass. An x of 4 passes, 3 or 2.5 does not.
        Assert.True(x != 0 && x % 2 == 0, $"{x}");
        Assert.Equal(x, Box("POSITION").Value.ToFloat());
    }

    /// <summary>
    /// Snapping is on at the start, so the first click switches it off and the second on again.
    /// Values written straight into the fragment aren't aligned by themselves: the position is
    /// still 1.3 after the first click.
    /// </summary>
    [Fact]
    public void Switching_snapping_on_aligns_the_block_but_never_flattens_it()
    {
        var transform = Editor.Place("Block").GetComponent<TransformFragment>()!;
        var toggle = Panel.GetComponentInChildren<IconToggle>()!;
        transform.Position.Value = new Vector3(1.3f, 0, 0);
        transform.Rotation.Value = new Vector3(0, 50, 0);
        transform.Scale.Value = new Vector3(2.2f, 0.1f, 1);

        User.Click(toggle);
        Assert.False(Builder.tools.Gizmo(GizmoKind.Rotation).ForceSnap);
        Assert.Equal(1.3f, transform.Position.Value.x);

        User.Click(toggle);
        // Switching on rounds what is already there: 1.3 becomes 1.5, 50 degrees become 45 and a
        // scale of 2.2 becomes 2. The scale of 0.1 would be rounded to 0 and make the block flat,
        // so it stays as it is.
        Assert.Equal(new Vector3(1.5f, 0, 0), transform.Position.Value);
        Assert.Equal(new Vector3(0, 45, 0), transform.Rotation.Value);
        Assert.Equal(new Vector3(2, 0.1f, 1), transform.Scale.Value);
    }

    [Fact]
    public void Switching_snapping_on_moves_no_block_that_is_not_selected()
    {
        var block = Editor.Place("Block");
        block.Transform.LocalPosition = new Vector3(1.3f, 0, 0);
        // The point is a child of the block but has no Block component itself. Code that looked
        // upwards from the selection for something to align would find the block, which isn't
        // selected.
        var point = new SceneObject("Point", block.Transform);
        point.AddComponent<GameObjectEditorHandler>().Selecatable = true;
        Builder.SelectedPrefab.Value = point;

        // Two clicks, because snapping is on at first and only switching it on aligns anything.
        User.Click(Panel.GetComponentInChildren<IconToggle>()!);
        User.Click(Panel.GetComponentInChildren<IconToggle>()!);
        Assert.Equal(1.3f, block.Transform.LocalPosition.x);
    }

    [Theory]
    [InlineData("Block")]
    [InlineData("Base")]
    public void An_added_movement_is_stored_but_does_not_run_and_can_be_deleted(string name)
    {
        // The plate has to exist before the picker of "START" is opened, as its triggers are the
        // entries picked there. Placing it also selects it, hence the selection by name
        // afterwards.
        Editor.Place("Trigger", "Plate");
        Editor.Select(name);
        AddFragment("move");
        User.Fill(Box("DISTANCE", 1), "3");
        Pick(Row("EASE"), "IN OUT QUAD");

        // Starts by one of the plate's triggers, such as "PLATE - ON ENTER".
        User.Click(Row("START").GetComponentInChildren<PickerField>()!);
        User.Click(User.Texts.First(text => text.StartsWith("PLATE - ")));

        // The movement has a distance by now, so a movement that ran in the editor would change
        // this position during the step.
        var position = Editor.Selected!.Transform.Position;
        Editor.Host.Step(1);
        Assert.Equal(position, Editor.Selected.Transform.Position);

        Editor.SaveAndReopen();
        // Reopening loads the level again, so the block must be looked up anew instead of using
        // one from before.
        var block = Editor.Select(name);
        // The key is made of the fragment's name, its number and the attribute's name. What is
        // stored is "InOutQuad", not the caption "IN OUT QUAD" from the picker.
        Assert.Equal("InOutQuad", Stored(block, "move_0_ease"));
        Assert.StartsWith("PLATE - ", Row("START").GetComponentInChildren<PickerField>()!.Face.Text);

        User.Click(FindButton(Row("START"), GoogleIcons.clear));
        Assert.Null(Row("START").Label.Error);
        // A cleared reference leaves no entry at all, and Stored returns null for a missing key.
        Assert.Null(Stored(block, "move_0_start"));

        ChooseOption(Section("MOVE"), "DELETE");
        Assert.False(User.Sees("MOVE"));
        Assert.Null(Stored(block, "move_0_ease"));
    }

    [Fact]
    public void A_section_is_pasted_by_names_and_a_row_into_any_row_of_its_kind()
    {
        Editor.Place("Block", "Source").GetComponent<TransformFragment>()!.Position.Value = new Vector3(4, 5, 6);
        ChooseOption(Row("SCALE").Label, "PASTE VALUES"); // Nothing was copied yet.

        // A copied row doesn't replace a copied section.
        ChooseOption(Section("TRANSFORM"), "COPY VALUES");
        ChooseOption(Row("POSITION").Label, "COPY VALUES");

        var other = Editor.Select("Block").Transform;
        ChooseOption(Section("TRANSFORM"), "PASTE VALUES");
        Assert.Equal(new Vector3(4, 5, 6), other.LocalPosition);
        // Both rows hold a vector, so the copied position (4, 5, 6) is accepted as a scale.
        ChooseOption(Row("SCALE").Label, "PASTE VALUES");
        Assert.Equal(new Vector3(4, 5, 6), other.LocalScale);
        Assert.Equal("6", Box("SCALE", 2).Value);

        // The clipboard still holds a vector, but "HEIGHT" takes a single number. The paste is
        // refused, the row is marked and its 1 stays.
        LoggedErrors.Expect("of another kind");
        ChooseOption(Row("HEIGHT").Label, "PASTE VALUES");
        Assert.NotNull(Row("HEIGHT").Label.Error);
        Assert.Equal("1", Box("HEIGHT").Value);
    }

    [Theory]
    [InlineData("SpeedStrip")]
    [InlineData("BoxCurve")]
    public void A_row_takes_only_values_of_its_own_kind(string id)
    {
        LoggedErrors.Expect("of another kind");
        Editor.Place(id);
        // Rows that save null have nothing to copy and are left out as sources, but still serve as
        // targets below.
        foreach (var from in Rows.Where(row => row.Fragment.Save(row.Attribute) is not null))
        {
            AttributeClipboard.Copy(from);
            foreach (var to in Rows.Where(row => KindOf(row) != KindOf(from)))
            {
                // The saved form is compared rather than only the result of Paste, so a paste that
                // reports failure after writing something is noticed as well.
                var before = to.Fragment.Save(to.Attribute);
                Assert.False(AttributeClipboard.Paste(to));
                Assert.Equal(before, to.Fragment.Save(to.Attribute));
            }
        }

        // Whole and decimal numbers count as one kind. Pairs of them are therefore skipped instead
        // of being expected to fail.
        static Type KindOf(AttributeRow row) => row.ValueType == typeof(int) ? typeof(float) : row.ValueType;
    }

    [Fact]
    public void Pasting_a_section_leaves_out_references_to_deleted_blocks()
    {
        var finish = Editor.Place("Finish");
        Editor.Place("Teleport");
        Row("DESTINATION").Value = finish;
        User.Fill(Box("EXIT FORCE", 1), "7");
        // The whole section is copied while its destination still exists. Only then is the finish
        // deleted, which leaves the copied reference without a target.
        AttributeClipboard.Copy(Row("DESTINATION").Fragment);
        Editor.Select("Finish");
        Builder.DeletePrefab();

        var start = Editor.Select("Start");
        Editor.Place("Teleport");
        Row("DESTINATION").Value = start;
        // The paste succeeds although one value is left out: the force becomes 7, while the
        // destination stays at the start block set just before.
        Assert.True(AttributeClipboard.Paste(Rows.Where(row => row.Fragment == Row("DESTINATION").Fragment)));
        Assert.Equal((start, "7"), (Row("DESTINATION").Value, Box("EXIT FORCE", 1).Value));
    }

    [Fact]
    public void Options_can_be_pasted_where_at_least_one_of_them_exists()
    {
        // A cone has only two of the sides of a block.
        Editor.Place("Block");
        AttributeClipboard.Copy(Row("RENDER SIDES"));
        Editor.Place("Cone");
        Assert.True(AttributeClipboard.Paste(Row("RENDER SIDES")));

        Editor.Place("EasySlide");
        // None of the copied sides is an option of "WRAPPING", so here the paste is refused as a
        // whole.
        LoggedErrors.Expect("of another kind");
        Assert.False(AttributeClipboard.Paste(Row("WRAPPING")));
    }

    [Fact]
    public void If_one_value_of_a_section_is_refused_none_is_pasted()
    {
        // The higher limit applies to this source only. It lets 42 be typed here, while the target
        // below keeps its limit of 8 and has to refuse it.
        Editor.Place("Block").AddComponent<Picky>().maxLegs = 100;
        // The panel was filled when the block was placed, before this fragment was added.
        // Selecting again makes it show the new rows.
        Panel.Select();
        User.Fill(Box("ARMS"), "7");
        User.Fill(Box("LEGS"), "42");
        ChooseOption(Section("PICKY"), "COPY VALUES");

        Editor.Place("Block").AddComponent<Picky>();
        Panel.Select();
        LoggedErrors.Expect("Too many");
        ChooseOption(Section("PICKY"), "PASTE VALUES");
        // The 7 for "ARMS" would be valid and comes first, yet it isn't kept once "LEGS" refuses
        // 42. Writing row by row until the first failure would leave "7" here.
        Assert.Equal(("2", "4"), (Box("ARMS").Value, Box("LEGS").Value)); // as in every new block
        Assert.NotNull(Row("LEGS").Label.Error);
    }

    [Fact]
    public void A_refused_value_marks_its_row_until_the_next_valid_input()
    {
        var block = Editor.Place("Block");
        block.AddComponent<Picky>();
        Panel.Select();

        LoggedErrors.Expect("Too many");
        User.Fill(Box("LEGS"), "9");
        Assert.Equal([Row("LEGS")], Rows.Where(row => row.Label.Error is not null));
        User.Click(FindButton(Row("LEGS"), GoogleIcons.error));
        Assert.True(User.Sees("ERROR") && User.Sees("TOO MANY"));
        User.ClickBackground();
        // The box goes back from the typed 9 to the 4 that the fragment still holds.
        Assert.Equal("4", Box("LEGS").Value);

        // The valid input goes into a different row on purpose: it must clear the mark on "LEGS"
        // too.
        User.Fill(Box("POSITION"), "1");
        Assert.Null(Row("LEGS").Label.Error);
        Assert.DoesNotContain(Row("LEGS").GetComponentsInChildren<OldButton>(), key => key.Icon == GoogleIcons.error);
    }

    [Fact]
    public void Showing_advanced_rows_is_remembered_for_the_next_block()
    {
        Editor.Place("Rail");
        // The row object is kept over the switch, so the check afterwards also requires that the
        // same row is shown, not a newly built one.
        var hidden = Rows.First(row => row.Has(AttributeModifier.Advanced));
        Assert.False(hidden.SceneObject.Active);
        User.Click("BASIC");
        User.Click("ADVANCED");
        Assert.True(hidden.SceneObject.Active);

        Editor.Place("Rail");
        Assert.All(Rows, row => Assert.True(row.SceneObject.Active));
    }

    [Fact]
    public void An_exposed_value_of_a_group_can_set_two_of_its_blocks()
    {
        // Makes a group of a start and of a container with two blocks, and opens it.
        var outer = PlaceContainer("Pair");
        Builder.CreateContainer();
        Editor.Selected!.Name = "Inner";
        Editor.Place("Block", "Left");
        Editor.Place("Block", "Right");
        // The outer container is selected again so that the start lands in it and not in "Inner".
        Builder.SelectedPrefab.Value = outer;
        Editor.Place("Start");
        MakeAndOpenGroup(outer);

        // Exposes the scale of the left block as "Size".
        Editor.Select("Inner");
        AddFragment("expose");
        User.Click("EDIT");
        User.Click(GoogleIcons.add);
        User.Click("Left - transform - Scale");
        User.Type("Size");
        User.Press(KeyCode.Enter);

        // Adds that of the right block, so that "Size" sets 2 values instead of 1. Materials aren't offered for it.
        User.DoubleClick("SIZE 1");
        User.Click(GoogleIcons.add);
        Assert.DoesNotContain(User.Texts, text => text.EndsWith("Materials"));
        User.Click("Right - transform - Scale");
        // Two dialogs are open, one on top of the other. The first confirmation closes the one for
        // "Size", which brings back the list with its new count, and the second closes that list.
        Confirm();
        User.Find("SIZE 2");
        Confirm();

        // The group has to be saved before it is left, so that its copy in the level gets the
        // exposed value.
        Builder.SaveLevel();
        Builder.LoadPrevious();
        Editor.Select("Pair");
        User.Fill(Box("SIZE"), "7");
        Editor.SaveAndReopen();
        // The group also contains a start and the containers, so only blocks with the ID "Block"
        // are compared. Both must have taken the 7, which went into the x box.
        var blocks = Editor.Find("Pair").GetComponentsInChildren<Block>().Where(block => block.ID == "Block");
        Assert.Equal([7, 7], blocks.Select(block => block.Transform.LocalScale.x));
    }

    [Fact]
    public void An_exposed_reference_says_that_it_leads_into_the_group()
    {
        PlaceContainer("Pair");
        var landing = Editor.Place("Block", "Landing");
        // The reference is set by its stored key instead of through the picker, while both blocks
        // are still in a plain container.
        EditorRun.Attribute(Editor.Place("Teleport", "Door"), "teleport_0_destination").Value = landing;
        Editor.Select("Pair");
        Builder.CreateBlock();
        ExposeAndReturn("Door", "Door - teleport - Destination", "Goal");

        Editor.Select("Pair");
        User.Find("INSIDE A GROUP");
        User.Click(FindButton(Panel, GoogleIcons.clear));
        User.Find("NONE");
    }

    [Fact]
    public void A_group_can_expose_a_value_that_an_inner_group_exposes()
    {
        // Each "Pair" exposes the scale of its plank as "Size".
        var pair = PlaceContainer("Pair");
        Editor.Place("Block", "Plank");
        MakeAndOpenGroup(pair);
        ExposeAndReturn("Plank", "Plank - transform - Scale", "Size");

        // The bridge holds two of them, and exposes the "Size" of the far one as "Span".
        var id = Editor.Find("Pair").GetComponent<Block>()!.ID!;
        var bridge = PlaceContainer("Bridge");
        Editor.Place(id, "Near");
        MakeAndOpenGroup(bridge);
        // "Root" stays selected after it is created, so "Far" lands inside it, and "Root" can then
        // expose a value of the block below it.
        PlaceContainer("Root");
        Editor.Place(id, "Far");
        ExposeAndReturn("Root", "Far - connector - Size", "Span");

        // The bridge doesn't take over what the near one exposes.
        Editor.Select("Bridge");
        Assert.DoesNotContain(Rows, row => row.Attribute.Name == "Size");
        User.Fill(Box("SPAN"), "7");
        Editor.SaveAndReopen();
        var planks = Editor.Find("Bridge").GetComponentsInChildren<Block>().Where(block => block.Name == "Plank");
        // "Near" was placed before "Far", so its plank comes first and keeps its scale. Only the
        // plank of "Far" follows "SPAN" through both groups.
        Assert.Equal([false, true], planks.Select(plank => plank.Transform.LocalScale.x == 7));
    }

    [Fact]
    public void All_fields_fit_into_the_narrow_layout_and_the_default_can_be_restored()
    {
        var before = User.CenterOf(Panel);
        User.Click(FindButton(Panel, GoogleIcons.view_quilt));
        User.Click("ALTERNATIVE");
        Assert.NotEqual(before, User.CenterOf(Panel));
        // Measured after the switch, as the panel has moved. A control that reaches beyond this
        // right edge would be cut off or stick out.
        var edge = Neighbours.PixelAreaOf(Panel.Rect()).XMax;
        Assert.All(Panel.GetComponentsInChildren<Selectable>(), control =>
            Assert.True(Neighbours.PixelAreaOf(control.Rect()).XMax <= edge));
        User.Click(FindButton(Panel, GoogleIcons.view_quilt));
        User.Click("DEFAULT");
        Assert.Equal(before, User.CenterOf(Panel));
    }

    private SceneObject PlaceContainer(string name)
    {
        // Clearing the selection first keeps the container from landing in the selected block. It
        // is selected itself afterwards, so the next placed block becomes its content.
        Builder.SelectedPrefab.Value = null;
        Builder.CreateContainer();
        Editor.Selected!.Name = name;
        return Editor.Selected;
    }

    private void MakeAndOpenGroup(SceneObject container)
    {
        Builder.SelectedPrefab.Value = container;
        User.Click(FindButton(Panel, MakeCard));
    }

    /// <summary>In the open group, exposes a block's value under a new name.</summary>
    private void ExposeAndReturn(string block, string value, string name)
    {
        // This block gets the fragment that exposes the value. The value may belong to the block
        // itself or to one inside it.
        Editor.Select(block);
        AddFragment("expose");
        User.Click("EDIT");
        User.Click(GoogleIcons.add);
        User.Click(value);
        User.Type(name);
        User.Press(KeyCode.Enter);
        Confirm();
        Builder.SaveLevel();
        Builder.LoadPrevious();
    }

    /// <summary>
    /// Supplies one attribute that takes any number and one that refuses some, to test what happens
    /// on failing input.
    /// </summary>
    private sealed class Picky : ListedFragment
    {
        /// <summary>
        /// Public so that a test can raise it for a single block.
        /// </summary>
        public int maxLegs = 8;

        private int arms = 2;
        private int legs = 4;

        public override string Name => "picky";

        protected override void Awake()
        {
            AddAttribute("Arms", () => arms, value => arms = value);
            // The exception is thrown before the assignment, so a refused value leaves the old
            // one: with the limit of 8, 9 throws and legs stays 4, while 8 is still accepted.
            AddAttribute("Legs", () => legs, value => legs = value > maxLegs ? throw new ArgumentException("Too many") : value);
        }
    }
}
