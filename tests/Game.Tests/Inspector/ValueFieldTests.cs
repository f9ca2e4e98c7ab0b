/*
 * Tests the fields and dialogs for single values on a plain page, without the level editor. Each
 * test creates a view, sets its value, operates it like a user, and compares what the view shows
 * with what it reports through its binding or event.
 */
using Rollendra.Engine.Maths;
using Rollendra.Game.Core;
using Rollendra.Game.Inspector;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Inspector;

public sealed class ValueFieldTests : ScreenTest
{
    /// <summary>
    /// Only the middle box is filled, and it starts at 8, so an expected 8 means that the text was
    /// refused. A comma counts as a decimal point, and 1e99 is too large for a float. The box keeps
    /// even refused text, so that typing can go on from "-" to "-5".
    /// </summary>
    [Theory]
    [InlineData("1.50", 1.5f)]
    [InlineData("", 8)]
    [InlineData("-", 8)]
    [InlineData("0,5", 0.5f)]
    [InlineData("1e99", 8)]
    [InlineData("6abc", 8)]
    public void A_vector_field_passes_on_valid_numbers_and_keeps_the_typed_text(string text, float expected)
    {
        var field = Page.Add(View<Vector3Field>(UiTheme.Editor));
        var property = new PropertyBinding<Vector3>(value: new Vector3(7, 8, 9));
        property.BindProperty(field);

        User.Fill(field.Boxes[1], text);

        Assert.Equal(new Vector3(7, expected, 9), property.Value);
        Assert.Equal(["7", text, "9"], field.Boxes.Select(box => box.Field.Text));
    }

    [Fact]
    public void An_option_is_picked_and_cleared()
    {
        var field = Page.Add(View<OptionsSelectField>(UiTheme.Editor));
        var reports = new List<string?>();
        field.Values = ["ice", "wood"];
        field.OnValueChanged += reports.Add;

        User.Click("NONE");
        User.Click("wood");
        User.Click(GoogleIcons.close);

        Assert.Equal(["wood", null], reports);
    }

    [Fact]
    public void The_select_dialog_shows_at_most_a_hundred_rows_and_searches_all()
    {
        var dialog = View<SelectDialog>(UiTheme.Editor);
        object? picked = null;
        dialog.OnSelected += pair => picked = pair.Item;
        // The extra entry is the last of 251, far behind the hundred rows shown. Finding it proves
        // that the search goes through all entries, and "abc" for "xABCy" that it ignores case.
        dialog.Value = [.. Enumerable.Range(0, 250).Select(number => ((object)number, $"row {number}")), (-1, "xABCy")];
        Assert.Equal(100, dialog.GetComponentsInChildren<OldButton>().Count());

        User.Fill(dialog.SearchBox, "abc");
        User.Click("xABCy");

        Assert.Equal(-1, picked);
        Assert.False(dialog.IsOpen);
    }

    [Fact]
    public void The_controls_of_a_color_picker_show_the_same_color()
    {
        var picker = Page.Add(View<ColorPicker>(UiTheme.Editor));
        var wheel = picker.GetComponentInChildren<ColorWheel>()!;
        var boxes = picker.GetComponentsInChildren<InputBox>().ToList();
        // The boxes are in the order red, green, blue, alpha, hex.
        var (greenBox, hexBox) = (boxes[1], boxes[4]);
        var brightness = picker.GetComponentInChildren<Slider>()!;

        // Red is at the left edge of the wheel.
        picker.Value = new Color(1, 0, 0, 0.5f);
        Host.Step(0.1f);
        // An alpha of 0.5 gives 127.5, which is cut to 127, or 7F in hex.
        Assert.Equal(["255", "0", "0", "127", "0xFF00007F"], boxes.Select(box => box.Value));
        Assert.True(wheel.Knob == new Vector2(-wheel.Rect.Size.x / 2, 0));

        User.Fill(greenBox, "999"); // counts as 255
        Assert.Equal("0xFFFF007F", hexBox.Value);

        User.Fill(hexBox, "#0000FF");
        User.Type("zz"); // is ignored
        Assert.Equal(new Color(0, 0, 1), picker.Value);

        User.Drag(User.ScrollIntoReach(brightness), User.ScrollIntoReach(brightness) - new Vector2(300, 0));
        Assert.Equal(Color.Black, picker.Value);
        // Black has no hue of its own, so the picker must remember the blue for it to come back
        // with the brightness.
        User.Drag(User.ScrollIntoReach(brightness), User.ScrollIntoReach(brightness) + new Vector2(300, 0));
        Assert.True(picker.Value == new Color(0, 0, 1));

        // White is in the middle of the wheel, and cyan opposite to red.
        User.Click(wheel);
        Assert.Equal(Color.White, picker.Value);
        User.Drag(User.ScrollIntoReach(wheel), User.ScrollIntoReach(wheel) + new Vector2(300, 0));
        Assert.True(picker.Value is { r: 0, g: > 0.97f, b: > 0.97f });
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Only_a_confirmed_colour_goes_into_the_array(bool confirm)
    {
        Color[] colors = [Color.White, Color.Black, Color.White];
        var field = Page.Add(View<ColorArrayField>(UiTheme.Editor));
        Color[]? reported = null;
        // The field works on this very array: confirming changes the element in place and reports
        // the same instance, which Assert.Same checks.
        field.Value = colors;
        field.OnValueChanged += array => reported = array;

        User.Click(field.GetComponentsInChildren<ColorBox>().ElementAt(1));
        User.Fill(User.FindBeside<InputBox>("G"), "255");

        // One of the two buttons has the colour for confirming.
        var buttons = User.Find("CHOOSE COLOR").GetComponentInParent<Game.Dialogs.Dialog>()!.Actions;
        // Compares each button's match with the wanted outcome, so false selects the other button.
        // Single throws unless exactly one fits.
        User.Click(buttons.Single(button => (button.BackgroundOff == Style.Confirm) == confirm));

        Assert.Same(confirm ? colors : null, reported);
        // Typing 255 for green turns black into (0, 1, 0), but cancelling must leave the array
        // untouched.
        Assert.Equal([Color.White, confirm ? new Color(0, 1, 0) : Color.Black, Color.White], colors);
    }
}
