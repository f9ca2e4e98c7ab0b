using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Ui;

public sealed class TextFieldTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly TextField field;
    private readonly List<string> edits = [];

    public TextFieldTests()
    {
        field = Canvas.Create("Canvas").Add(Widgets.View<InputBox>()).At(Corner.BottomLeft, 0, 0, 400, 60).Field;
        field.Edited += edits.Add;
    }

    public void Dispose() => host.Dispose();

    private void Press(KeyCode key, KeyCode with = KeyCode.None)
    {
        if (with != KeyCode.None) Keyboard.Press(with);
        Keyboard.Press(key);
        Keyboard.Release(key);
        if (with != KeyCode.None) Keyboard.Release(with);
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
    public void Takes_the_keyboard_while_it_is_selected()
    {
        Type("lost");
        ClickAt(30);
        Assert.True(Keyboard.TextFieldActive);
        Type("Ring gate");
        Press(KeyCode.Escape);
        Type("lost");
        Assert.Equal(("Ring gate", false), (field.Text, Keyboard.TextFieldActive));

        field.Text = "by code";
        Assert.Equal(["Ring gate"], edits);

        // A page that closes gives the keys back to the game.
        field.Select();
        field.SceneObject.Active = false;
        Assert.False(Keyboard.TextFieldActive);
    }

    [Fact]
    public void Edits_like_every_other_text_field()
    {
        field.Select();
        Type("one two three");
        Press(KeyCode.Backspace, KeyCode.LeftControl);
        Assert.Equal("one two ", field.Text);
        Press(KeyCode.Home);
        Press(KeyCode.Delete);
        Press(KeyCode.RightArrow);
        Press(KeyCode.RightArrow, KeyCode.LeftShift);
        Assert.Equal("e", field.SelectedText);
        Press(KeyCode.X, KeyCode.LeftControl);
        Press(KeyCode.End);
        Press(KeyCode.V, KeyCode.LeftControl);
        Press(KeyCode.V, KeyCode.LeftControl);
        Assert.Equal("n two ee", field.Text);

        Press(KeyCode.A, KeyCode.LeftControl);
        Type("a\nb\tc\U0001F600");
        Press(KeyCode.Backspace);
        Assert.Equal("abc", field.Text);

        field.CharacterLimit = 4;
        Type("def");
        field.ReadOnly = true;
        Press(KeyCode.Backspace);
        Assert.Equal("abcd", field.Text);
        Assert.Equal("", field.SelectedText);
    }

    [Fact]
    public void Pointer_places_the_caret_and_selects()
    {
        field.Text = "one two";
        var end = 18 + field.TextLabel!.CaretAt(7).x;
        ClickAt(end);
        Type("!");
        Assert.Equal("one two!", field.Text);

        host.Step(1);
        ClickAt(25);
        ClickAt(25);
        Assert.Equal("one", field.SelectedText);
    }

    [Fact]
    public void Long_texts_slide_under_the_caret()
    {
        field.Select();
        Type(new string('m', 60));
        var label = field.TextLabel!;
        var caret = label.CaretAt(60).x + label.Rect.AnchoredPosition.x;
        Assert.InRange(caret, 300, 370);
        Press(KeyCode.Home);
        Assert.Equal(0, label.Rect.AnchoredPosition.x);
    }
}
