using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>
/// Lets Tab and Shift+Tab move the focus through all reachable controls, from top to bottom and from left to right. From a text field in a
/// column, they go to the column's next text field.
/// </summary>
public sealed class UiNavigationFixManager : Component
{
    private List<Selectable> m_orderedSelectables = [];

    /// <summary>Moves the focus to the control after or before the present one.</summary>
    /// <param name="_isEnterSelect">Whether to move on only from a text field, and to click the button that gets the focus.</param>
    public void HandleHotkeySelect(bool _isNavigateBackward, bool _isWrapAround, bool _isEnterSelect)
    {
        SortSelectables();
        var lastField = TextField.Last is { CanTakeFocus: true } field ? field : null;
        var start = EventSystem.Selected?.GetComponent<Selectable>() ?? lastField;
        if (start is not { SceneObject.ActiveInHierarchy: true } current)
        {
            SelectFirstSelectable(_isEnterSelect);
            return;
        }

        if (_isEnterSelect && current is not TextField) return;
        GoTo(FindNextSelectable(m_orderedSelectables.IndexOf(current), _isNavigateBackward, _isWrapAround), _isEnterSelect);
    }

    public static void ApplyEnterSelect(Selectable? _selectionToApply)
    {
        if (_selectionToApply is not (TextField or Button)) return;
        UiNavManager.Focus(_selectionToApply);
        if (_selectionToApply is Button) _selectionToApply.SceneObject.Click();
    }

    public void SelectFirstSelectable(bool _isEnterSelect) => GoTo(m_orderedSelectables.FirstOrDefault(), _isEnterSelect);

    /// <summary>Returns the control that the Tab key leads to. From a text field, that is the next text field if there is one.</summary>
    public Selectable? FindNextSelectable(int _currentSelectableIndex, bool _isNavigateBackward, bool _isWrapAround)
    {
        var count = m_orderedSelectables.Count;
        if (count < 2) return null;
        if (m_orderedSelectables.ElementAtOrDefault(_currentSelectableIndex) is TextField typing
            && FindNextText(typing, _currentSelectableIndex, _isNavigateBackward) is { } text) return text;

        // The present index is -1 if the control isn't in the list.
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
        var place = PositionOf(_selectableToSort);
        while (_selectableIndex > 0 && PositionOf(m_orderedSelectables[_selectableIndex - 1]).CompareTo(place) > 0) _selectableIndex--;
        return _selectableIndex;
    }

    protected override void OnEnable() => EventSystem.Tabbed += OnTabbed;

    protected override void OnDisable() => EventSystem.Tabbed -= OnTabbed;

    private void OnTabbed(bool backward) => HandleHotkeySelect(backward, _isWrapAround: true, _isEnterSelect: false);

    private static void GoTo(Selectable? control, bool isEnterSelect)
    {
        if (isEnterSelect) ApplyEnterSelect(control);
        else if (control is not null) UiNavManager.Focus(control);
    }

    /// <summary>Finds the next text field in the same column, because someone who fills in a form goes on typing.</summary>
    private TextField? FindNextText(TextField from, int index, bool backward)
    {
        var blocks = BlocksOf(from);
        var isInNoBlock = blocks == (null, null);
        if (isInNoBlock) return null;
        var following = backward ? m_orderedSelectables.Take(index).Reverse() : m_orderedSelectables.Skip(index + 1);
        return following.OfType<TextField>().FirstOrDefault(text => BlocksOf(text) == blocks);
    }

    /// <summary>Sorts by the outer block first, so that a list comes after the controls above it, but before the next column.</summary>
    private static ((float, float) Outer, (float, float) Inner, (float, float) Own) PositionOf(Selectable control)
    {
        const int topLeft = 1;
        var (scroll, column) = BlocksOf(control);
        var ownPosition = InReadingOrder(control.Transform.Position);
        var scrollPosition = scroll is null ? ownPosition : InReadingOrder(scroll.WorldCorners[topLeft]);

        // All columns of a row count as equally high up, so that only their order from left to right matters.
        var columnPosition = column is null ? ownPosition
            : InReadingOrder(column.WorldCorners[topLeft] with { y = column.Parent!.Position.y });
        var isColumnOuter = scroll is null || (column is not null && scroll.IsChildOf(column));
        return isColumnOuter ? (columnPosition, scrollPosition, ownPosition) : (scrollPosition, columnPosition, ownPosition);
    }

    /// <summary>
    /// Finds the scroll view and the form column that contain a control. Each of them is visited as one block. Otherwise, the order in a
    /// scroll view would change as it scrolls, and the buttons below it would be skipped.
    /// </summary>
    private static (RectTransform? Scroll, RectTransform? Column) BlocksOf(Selectable control)
    {
        RectTransform? scroll = null, column = null;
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

    /// <summary>Rounds heights to whole pixels, so that rounding errors don't separate the controls of one row.</summary>
    private static (float Down, float Right) InReadingOrder(Vector3 position) => (-MathF.Round(position.y), position.x);
}
