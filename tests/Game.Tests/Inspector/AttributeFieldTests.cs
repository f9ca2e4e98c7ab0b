/*
 * Operates single inspector rows as a user would, by typing, clicking and dragging, and checks
 * both what a row shows and the value behind it. Each test places a block, whose rows the
 * inspector then shows, and finds them by their label through Row and Box. Typing has two stages
 * that the tests tell apart: while a box is being edited it keeps the typed text, and Escape ends
 * the typing and shows the accepted value. Some tests also compare the stored form of an
 * attribute.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Inspector;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Inspector;

public sealed class AttributeFieldTests : InspectorTest
{
    [Fact]
    public void A_typed_angle_stays_as_typed_and_is_normalized_afterwards()
    {
        var block = Editor.Place("Block");
        // Box 1 of the row is the y angle. -45 is stored as -45 + 360 = 315, but the box isn't
        // rewritten yet, since that would disturb whoever is still typing.
        User.Fill(Box("ROTATION", 1), "-45");
        Assert.Equal("-45", Box("ROTATION", 1).Value);
        Assert.Equal(315, block.Transform.LocalEulerAngles.y, 0.01f);

        User.Press(KeyCode.Escape);
        Assert.Equal("315", Box("ROTATION", 1).Value);
    }

    /// <summary>
    /// "NaN" would pass as a float in .NET, and "6abc" begins with a valid number. Neither may
    /// reach the value, not even in part.
    /// </summary>
    [Theory]
    [InlineData("HEIGHT", "NaN")]
    [InlineData("HEIGHT", "6abc")]
    [InlineData("POSITION", "1,5x")]
    [InlineData("SCALE", "6abc")]
    public void Letters_in_a_number_change_nothing(string row, string typed)
    {
        Editor.Place("Block");
        var (before, text) = (Row(row).Value, Box(row).Field.Text);
        User.Fill(Box(row), typed);
        // While typing, the box shows the rejected text and the value stays. Escape then brings
        // the former text back and leaves no error on the label.
        Assert.Equal((before, typed), (Row(row).Value, Box(row).Field.Text));
        User.Press(KeyCode.Escape);
        Assert.Equal((before, text), (Row(row).Value, Box(row).Field.Text));
        Assert.Null(Row(row).Label.Error);
    }

    [Fact]
    public void A_click_on_an_empty_dropdown_says_that_it_is_empty()
    {
        Editor.Place("SecretArea");
        User.Click(Row("LEVEL NAME").Field!);
        User.Find("NOTHING TO PICK");
    }

    [Theory]
    [InlineData("Rail")]
    [InlineData("BoxCurve")]
    public void A_range_refuses_a_lower_end_above_its_upper_end(string id)
    {
        Editor.Place(id);
        Row("CURVE RANGE").SceneObject.Active = true; // Some blocks hide this advanced row.
        User.Fill(Box("CURVE RANGE"), "0.25");
        // Keeps the stored form, to show later that the refused entry left it untouched.
        var accepted = Row("CURVE RANGE").Fragment.Save(Row("CURVE RANGE").Attribute);
        Assert.Contains("0.25", accepted);

        User.Press(KeyCode.Escape);
        User.Fill(Box("CURVE RANGE"), "15"); // The upper end is 1.
        // The box reports the entry as invalid while the row still stores 0.25 as its lower end.
        Assert.False(Box("CURVE RANGE").IsValid);
        Assert.Equal(accepted, Row("CURVE RANGE").Fragment.Save(Row("CURVE RANGE").Attribute));
    }

    [Fact]
    public void Dragging_a_range_moves_its_nearer_end_up_to_the_limit()
    {
        Editor.Place("BoxCurve");
        var bar = Row("CURVE RANGE").Field!.GetComponentInChildren<OnDragCallback>()!;
        // Must come before the area is measured, because scrolling changes where the bar lies on
        // the screen.
        User.ScrollIntoReach(bar);
        var area = Neighbours.PixelAreaOf(bar.Rect());
        // Turns a share of the bar's width into a screen position at half its height. A share
        // above 1 lies beyond the right end.
        Vector2 At(float share) => new(area.XMin + area.width * share, area.Center.y);

        // The range starts as 0 to 1. A drag from 0.05 takes the lower end to 0.2, and one from
        // 0.95 takes the upper end to 0.75.
        User.Drag(At(0.05f), At(0.2f));
        User.Drag(At(0.95f), At(0.75f));
        Assert.Equal(new DualRange(0, 1, 0.2f, 0.75f), Row("CURVE RANGE").Value);
        // 0.8 is nearer to 0.75 than to 0.2, so the upper end moves. It stops at the limit of 1,
        // although the drag ends at 1.02.
        User.Drag(At(0.8f), At(1.02f));
        Assert.Equal(new DualRange(0, 1, 0.2f, 1), Row("CURVE RANGE").Value);
    }

    [Fact]
    public void A_reference_can_be_picked_and_cleared_and_ends_with_its_block()
    {
        var target = Editor.Place("Block", "Island");
        // Placed after its target, so that the teleport is the selected block and its rows are
        // shown.
        var teleport = Editor.Place("Teleport");
        Pick(Row("DESTINATION"), "ISLAND");
        Assert.Same(target, Row("DESTINATION").Value);
        User.Click(FindButton(Row("DESTINATION"), GoogleIcons.clear));
        Assert.Null(Row("DESTINATION").Value);

        Pick(Row("DESTINATION"), "ISLAND");
        // DeletePrefab works on the selection. So the target is selected for it, and then the
        // teleport again, to see its row.
        Builder.SelectedPrefab.Value = target;
        Builder.DeletePrefab();
        Builder.SelectedPrefab.Value = teleport;
        Assert.Equal("NONE", Row("DESTINATION").GetComponentInChildren<PickerField>()!.Face.Text);
    }

    [Fact]
    public void A_list_of_blocks_keeps_its_entries_while_its_length_is_typed()
    {
        var first = Editor.Place("Block", "First");
        var second = Editor.Place("Block", "Second");
        Editor.Place("Grid");
        User.Fill(Box("PATTERN"), "2");
        // These pickers exist once the length is 2, so they are looked up after it was typed.
        var pickers = Row("PATTERN").GetComponentsInChildren<GameObjectField>();
        Pick(pickers[0], "FIRST");
        Pick(pickers[1], "SECOND");

        // On the way to 10 the box reads 1 for a moment. Shortening the list at that point would
        // lose the second block. The result is both blocks and eight empty entries.
        User.Fill(Box("PATTERN"), "10");
        Assert.Equal([first, second, .. new SceneObject?[8]], (SceneObject?[])Row("PATTERN").Value!);

        // Escape ends the typing, so the 1 counts. An invalid length changes nothing.
        User.Fill(Box("PATTERN"), "1");
        User.Press(KeyCode.Escape);
        User.Fill(Box("PATTERN"), "-3");
        // The list has been cut to the first block, and -3 neither empties it nor changes the
        // number of pickers.
        Assert.Equal([first], (SceneObject?[])Row("PATTERN").Value!);
        Assert.Single(Row("PATTERN").GetComponentsInChildren<GameObjectField>());
    }

    [Fact]
    public void A_left_click_changes_the_preview_and_a_right_click_picks_a_material()
    {
        var block = Editor.Place("Block");
        var card = Row("MATERIALS").GetComponentInChildren<MaterialFieldPreview>()!;
        var before = (MaterialMap[])Row("MATERIALS").Value!;
        User.Click(card);
        // The left click changes how the card draws the material, not which material the block
        // has.
        Assert.Equal(MaterialPreviewRenderType.Quad, card.Preview.RenderType);
        // Opens the picker twice without choosing anything new: a click beside it closes it, and
        // Enter confirms what is already chosen. Both must leave the materials as they were.
        User.Click(card, MouseButton.Right);
        User.ClickBackground();
        User.Click(card, MouseButton.Right);
        User.Press(KeyCode.Enter);
        Assert.Equal(before, (MaterialMap[])Row("MATERIALS").Value!);

        User.Click(card, MouseButton.Right);
        // Takes an offer that differs from the present material, as picking the same one would
        // prove nothing.
        var offer = SceneManager.Find<QuickPicker>()!.GetComponentsInChildren<MaterialFieldPreview>()
            .Last(other => other.Material != card.Material);
        User.Click(offer);
        // Just the first entry gets the new material and keeps its key. The others stay equal.
        Assert.Equal([before[0] with { Material = offer.Material! }, .. before[1..]], (MaterialMap[])Row("MATERIALS").Value!);
        Assert.Contains(offer.Material!.Name, Stored(block, "renderer_0_materials"));
    }

    [Fact]
    public void A_grid_of_cells_can_be_edited_resized_duplicated_and_deleted()
    {
        Editor.Place("Block");
        AddFragment("switchgrid");
        var field = Row("STATE").Field!;
        List<bool[,]> Pages() => (List<bool[,]>)Row("STATE").Value!;

        // The grids of an unpacked group share one list, so an edit must replace the list instead of changing it.
        var shared = Pages();
        // Cells are laid out row by row, so this one has index 2 * 5 + 4 = 14. The array behind
        // them is indexed by column first.
        const int columns = 5, column = 4, row = 2;
        User.Click(field.GetComponentsInChildren<BoolGridField.Cell>()[row * columns + column]);
        // The list fetched before the click still has the cell off, while the row's present list
        // has it on.
        Assert.Equal([false, true], new[] { shared, Pages() }.Select(pages => pages[0][column, row]));

        // The second page is a copy, in which the first cell is switched on.
        User.Click(FindButton(field, GoogleIcons.add));
        Assert.True(User.Sees("2/2"));
        // The new page is the one shown, so the click changes its first cell and leaves the first
        // page alone.
        User.Click(field.GetComponentInChildren<BoolGridField.Cell>()!);
        Assert.Equal([false, true], Pages().Select(page => page[0, 0]));

        // An empty box leaves the number of rows as it is.
        User.Fill(Box("STATE"), "12");
        User.Fill(Box("STATE", 1), "");
        User.Press(KeyCode.Escape);
        // Both pages grow to 12 columns and keep 5 rows, and the cell switched on at the start
        // keeps its place.
        Assert.All(Pages(), page => Assert.Equal((12, 5, true), (page.GetLength(0), page.GetLength(1), page[column, row])));
        Assert.Equal("5", Box("STATE", 1).Value);

        // Removes the page that is shown, the second. What remains is the first page, whose first
        // cell is off.
        User.Click(FindButton(field, GoogleIcons.remove));
        Assert.False(Assert.Single(Pages())[0, 0]);
    }

    [Fact]
    public void A_sound_stays_when_the_next_file_may_not_be_copied_or_is_no_sound()
    {
        Editor.Place("Block");
        AddFragment("soundclip");
        var row = Rows.First(row => row.Has(AttributeModifier.ResourcePath));
        // Any sound from the build's output will do, as long as it lies outside the level's own
        // folder and has to be copied.
        var outside = Directory.GetFiles(AppContext.BaseDirectory, "*.ogg", SearchOption.AllDirectories)[0];
        // Answers in place of a file dialog. The lambda captures the variable and not its present
        // value, so assigning another path to it later changes the answer.
        row.GetComponentInChildren<EditorFilePicker>()!.Ask = _ => Task.FromResult<string?>(outside);

        // The author first allows the copy. Refusing to make it again doesn't clear the row.
        User.Click(FindButton(row, GoogleIcons.folder));
        User.Click(GoogleIcons.check);
        Assert.Equal(Path.GetFileName(outside), row.Value);
        User.Click(FindButton(row, GoogleIcons.folder));
        User.Click(GoogleIcons.clear);
        Assert.Equal(Path.GetFileName(outside), row.Value);

        // A file that is no sound.
        LoggedErrors.Expect("can't be played");
        // This file exists, so it is refused for its content and not for being absent.
        outside = Editor.BlockFile;
        User.Click(FindButton(row, GoogleIcons.folder));
        User.Find("CANNOT USE SOUND");
        User.Click(GoogleIcons.check);
        Assert.EndsWith(".ogg", (string?)row.Value);
    }
}
