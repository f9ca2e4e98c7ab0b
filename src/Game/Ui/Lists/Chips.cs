using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Shows a few short values, each with a cross that removes it. Setting the value in code raises no event.</summary>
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
            if (newValues.SequenceEqual(Value)) return;
            foreach (var chip in chips) DestroyLater(chip.Hidden().SceneObject);
            chips.Clear();
            chips.AddRange(newValues.Select(MakeChip));
        }
    }

    void IView.Build() => SceneObject.AddComponent<FlowLayout>().Spacing = theme.IsWork ? Space.Tiny : Space.Small;

    private ListViewItem MakeChip(object value)
    {
        using var hold = Waking.HoldBack();
        using var usage = theme.Use();
        var chip = this.Add(ListViewItem.Create(
            ListViewItem.ValueText(static shown => $"{shown}", theme.CaptionText),
            ListViewItem.Tinted(Icon(GoogleIcons.close, theme.CaptionText.Size * 1.1f))));
        chip.Sized(height: theme.IsWork ? 36 : 56).GetComponent<Shape>()!.Radius = Shape.Pill;
        chip.GetComponentInChildren<FocusRing>()!.Radius = Shape.Pill;
        chip.Value = value;
        return chip.WhenClickedOnce(() => Remove(chip));
    }

    private void Remove(ListViewItem chip)
    {
        chips.Remove(chip);
        DestroyLater(chip.Hidden().SceneObject);
        OnValueChanged?.Invoke(Value);
    }
}
