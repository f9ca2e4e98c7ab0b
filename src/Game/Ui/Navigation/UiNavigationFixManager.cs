using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>Tab and Shift+Tab walk through the controls that can be reached, from top to bottom and from left to right.</summary>
public sealed class UiNavigationFixManager : Component
{
    private List<Selectable> m_orderedSelectables = [];

    /// <param name="_isEnterSelect">Goes on only from a text field, and clicks the button that it comes to.</param>
    public void HandleHotkeySelect(bool _isNavigateBackward, bool _isWrapAround, bool _isEnterSelect)
    {
        SortSelectables();
        if (EventSystem.Selected?.GetComponent<Selectable>() is not { SceneObject.ActiveInHierarchy: true } current)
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

    public Selectable? FindNextSelectable(int _currentSelectableIndex, bool _isNavigateBackward, bool _isWrapAround)
    {
        var count = m_orderedSelectables.Count;
        if (count < 2) return null;
        var next = _isNavigateBackward ? Math.Max(_currentSelectableIndex, 0) - 1 : _currentSelectableIndex + 1;
        return _isWrapAround || (next >= 0 && next < count) ? m_orderedSelectables[(next + count) % count] : null;
    }

    public void SortSelectables()
    {
        m_orderedSelectables = [];
        foreach (var control in Selectable.All.Where(control => control.CanTakeFocus))
            m_orderedSelectables.Insert(FindSortedIndexForSelectable(m_orderedSelectables.Count, control), control);
    }

    public int FindSortedIndexForSelectable(int _selectableIndex, Selectable _selectableToSort)
    {
        var place = PlaceOf(_selectableToSort);
        while (_selectableIndex > 0 && PlaceOf(m_orderedSelectables[_selectableIndex - 1]).CompareTo(place) > 0) _selectableIndex--;
        return _selectableIndex;
    }

    protected override void OnEnable() => EventSystem.Tabbed += Step;

    protected override void OnDisable() => EventSystem.Tabbed -= Step;

    private void Step(bool backward) => HandleHotkeySelect(backward, _isWrapAround: true, _isEnterSelect: false);

    private static void GoTo(Selectable? control, bool enter)
    {
        if (enter) ApplyEnterSelect(control);
        else if (control is not null) UiNavManager.Focus(control);
    }

    /// <summary>What scrolls is walked as one block, or the order would change with every step, and skip the buttons below it.</summary>
    private static ((float, float) Block, (float, float) Own) PlaceOf(Selectable control)
    {
        var own = control.Transform.Position;
        var block = own;
        for (var at = control.Transform.Parent; at is not null; at = at.Parent)
            if (at.GetComponent<ScrollView>() is { } view) block = view.Rect.WorldCorners[1];
        return (InReadingOrder(block), InReadingOrder(own));
    }

    /// <summary>In whole pixels: those of one row must not differ by what is lost in sums.</summary>
    private static (float Down, float Right) InReadingOrder(Vector3 place) => (-MathF.Round(place.y), place.x);
}
