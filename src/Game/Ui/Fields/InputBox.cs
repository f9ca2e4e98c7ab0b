using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A text field with validators. Invalid text stays visible with an error message, but doesn't become the value.</summary>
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

    /// <summary>Whether spaces at the start and end of the typed text are ignored.</summary>
    public bool IgnoresOuterBlanks { get; set; }

    /// <summary>The placeholder text, which is visible while the field is empty.</summary>
    public string Hint
    {
        set => Field.Placeholder!.Text = value;
    }

    public void AddValidator(Validator v) => validators.Add(v);

    public TV AddValidator<TV>() where TV : Validator, new() => SceneObject.AddComponent<TV>().With(AddValidator);

    /// <summary>
    /// While the text isn't a number, the box keeps its previous value, and shows it again when the user leaves the field. In a dialog, the
    /// invalid text stays instead, so that the user gets the error message when saving.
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
        Field.SelectsAllOnClick = theme.IsEditor;
        Field.LeavesOnEnter = theme.IsEditor;
        Field.Caret!.Color = theme.Caret;
        Field.Placeholder = Field.TextLabel!.Transform.Parent!.Add(Text("", theme.FieldText, theme.Disabled).Fill());
        this.Holds(
            errorRow = Row(gap: Space.Tiny,
                    errorLabel = Text("", theme.CaptionText, Style.AlertRed),
                    Icon(GoogleIcons.error, theme.FieldText.Size * 1.1f, Style.AlertRed))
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

    /// <summary>Adds a yellow ring around the dark outline. On white dialogs, a yellow outline alone would hardly be visible.</summary>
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
            // While the user typed "6abc", the 6 was accepted as the value. Restore the previous one.
            if (value != valueBeforeTyping) Accept(valueBeforeTyping);
        }
        else if (result.Valid)
        {
            Accept(text);
        }
    }

    /// <summary>Shows the last number again if the typed text isn't a number.</summary>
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

    /// <summary>Shows the error message and icon, or hides them if the text is valid.</summary>
    private void ShowResult(ValidationResult result)
    {
        ErrorText = result.Valid ? null : result.Message;
        errorRow.SceneObject.Active = ErrorText is not null;
        if (ErrorText is not null)
        {
            // Hide the message, but not the icon, if it would cover the typed text.
            var marginsAndIcon = 2 * (theme.FieldMargin + theme.FieldText.Size);
            var freeWidth = this.Rect().Size.x - Field.TextLabel!.PreferredWidth - marginsAndIcon;
            errorLabel.ShowText(result.Message);
            if (errorLabel.PreferredWidth > freeWidth) errorLabel.ShowText(null);
        }

        Repaint();
    }

    private void Repaint()
    {
        var usable = Field is { ReadOnly: false, State: not SelectableState.Disabled };
        var outline = Field.HasKeyboard ? theme.Caret : theme.Line;
        if (!IsValid) outline = Style.AlertRed;
        face.Color = IsValid ? theme.Field : theme.Refused;
        face.Stroked(outline, Field.HasKeyboard ? Style.Stroke : theme.Stroke);
        focusRing?.SceneObject.Active = Field.HasKeyboard;
        Field.TextLabel!.Color = usable ? theme.Text : theme.Disabled;
    }
}
