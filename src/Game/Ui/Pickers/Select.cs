using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Lets the user choose one of many values from a searchable list. Setting the value in code raises the event too.</summary>
public sealed class Select : PickerField
{
    private object? typed;

    /// <summary>Shows the chosen value again. The field works without this call, too.</summary>
    public void Initialize() => Refresh();

    public Select<T> As<T>() => TypedView.Of(this, ref typed, () => new Select<T>(this));

    protected override void Choose(object? value)
    {
        base.Choose(value);
        Choice.ReportChoice(value);
    }

    /// <summary>Opens a list of the values, in which the user can search.</summary>
    protected override void Open(List<object?> values)
    {
        var dialog = View<FilterDialog>();
        dialog.Anchor = this;
        dialog.FilterFunc = TextOf;
        dialog.itemPrefab = MakeRow;

        // A gamepad can't type, so every value has to be in the list.
        dialog.limit = int.MaxValue;
        dialog.Mark(Selected.Value);
        dialog.List.Value = values;
        dialog.FitHeight();
        dialog.OnSelected += value => dialog.Closing(() => Selected.Value = value).Invoke();
    }
}
