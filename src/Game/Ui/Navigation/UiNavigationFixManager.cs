using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>
/// Moves the focus through all reachable controls with Tab and Shift+Tab, from top to bottom and from left to right. From a text field in a
/// column, the focus moves to the next text field of that column.
/// </summary>
public sealed class UiNavigationFixManager : Component
{
    private List<Selectable> m_orderedSelectables = [];

    /// <summary>Moves the focus to the next or previous control.</summary>
    /// <param name="_isEnterSelect">
    /// Whether Enter was pressed instead of Tab. It leaves no controls except text fields, and clicks the next control if that's a button.
    /// </param>
    public void HandleHotkeySelect(bool _isNavigateBackward, bool _isWrapAround, bool _isEnterSelect)
    {
        SortSelectables();
        var lastField = TextField.LastFocused is { CanTakeFocus: true } field ? field : null;
        var start = EventSystem.Selected?.GetComponent<Selectable>() ?? lastField;
        if (start is not { SceneObject.ActiveInHierarchy: true } current)
        {
            SelectFirstSelectable(_isEnterSelect);
            return;
        }

        if (_isEnterSelect && current is not TextField) return;
        var next = FindNextSelectable(m_orderedSelectables.IndexOf(current), _isNavigateBackward, _isWrapAround);
        FocusOrApply(next, _isEnterSelect);
    }

    public static void ApplyEnterSelect(Selectable? _selectionToApply)
    {
        if (_selectionToApply is not (TextField or Button)) return;
        UiNavManager.Focus(_selectionToApply);
        if (_selectionToApply is Button) _selectionToApply.SceneObject.Click();
    }

    public void SelectFirstSelectable(bool _isEnterSelect) => FocusOrApply(m_orderedSelectables.FirstOrDefault(), _isEnterSelect);

    /// <summary>Returns the control that the Tab key leads to. From a text field, that is the next text field if there is one.</summary>
    public Selectable? FindNextSelectable(int _currentSelectableIndex, bool _isNavigateBackward, bool _isWrapAround)
    {
        var count = m_orderedSelectables.Count;
        if (count < 2) return null;
        if (m_orderedSelectables.ElementAtOrDefault(_currentSelectableIndex) is TextField typing
            && FindNextText(typing, _currentSelectableIndex, _isNavigateBackward) is { } text) return text;

        // If the control isn't in the list, its index is -1. The search then starts in front of the first control.
        var next = _isNavigateBackward ? Math.Max(_currentSelectableIndex, 0) - 1 : _currentSelectableIndex + 1;
        var isPastEnd = next < 0 || next >= count;
        if (isPastEnd && !_isWrapAround) return null;
        return m_orderedSelectables[(next + count) % count];
    }

    public void SortSelectables()
    {
        m_orderedSelectables = [];
        foreach (var control in Selectable.All.Where(control => control.CanTakeFocus))
            m_orderedSelectables.Insert(FindSortedIndexForSelectable(m_orderedSelectables.Count, control), control);
    }

    public int FindSortedIndexForSelectable(int _selectableIndex, Selectable _selectableToSort)
    {
        var key = SortKeyOf(_selectableToSort);
        while (_selectableIndex > 0 && SortKeyOf(m_orderedSelectables[_selectableIndex - 1]).CompareTo(key) > 0) _selectableIndex--;
        return _selectableIndex;
    }

    protected override void OnEnable() => EventSystem.Tabbed += OnTabbed;

    protected override void OnDisable() => EventSystem.Tabbed -= OnTabbed;

    private void OnTabbed(bool backward) => HandleHotkeySelect(backward, _isWrapAround: true, _isEnterSelect: false);

    private static void FocusOrApply(Selectable? control, bool isEnterSelect)
    {
        if (isEnterSelect) ApplyEnterSelect(control);
        else if (control is not null) UiNavManager.Focus(control);
    }

    /// <summary>Returns the next text field in the same block, so that the user can continue typing there. Null if there is none.</summary>
    private TextField? FindNextText(TextField from, int index, bool backward)
    {
        var blocks = BlocksOf(from);
        if (blocks == (null, null)) return null;
        var following = backward ? m_orderedSelectables.Take(index).Reverse() : m_orderedSelectables.Skip(index + 1);
        return following.OfType<TextField>().FirstOrDefault(text => BlocksOf(text) == blocks);
    }

    /// <summary>
    /// Returns the key by which controls are sorted: the positions of the outer block, the inner block and the control itself, in this
    /// order of precedence. Controls in the same block (see <see cref="BlocksOf"/>) therefore stay together.
    /// </summary>
    private static ((float, float) OuterBlock, (float, float) InnerBlock, (float, float) Control) SortKeyOf(Selectable control)
    {
        // If the control isn't in a scroll view or column, its own position is used instead.
        const int topLeft = 1;
        var (scroll, column) = BlocksOf(control);
        var controlPosition = InReadingOrder(control.Transform.Position);
        var scrollPosition = scroll is null ? controlPosition : InReadingOrder(scroll.WorldCorners[topLeft]);

        // All columns of a row get the same y position, so that they are sorted only from left to right.
        var columnPosition = column is null ? controlPosition
            : InReadingOrder(column.WorldCorners[topLeft] with { y = column.Parent!.Position.y });
        var isColumnOuter = scroll is null || (column is not null && scroll.IsChildOf(column));
        return isColumnOuter ? (columnPosition, scrollPosition, controlPosition) : (scrollPosition, columnPosition, controlPosition);
    }

    /// <summary>
    /// Returns the outermost scroll view and form column that contain the control. The Tab key visits all controls of such a block before
    /// others. If only positions counted, the order would change with scrolling, and Tab would skip the buttons below a list.
    /// </summary>
    private static (RectTransform? Scroll, RectTransform? Column) BlocksOf(Selectable control)
    {
        RectTransform? scroll = null, column = null;

        // Goes up to the root, so that the outermost ones replace those inside them.
        for (var ancestor = control.Transform.Parent as RectTransform; ancestor is not null; ancestor = ancestor.Parent as RectTransform)
        {
            if (ancestor.GetComponent<ScrollView>() is not null) scroll = ancestor;
            if (IsColumn(ancestor) && ancestor.Parent is { } parent && IsRowOfColumns(parent)) column = ancestor;
        }

        return (scroll, column);

        static bool IsColumn(Transform part) => part.GetComponent<ColumnLayout>() is not null;

        static bool IsRowOfColumns(Transform part) =>
            part.ChildCount > 1 && part.GetComponent<RowLayout>() is not null && part.Children().TrueForAll(IsColumn);
    }

    /// <summary>Rounds heights to whole pixels, so that rounding errors don't separate the controls of a row.</summary>
    private static (float Down, float Right) InReadingOrder(Vector3 position) => (-MathF.Round(position.y), position.x);
}
