using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A field for text. A text that its validators refuse stays visible, in red, but doesn't become the value.</summary>
public sealed class InputBox : Component, IView, IUiBinding<string>
{
    private readonly List<Validator> validators = [];
    private UiTheme theme = null!;
    private Shape face = null!;
    private Shape? focusRing;
    private RowLayout errorRow = null!;
    private Label errorLabel = null!;
    private InputBox<float>? asFloat;
    private InputBox<int>? asInt;
    private Func<string, bool>? isNumber;
    private string value = "";

    /// <summary>The value before the typing began.</summary>
    private string valueBeforeTyping = "";

    /// <summary>Raised on every keystroke after which the text is accepted, but not when code sets the value.</summary>
    public event Action<string>? OnValueChanged;

    public TextField Field { get; private set; } = null!;

    /// <summary>Whether the visible text was accepted.</summary>
    public bool IsValid => ErrorText is null;

    /// <summary>Why the visible text was refused; null if it was accepted.</summary>
    public string? ErrorText { get; private set; }

    public string Value
    {
        get => value;
        set
        {
            this.value = valueBeforeTyping = value;
            Field.Text = value;
            ShowResult(new ValidationResult(Valid: true));
        }
    }

    public bool ReadOnly
    {
        get => Field.ReadOnly;
        set
        {
            Field.ReadOnly = value;
            Repaint();
        }
    }

    /// <summary>Whether spaces at both ends of the typed text are ignored, because nobody sees them.</summary>
    public bool IgnoresOuterBlanks { get; set; }

    /// <summary>Visible while the field is empty.</summary>
    public string Hint
    {
        set => Field.Placeholder!.Text = value;
    }

    public void AddValidator(Validator v) => validators.Add(v);

    public TV AddValidator<TV>() where TV : Validator, new() => SceneObject.AddComponent<TV>().With(AddValidator);

    /// <summary>
    /// While the text isn't a number, the box keeps the value from before the typing, and shows it again when the user leaves the field. In
    /// a dialog, however, a refused text stays, so that the user hears of it when saving.
    /// </summary>
    public InputBox ForNumbers(Func<string, bool> isNumber)
    {
        this.isNumber = isNumber;
        return this;
    }

    public InputBox<float> AsFloat() => asFloat ??= new InputBox<float>(this, TypedNumber.Read, "Not a number");

    public InputBox<int> AsInt() => asInt ??= new InputBox<int>(this, TypedNumber.ReadWhole, "Not a whole number");

    void IView.Build()
    {
        theme = UiTheme.Current;
        var margin = theme.FieldMargin;
        face = this.WithBackground(theme.Field, theme.FieldRadius).Sized(height: theme.FieldHeight, flexibleWidth: 1)
            .GetComponent<Shape>()!;
        Field = TextField.AddTo(SceneObject, margin);
        Field.TextLabel!.Styled(theme.FieldText);
        Field.SelectsAllOnClick = theme.IsWork;
        Field.LeavesOnEnter = theme.IsWork;
        Field.Caret!.Color = theme.Caret;
        Field.Placeholder = Field.TextLabel!.Transform.Parent!.Add(Text("", theme.FieldText, theme.Disabled).Fill());
        this.Holds(
            errorRow = Row(gap: Space.Tiny,
                    errorLabel = Text("", theme.CaptionText, Style.Delete),
                    Icon(GoogleIcons.error, theme.FieldText.Size * 1.1f, Style.Delete))
                .Padded(new Padding(Space.Tiny, 0, 0, 0)).WithBackground(theme.Refused)
                .At(Corner.Right, margin, 0, 0, 0).FittingContent().Hidden());
        errorRow.GetComponent<Shape>()!.RaycastTarget = false;
        if (theme == UiTheme.Paper) focusRing = MakeFocusRing();
        Field.Edited += OnEdited;
        Field.StateChanged += Repaint;
        Field.KeyboardChanged += Repaint;
        Field.KeyboardChanged += () => valueBeforeTyping = value;
        Field.EditEnded += RestoreNumber;
        Repaint();
    }

    /// <summary>Makes a yellow ring around the dark outline. On white dialogs, a yellow outline alone would hardly be visible.</summary>
    private Shape MakeFocusRing()
    {
        const float width = 6;
        var ringShape = Box(Color.Clear, theme.FieldRadius + width).Stroked(Style.Focus, width).Fill(-width, -width, -width, -width);
        ringShape.RaycastTarget = false;
        return this.Add(ringShape);
    }

    /// <summary>Checks the typed text and, if it is valid, makes it the value.</summary>
    private void OnEdited(string typed)
    {
        var text = IgnoresOuterBlanks ? typed.Trim() : typed;
        var result = validators.Select(validator => validator.Validate(text)).FirstOrDefault(found => !found.Valid, new(Valid: true));
        ShowResult(result);
        if (isNumber?.Invoke(text) == false)
        {
            // When the user types "6abc", the 6 has become the value for a moment, but was never meant.
            if (value != valueBeforeTyping) Accept(valueBeforeTyping);
        }
        else if (result.Valid)
        {
            Accept(text);
        }
    }

    /// <summary>Shows the last number again if the typed text isn't one.</summary>
    private void RestoreNumber(string typed)
    {
        var isNoNumber = isNumber?.Invoke(typed) == false;
        if (!isNoNumber) return;
        var staysRefused = !IsValid && GetComponentInParent<Dialog>() is not null;
        if (!staysRefused) Value = value;
    }

    private void Accept(string text)
    {
        value = text;
        OnValueChanged?.Invoke(text);
    }

    /// <summary>Shows or hides the complaint about the typed text.</summary>
    private void ShowResult(ValidationResult result)
    {
        ErrorText = result.Valid ? null : result.Message;
        errorRow.SceneObject.Active = !IsValid;
        if (!IsValid)
        {
            // The message is hidden if the typed text needs its space. The icon always stays.
            var freeWidth = this.Rect().Size.x - Field.TextLabel!.PreferredWidth - 2 * (theme.FieldMargin + theme.FieldText.Size);
            errorLabel.ShowText(result.Message);
            if (errorLabel.PreferredWidth > freeWidth) errorLabel.ShowText(null);
        }

        Repaint();
    }

    private void Repaint()
    {
        var usable = Field is { ReadOnly: false, State: not SelectableState.Disabled };
        face.Color = IsValid ? theme.Field : theme.Refused;
        var outline = !IsValid ? Style.Delete : Field.HasKeyboard ? theme.Caret : theme.Line;
        face.Stroked(outline, Field.HasKeyboard ? Style.Stroke : theme.Stroke);
        focusRing?.SceneObject.Active = Field.HasKeyboard;
        Field.TextLabel!.Color = usable ? theme.Text : theme.Disabled;
    }
}
