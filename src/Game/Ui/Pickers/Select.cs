using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>One of many values, chosen from a list that can be searched. It announces also what code sets.</summary>
public sealed class Select : PickerField
{
    private object? typed;

    /// <summary>It can be used as soon as it is built; this only shows its face anew.</summary>
    public void Initialize() => Refresh();

    public Select<T> As<T>() => TypedView.Of(this, ref typed, () => new Select<T>(this));

    protected override void Choose(object? value)
    {
        base.Choose(value);
        Choice.Announce(value);
    }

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
        dialog.OnSelected += value => dialog.Closing(() => Selected.Value = value)();
    }
}
