using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>A text that the user can edit. It gets the keys while it's selected.</summary>
public sealed class TextField : Selectable, IPointerClickHandler, IInitializePotentialDragHandler, IDragHandler, IUpdateSelectedHandler
{
    private const double BlinkSeconds = 0.5;

    /// <summary>Shows the text, on the same object as the caret.</summary>
    public Label? TextLabel;
    public TextCaret? Caret;

    /// <summary>Visible while there is no text.</summary>
    public Label? Placeholder;
    public bool ReadOnly;
    public bool MultiLine;

    /// <summary>Whether the click that gives the field the focus also selects the whole line, so that typing replaces it.</summary>
    public bool SelectsAllOnClick;

    /// <summary>Whether Enter takes the focus from the field, for screens where letters are shortcuts.</summary>
    public bool LeavesOnEnter;

    /// <summary>0 for any length.</summary>
    public int CharacterLimit;

    private int caret;
    private int anchor;
    private double blinkStart;
    private bool arriving;

    /// <summary>Raised when the user has changed the text, but not when code has.</summary>
    public event Action<string>? Edited;

    /// <summary>Raised when Enter is pressed in a field with one line.</summary>
    public event Action<string>? Submitted;

    /// <summary>Raised when the field has lost the focus.</summary>
    public event Action<string>? EditEnded;

    /// <summary>The field that had the focus last, as long as it's enabled. If nothing is selected, Tab continues from here.</summary>
    public static TextField? Last { get; internal set; }

    public string Text
    {
        get => TextLabel?.Text ?? "";
        set
        {
            if (TextLabel is null || TextLabel.Text == (value ?? "")) return;
            TextLabel.Text = value ?? "";
            caret = Math.Min(caret, Text.Length);
            anchor = Math.Min(anchor, Text.Length);
            Refresh();
        }
    }

    /// <summary>Raised when the field gets or loses the focus.</summary>
    public event Action? KeyboardChanged;

    public bool HasKeyboard
    {
        get;
        private set
        {
            field = value;
            Keyboard.TextFieldActive = value;
            KeyboardChanged?.Invoke();
        }
    }

    public string SelectedText => Text[First..End];

    private int First => Math.Min(caret, anchor);

    private int End => Math.Max(caret, anchor);

    /// <summary>Turns an object into a text field, and adds the inner parts.</summary>
    public static TextField AddTo(SceneObject owner, float margin = 12)
    {
        using var hold = Waking.HoldBack();
        var field = owner.AddComponent<TextField>();
        var view = SceneObject.WithRect("View", field.Transform);
        ((RectTransform)view.Transform).Stretch(margin, 0, margin);
        view.AddComponent<Mask>();
        var text = SceneObject.WithRect("Text", view.Transform);
        ((RectTransform)text.Transform).Stretch();
        field.Caret = text.AddComponent<TextCaret>();
        field.TextLabel = text.AddComponent<Label>();
        field.TextLabel.RichText = false;
        field.TextLabel.RaycastTarget = false;
        field.Caret.RaycastTarget = false;
        return field;
    }

    public void SelectAll() => MoveCaret(Text.Length, 0);

    protected override void Awake() => Refresh();

    public override void OnSelect(UiEvent data)
    {
        base.OnSelect(data);
        HasKeyboard = true;
        Last = this;

        // A click chooses a place in the text. If the field is selected in another way, typing should replace the text.
        if (!EventSystem.SelectedByPointer) SelectAll();
        Refresh();
    }

    public override void OnDeselect(UiEvent data)
    {
        base.OnDeselect(data);
        HasKeyboard = false;
        anchor = caret;
        Refresh();
        EditEnded?.Invoke(Text);
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        if (Last == this) Last = null;
        if (!HasKeyboard) return;

        // A disabled field gets no OnDeselect, but the game must get its keys back.
        HasKeyboard = false;
        EditEnded?.Invoke(Text);
    }

    public override void OnPointerDown(PointerEvent pointer)
    {
        arriving = !HasKeyboard;
        base.OnPointerDown(pointer);
        if (!pointer.IsPrimary || !HasKeyboard) return;
        var place = IndexAt(pointer.Position);
        MoveCaret(place, Keyboard.Modifiers.HasFlag(KeyModifiers.Shift) ? anchor : place);
    }

    public override void OnPointerUp(PointerEvent pointer)
    {
        base.OnPointerUp(pointer);
        if (SelectsAllOnClick && !MultiLine && arriving && HasKeyboard && caret == anchor) SelectAll();
    }

    public void OnPointerClick(PointerEvent pointer)
    {
        if (pointer.ClickCount == 2) MoveCaret(WordEnd(caret, 1), WordEnd(caret, -1));
        else if (pointer.ClickCount > 2) SelectAll();
    }

    public void OnInitializePotentialDrag(PointerEvent pointer) => pointer.UseDragThreshold = false;

    public void OnDrag(PointerEvent pointer)
    {
        if (pointer.IsPrimary && HasKeyboard) MoveCaret(IndexAt(pointer.Position), anchor);
    }

    /// <summary>Makes the caret blink. It also scrolls the text back if the field was selected before it had its final width.</summary>
    public void OnUpdateSelected(UiEvent data) => Refresh();

    /// <summary>Returns whether the field has used the key.</summary>
    internal bool Take(in KeyEvent key)
    {
        if (!HasKeyboard) return false;
        if (key.Text.Length > 0)
        {
            Insert(key.Text);
            return true;
        }

        // The Enter that opened a dialog with this field may still be held.
        if (key is { Repeated: true, Key: KeyCode.Enter or KeyCode.NumpadEnter } && !MultiLine) return true;

        var command = (key.Modifiers & (KeyModifiers.Control | KeyModifiers.Command)) != 0;
        return (command && TakeCommand(key.Key))
            || TakeEdit(key.Key, command)
            || TakeMove(key.Key, command, key.Modifiers.HasFlag(KeyModifiers.Shift));
    }

