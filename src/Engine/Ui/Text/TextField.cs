using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>A text that the user can edit. It gets the keys while it's selected.</summary>
public sealed class TextField : Selectable, IPointerClickHandler, IInitializePotentialDragHandler, IDragHandler, IUpdateSelectedHandler
{
    private const double BlinkSeconds = 0.5;

    /// <summary>In canvas units: room after the last letter, where the caret is still visible.</summary>
    private const float RoomForCaret = 4;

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

    /// <summary>Where the selection began; the caret is at its other end. If nothing is selected, both are the same.</summary>
    private int anchor;
    private double blinkStart;

    /// <summary>Whether the pointer's last press has given the field the focus.</summary>
    private bool wasFocusedByPress;

    /// <summary>Raised when the user has changed the text, but not when code has.</summary>
    public event Action<string>? Edited;

    /// <summary>Raised when Enter is pressed in a field with one line.</summary>
    public event Action<string>? Submitted;

    /// <summary>Raised when the field has lost the focus.</summary>
    public event Action<string>? EditEnded;

    /// <summary>The field that had the focus last, as long as it's enabled. If nothing is selected, Tab continues from here.</summary>
    public static TextField? LastFocused { get; internal set; }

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

    public string SelectedText => Text[SelectionStart..SelectionEnd];

    private int SelectionStart => Math.Min(caret, anchor);

    private int SelectionEnd => Math.Max(caret, anchor);

    private bool HasSelection => caret != anchor;

