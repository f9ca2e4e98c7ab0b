/*
 * Tests the editing of a single text field with simulated keyboard and mouse. The helpers send the
 * input and then step the host, so the field has dealt with it before a test looks at the text,
 * the selection or the focus. All edits that the field reports are collected in a list, which
 * shows what counts as an edit and what doesn't.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Engine.Input.KeyCode;

namespace Rollendra.Game.Tests.Ui;

public sealed class TextFieldTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly TextField field;
    private readonly List<string> edits = [];

    public TextFieldTests()
    {
        // The field is 60 high and begins at the window's lower left corner, so ClickAt hits its
        // middle at a height of 30.
        field = Canvas.Create("Canvas").Add(Widgets.View<InputBox>()).At(Corner.BottomLeft, 0, 0, 400, 60).Field;
        field.Edited += edits.Add;
    }

    public void Dispose() => host.Dispose();

    private void Press(KeyCode key, KeyCode with = None)
    {
        // The modifier goes down before the key and up after it, so it is held for the whole
        // stroke.
        if (with != None) Keyboard.Press(with);
        Keyboard.Press(key);
        Keyboard.Release(key);
        if (with != None) Keyboard.Release(with);
        host.Step();
    }

    private void Type(string text)
    {
        Keyboard.Type(text);
        host.Step();
    }

    private void ClickAt(float x)
    {
        Mouse.MoveTo(new Vector2(x, 30));
        Mouse.Press(MouseButton.Left);
        Mouse.Release(MouseButton.Left);
        host.Step();
    }

    [Fact]
    public void A_text_field_gets_the_keys_while_it_has_the_focus()
    {
        Type("lost");
        ClickAt(30);
        Assert.True(Keyboard.TextFieldActive);
        Type("Ring gate");
        Press(Escape);
        Type("lost");
        Assert.Equal(("Ring gate", false), (field.Text, Keyboard.TextFieldActive));

        field.Text = "by code";
        // Leaving the field reports the finished text once, not each letter. Text set by code adds
        // no entry.
        Assert.Equal(["Ring gate"], edits);

        // A page that closes gives the keys back to the game.
        field.Select();
        field.SceneObject.Active = false;
        Assert.False(Keyboard.TextFieldActive);
    }

    [Fact]
    public void The_usual_keys_edit_the_text()
    {
        field.Select();
        Type("one two three");
        // Deletes the word before the caret but not the space in front of it.
        Press(Backspace, LeftControl);
        Assert.Equal("one two ", field.Text);
        Press(Home);
        // From here the text is "ne two ", then "n two " once the selected "e" is cut, and two
        // pastes at the end make it "n two ee".
        Press(Delete);
        Press(RightArrow);
        Press(RightArrow, LeftShift);
        Assert.Equal("e", field.SelectedText);
        Press(X, LeftControl);
        Press(End);
        Press(V, LeftControl);
        Press(V, LeftControl);
        Assert.Equal("n two ee", field.Text);

        // The line break and the tab are dropped, and Backspace deletes the emoji.
        Press(A, LeftControl);
        // The typed text replaces the selection. The emoji consists of two chars, which a single
        // Backspace must remove together.
        Type("a\nb\tc\U0001F600");
        Press(Backspace);
        Assert.Equal("abc", field.Text);

        field.CharacterLimit = 4;
        // Only the "d" fits into the limit of 4.
        Type("def");
        field.ReadOnly = true;
        Press(Backspace);
        Assert.Equal("abcd", field.Text);
        Assert.Equal("", field.SelectedText);
    }

    [Fact]
    public void A_click_places_the_caret_and_a_double_click_selects_a_word()
    {
        field.Text = "one two";

        // The text begins 16.5 from the left edge, so this is just after its end.
        var endOfText = 18 + field.TextLabel!.CaretAt(7).x;
        ClickAt(endOfText);
        Type("!");
        Assert.Equal("one two!", field.Text);

        // Lets time pass, so that the click above isn't taken as the first half of the double
        // click.
        host.Step(1);
        ClickAt(25);
        ClickAt(25);
        Assert.Equal("one", field.SelectedText);
    }

    [Fact]
    public void Long_texts_scroll_so_that_the_caret_stays_visible()
    {
        field.Select();
        Type(new string('m', 60));
        var label = field.TextLabel!;

        // The visible part is 367 wide.
        var caret = label.CaretAt(60).x + label.Rect.AnchoredPosition.x;
        Assert.InRange(caret, 300, 370);
        Press(Home);
        Assert.Equal(0, label.Rect.AnchoredPosition.x);
    }
}