    private bool TakeCommand(KeyCode key)
    {
        switch (key)
        {
            case KeyCode.A:
                SelectAll();
                return true;
            case KeyCode.C or KeyCode.X:
                if (First != End) Clipboard.Text = SelectedText;
                if (key == KeyCode.X) Insert("");
                return true;
            case KeyCode.V:
                Insert(Clipboard.Text);
                return true;
            default:
                return false;
        }
    }

    private bool TakeEdit(KeyCode key, bool wholeWord)
    {
        switch (key)
        {
            case KeyCode.Enter or KeyCode.NumpadEnter when MultiLine:
                Insert("\n");
                return true;
            case KeyCode.Enter or KeyCode.NumpadEnter:
                Submitted?.Invoke(Text);
                if (LeavesOnEnter && HasKeyboard) EventSystem.Select(null);
                return LeavesOnEnter;
            case KeyCode.Escape:
                EventSystem.Select(null);
                return true;
            case KeyCode.Backspace or KeyCode.Delete:
                if (First == End) anchor = Step(caret, key == KeyCode.Delete ? 1 : -1, wholeWord);
                Insert("");
                return true;
            default:
                return false;
        }
    }

    private bool TakeMove(KeyCode key, bool byWord, bool selecting)
    {
        int? to = key switch
        {
            KeyCode.LeftArrow => First != End && !selecting ? First : Step(caret, -1, byWord),
            KeyCode.RightArrow => First != End && !selecting ? End : Step(caret, 1, byWord),
            KeyCode.Home => MultiLine && !byWord ? Text.LastIndexOf('\n', Math.Max(caret - 1, 0), Math.Max(caret, 0)) + 1 : 0,
            KeyCode.End => MultiLine && !byWord && Text.IndexOf('\n', caret) is >= 0 and var end ? end : Text.Length,
            KeyCode.UpArrow when MultiLine => LineStep(-1),
            KeyCode.DownArrow when MultiLine => LineStep(1),
            _ => null,
        };
        if (to is not { } place) return false;
        MoveCaret(place, selecting ? anchor : place);
        return true;
    }

    private int Step(int from, int way, bool byWord)
    {
        if (byWord) return WordEnd(from, way);
        var to = Math.Clamp(from + way, 0, Text.Length);

        // The caret must not stop between the two halves of a surrogate pair.
        return to > 0 && to < Text.Length && char.IsLowSurrogate(Text[to]) ? Math.Clamp(to + way, 0, Text.Length) : to;
    }

    private int WordEnd(int from, int way)
    {
        bool InWord(int at) => at >= 0 && at < Text.Length && char.IsLetterOrDigit(Text[at]);
        var before = way < 0 ? -1 : 0;
        var to = from;
        while (to + before >= 0 && to + before < Text.Length && !InWord(to + before)) to += way;
        while (InWord(to + before)) to += way;
        return to;
    }

    private int LineStep(int way)
    {
        if (TextLabel is not { } label) return caret;
        var place = label.CaretAt(caret);
        return label.IndexAt(new Vector2(place.x, place.y + place.height * (way + 0.5f)));
    }

    /// <summary>Puts text in place of what is selected.</summary>
    private void Insert(string typed)
    {
        if (ReadOnly || !IsInteractable) return;
        typed = new string([.. typed.Where(letter => !char.IsControl(letter) || (letter == '\n' && MultiLine))]);
        var rest = Text.Remove(First, End - First);
        if (CharacterLimit > 0 && rest.Length + typed.Length > CharacterLimit) typed = typed[..Math.Max(0, CharacterLimit - rest.Length)];

        var before = Text;
        var at = First;
        if (TextLabel is { } label) label.Text = rest.Insert(at, typed);
        MoveCaret(at + typed.Length, at + typed.Length);
        if (Text != before) Edited?.Invoke(Text);
    }

    private int IndexAt(Vector2 position)
    {
        if (TextLabel is not { } label) return 0;
        var point = label.Rect.InverseTransformPoint(position);
        return label.IndexAt(new Vector2(point.x - label.Rect.Rect.XMin, label.Rect.Rect.YMax - point.y));
    }

    private void MoveCaret(int to, int from)
    {
        caret = to;
        anchor = from;
        blinkStart = Clock.RealTime;
        Refresh();
    }

    private void Refresh()
    {
        if (Placeholder is { } hint) hint.SceneObject.Active = Text.Length == 0;
        ShowCaret();
        KeepCaretInView();
    }

    private void ShowCaret() =>
        Caret?.Show(caret, anchor, (int)((Clock.RealTime - blinkStart) / BlinkSeconds) % 2 == 0, HasKeyboard);

    /// <summary>Scrolls a line that is too long for the field, so that the caret stays visible.</summary>
    private void KeepCaretInView()
    {
        if (MultiLine || TextLabel is not { } label || label.Transform.Parent is not RectTransform view) return;
        var shift = label.Rect.AnchoredPosition.x;
        var at = HasKeyboard ? label.CaretAt(caret).x : 0;
        var room = view.Size.x - 4;
        var most = MathF.Max(0, label.PreferredWidth - room);
        if (at + shift > room) shift = room - at;
        if (at + shift < 0) shift = -at;
        label.Rect.AnchoredPosition = label.Rect.AnchoredPosition with { x = Math.Clamp(shift, -most, 0) };
    }
}
