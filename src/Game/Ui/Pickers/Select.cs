using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Lets the user choose one of many values from a searchable list. Setting the value in code raises the event too.</summary>
public sealed class Select : PickerField
{
    private object? typed;

    /// <summary>Updates the text of the field. Optional, because the field also does this itself whenever the value is set.</summary>
    public void Initialize() => Refresh();

    public Select<T> As<T>() => TypedView.Of(this, ref typed, () => new Select<T>(this));

    protected override void Choose(object? value)
    {
        base.Choose(value);
        Choice.ReportChoice(value);
    }

    /// <summary>Opens a searchable list of the values.</summary>
    protected override void Open(List<object?> values)
    {
        var dialog = View<FilterDialog>();
        dialog.Anchor = this;
        dialog.FilterFunc = TextOf;
        dialog.itemPrefab = MakeRow;

        // The list must contain all values, because a gamepad can't enter a search text.
        dialog.limit = int.MaxValue;
        dialog.Mark(Selected.Value);
        dialog.List.Value = values;
        dialog.FitHeight();
        dialog.OnSelected += value =>
        {
            // Ignore further choices once the dialog is closed.
            if (!dialog.IsOpen) return;
            dialog.Close();
            Selected.Value = value;
        };
    }
}