    /// <summary>Adds a text field to an object, including the child objects that it needs.</summary>
    public static TextField AddTo(SceneObject owner, float margin = 12)
    {
        using var hold = Waking.DeferAwake();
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

    public void SelectAll() => SelectRange(caretIndex: Text.Length, anchorIndex: 0);

    protected override void Awake() => Refresh();

    public override void OnSelect(UiEvent data)
    {
        base.OnSelect(data);
        HasKeyboard = true;
        LastFocused = this;

        // A click places the caret. If the field is selected with the keyboard or by code, typing replaces the text.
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
        if (LastFocused == this) LastFocused = null;
        if (!HasKeyboard) return;

        // A disabled field gets no OnDeselect, but the game must get its keys back.
        HasKeyboard = false;
        EditEnded?.Invoke(Text);
    }

    public override void OnPointerDown(PointerEvent pointer)
    {
        wasFocusedByPress = !HasKeyboard;
        base.OnPointerDown(pointer);
        if (!pointer.IsPrimary || !HasKeyboard) return;
        MoveCaret(IndexAt(pointer.Position), selecting: Keyboard.Modifiers.HasFlag(KeyModifiers.Shift));
    }

    public override void OnPointerUp(PointerEvent pointer)
    {
        base.OnPointerUp(pointer);
        if (SelectsAllOnClick && !MultiLine && wasFocusedByPress && HasKeyboard && !HasSelection) SelectAll();
    }

    /// <summary>A double click selects a word, a triple click everything.</summary>
    public void OnPointerClick(PointerEvent pointer)
    {
        if (pointer.ClickCount == 2) SelectRange(FindWordBoundary(caret, forward: true), FindWordBoundary(caret, forward: false));
        else if (pointer.ClickCount > 2) SelectAll();
    }

    public void OnInitializePotentialDrag(PointerEvent pointer) => pointer.UseDragThreshold = false;

    public void OnDrag(PointerEvent pointer)
    {
        if (pointer.IsPrimary && HasKeyboard) MoveCaret(IndexAt(pointer.Position), selecting: true);
    }

    /// <summary>Makes the caret blink, and updates the scroll position, which can be wrong if the field was resized since.</summary>
    public void OnUpdateSelected(UiEvent data) => Refresh();

    /// <summary>Returns whether the field has used the key.</summary>
    internal bool HandleKey(in KeyEvent key)
    {
        if (!HasKeyboard) return false;
        if (key.Text.Length > 0)
        {
            ReplaceSelection(key.Text);
            return true;
        }

        // The Enter that opened a dialog with this field may still be held.
        if (key is { Repeated: true, Key: KeyCode.Enter or KeyCode.NumpadEnter } && !MultiLine) return true;

        // Each of these returns false if the key isn't meant for it.
        var hasControl = (key.Modifiers & (KeyModifiers.Control | KeyModifiers.Command)) != 0;
        if (hasControl && HandleShortcut(key.Key)) return true;
        if (HandleEditingKey(key.Key, wholeWord: hasControl)) return true;
        return HandleCaretKey(key.Key, hasControl, selecting: key.Modifiers.HasFlag(KeyModifiers.Shift));
    }

    /// <summary>Handles keys that are pressed together with Control. Returns whether the field has used the key.</summary>
    private bool HandleShortcut(KeyCode key)
    {
        switch (key)
        {
            case KeyCode.A:
                SelectAll();
                return true;
            case KeyCode.C or KeyCode.X:
                if (HasSelection) Clipboard.Text = SelectedText;
                if (key == KeyCode.X) DeleteSelection();
                return true;
            case KeyCode.V:
                ReplaceSelection(Clipboard.Text);
                return true;
            default:
                return false;
        }
    }

    /// <summary>Handles keys that change the text or leave the field. Returns whether the field has used the key.</summary>
    private bool HandleEditingKey(KeyCode key, bool wholeWord)
    {
        switch (key)
        {
            case KeyCode.Enter or KeyCode.NumpadEnter when MultiLine:
                ReplaceSelection("\n");
                return true;
            case KeyCode.Enter or KeyCode.NumpadEnter:
                Submitted?.Invoke(Text);
                if (LeavesOnEnter && HasKeyboard) EventSystem.Select(null);
                return LeavesOnEnter;
            case KeyCode.Escape:
                EventSystem.Select(null);
                return true;
            case KeyCode.Backspace or KeyCode.Delete:
                // Without a selection, Delete removes the next letter or word, and Backspace the previous one.
                if (!HasSelection && !ReadOnly) anchor = FindStep(caret, forward: key == KeyCode.Delete, wholeWord);
                DeleteSelection();
                return true;
            default:
                return false;
        }
    }

    /// <summary>Handles keys that move the caret or extend the selection. Returns whether the field has used the key.</summary>
    /// <param name="hasControl">With Control, arrow keys move by words, and Home and End go to the start and end of the whole text.</param>
    private bool HandleCaretKey(KeyCode key, bool hasControl, bool selecting)
    {
        // Without Shift, an arrow key first ends a selection: the caret goes to that side of it.
        var endsSelection = HasSelection && !selecting;
        int? target = key switch
        {
            KeyCode.LeftArrow => endsSelection ? SelectionStart : FindStep(caret, forward: false, byWord: hasControl),
            KeyCode.RightArrow => endsSelection ? SelectionEnd : FindStep(caret, forward: true, byWord: hasControl),
            KeyCode.Home => MultiLine && !hasControl ? FindLineStart() : 0,
            KeyCode.End => MultiLine && !hasControl ? FindLineEnd() : Text.Length,
            KeyCode.UpArrow when MultiLine => FindIndexInLine(-1),
            KeyCode.DownArrow when MultiLine => FindIndexInLine(1),
            _ => null,
        };
        if (target is not { } index) return false;
        MoveCaret(index, selecting);
        return true;
    }

    /// <summary>Returns the index to which the caret moves by one letter or word.</summary>
    private int FindStep(int from, bool forward, bool byWord)
    {
        if (byWord) return FindWordBoundary(from, forward);
        var step = forward ? 1 : -1;
        var index = Math.Clamp(from + step, 0, Text.Length);

        // The caret must not stop between the two halves of a surrogate pair.
        var isWithinPair = index > 0 && index < Text.Length && char.IsLowSurrogate(Text[index]);
        return isWithinPair ? Math.Clamp(index + step, 0, Text.Length) : index;
    }

    /// <summary>
    /// Searches forward for the end of a word, or backward for the beginning of one. If the index is within a word, returns the end or
    /// beginning of that word.
    /// </summary>
    private int FindWordBoundary(int from, bool forward)
    {
        var step = forward ? 1 : -1;
        var index = from;
        while (NextLetter() is { } letter && !char.IsLetterOrDigit(letter)) index += step;
        while (NextLetter() is { } letter && char.IsLetterOrDigit(letter)) index += step;
        return index;

        // The letter that the next step would pass, or null at the end of the text.
        char? NextLetter()
        {
            var next = forward ? index : index - 1;
            return next >= 0 && next < Text.Length ? Text[next] : null;
        }
    }

    private int FindLineStart()
    {
        // The search goes backwards from the letter before the caret.
        var lineBreak = Text.LastIndexOf('\n', Math.Max(caret - 1, 0), Math.Max(caret, 0));
        return lineBreak + 1;
    }

    private int FindLineEnd()
    {
        var lineBreak = Text.IndexOf('\n', caret);
        return lineBreak >= 0 ? lineBreak : Text.Length;
    }

    /// <summary>Returns the index at the caret's horizontal position in another line.</summary>
    /// <param name="linesDown">Counted from the caret's line; negative for lines above it.</param>
    private int FindIndexInLine(int linesDown)
    {
        if (TextLabel is not { } label) return caret;
        var caretArea = label.CaretAt(caret);
        var middleOfLine = caretArea.y + caretArea.height * (linesDown + 0.5f);
        return label.IndexAt(new Vector2(caretArea.x, middleOfLine));
    }

    private void DeleteSelection() => ReplaceSelection("");

    /// <summary>If nothing is selected, the new text is inserted at the caret.</summary>
    private void ReplaceSelection(string typed)
    {
        if (ReadOnly || !IsInteractable) return;
        typed = new string([.. typed.Where(letter => !char.IsControl(letter) || (letter == '\n' && MultiLine))]);
        var start = SelectionStart;
        var rest = Text.Remove(start, SelectionEnd - start);
        if (CharacterLimit > 0)
        {
            var allowedLength = Math.Max(0, CharacterLimit - rest.Length);
            if (typed.Length > allowedLength) typed = typed[..allowedLength];
        }

        var textBefore = Text;
        if (TextLabel is { } label) label.Text = rest.Insert(start, typed);
        MoveCaret(start + typed.Length, selecting: false);
        if (Text != textBefore) Edited?.Invoke(Text);
    }

    private int IndexAt(Vector2 position)
    {
        if (TextLabel is not { } label) return 0;
        var point = label.Rect.InverseTransformPoint(position);
        return label.IndexAt(new Vector2(point.x - label.Rect.Rect.XMin, label.Rect.Rect.YMax - point.y));
    }

    /// <param name="selecting">Whether the selection is extended to the new place. If not, it ends.</param>
    private void MoveCaret(int index, bool selecting) => SelectRange(index, selecting ? anchor : index);

    private void SelectRange(int caretIndex, int anchorIndex)
    {
        caret = caretIndex;
        anchor = anchorIndex;

        // Restarts the blinking, so that the caret is visible immediately after each change.
        blinkStart = Clock.RealTime;
        Refresh();
    }

    private void Refresh()
    {
        if (Placeholder is { } hint) hint.SceneObject.Active = Text.Length == 0;
        ShowCaret();
        KeepCaretInView();
    }

    private void ShowCaret()
    {
        var blinks = (int)((Clock.RealTime - blinkStart) / BlinkSeconds);
        var isVisible = blinks % 2 == 0;
        Caret?.Show(caret, anchor, isVisible, HasKeyboard);
    }

    /// <summary>Scrolls a line that is too long for the field, so that the caret stays visible.</summary>
    private void KeepCaretInView()
    {
        if (MultiLine || TextLabel is not { } label || label.Transform.Parent is not RectTransform view) return;
        var shift = label.Rect.AnchoredPosition.x;
        var caretX = HasKeyboard ? label.CaretAt(caret).x : 0;
        var visibleWidth = view.Size.x - RoomForCaret;
        var hiddenWidth = MathF.Max(0, label.PreferredWidth - visibleWidth);
        if (caretX + shift > visibleWidth) shift = visibleWidth - caretX;
        if (caretX + shift < 0) shift = -caretX;
        label.Rect.AnchoredPosition = label.Rect.AnchoredPosition with { x = Math.Clamp(shift, -hiddenWidth, 0) };
    }
}
