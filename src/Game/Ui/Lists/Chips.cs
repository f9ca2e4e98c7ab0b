/*
 * Keeps the values only in the chips themselves, so the list of chips is both what is shown and
 * what `Value` returns. Setting different values replaces all chips. A click removes one chip and
 * then reports the values that are left.
 */
using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Shows short values side by side. A click on one removes it. Setting the value in code raises no event.</summary>
public sealed class Chips : Component, IView, IUiBinding<IEnumerable<object>>
{
    private readonly UiTheme theme = UiTheme.Current;
    private readonly List<ListViewItem> chips = [];

    public event Action<IEnumerable<object>>? OnValueChanged;

    public IEnumerable<object> Value
    {
        get => chips.ConvertAll(chip => chip.Value!);
        set
        {
            List<object> newValues = [.. value ?? []];
            // Equal values in the same order keep their chips, so a handler can write the reported
            // values back without a rebuild.
            if (newValues.SequenceEqual(Value)) return;
            foreach (var chip in chips) DestroyLater(chip.Hidden().SceneObject);
            chips.Clear();
            chips.AddRange(newValues.Select(MakeChip));
        }
    }

    void IView.Build() => SceneObject.AddComponent<FlowLayout>().Spacing = theme.IsEditor ? Space.Tiny : Space.Small;

    private ListViewItem MakeChip(object value)
    {
        using var hold = Waking.DeferAwake();
        // Chips can be made long after this component, so the theme captured at its creation has
        // to be current again here.
        using var usage = theme.MakeCurrent();
        var text = ListViewItem.ValueText(static shown => $"{shown}", theme.CaptionText);
        var iconSize = theme.CaptionText.Size * 1.1f;
        var closeIcon = ListViewItem.Tinted(Icon(GoogleIcons.close, iconSize));
        var height = theme.IsEditor ? 36 : 56;
        var chip = this.Add(ListViewItem.Create(text, closeIcon)).Sized(height: height);
        chip.GetComponent<Shape>()!.Radius = Shape.Pill;
        chip.GetComponentInChildren<FocusRing>()!.Radius = Shape.Pill;
        chip.Value = value;
        return chip.WhenClickedOnce(() => Remove(chip));
    }

    private void Remove(ListViewItem chip)
    {
        // Must precede the event, which reads `Value` from this list: after a click on B in A, B,
        // C, handlers get A, C.
        chips.Remove(chip);
        DestroyLater(chip.Hidden().SceneObject);
        OnValueChanged?.Invoke(Value);
    }
}
