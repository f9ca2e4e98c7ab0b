using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Input;

/// <summary>A player in a switch box, in the player's colour while chosen. The slot None stands for all players.</summary>
public sealed class PlayerSwitchboxItem : ValueFormatter
{
    private const float Height = 96;
    private const float Edge = 5;

    private Label text = null!;

    /// <summary>A switch box of these players.</summary>
    public static ListView<PlayerSlot> Choice(IEnumerable<PlayerSlot> slots)
    {
        var choice = ListView.Choice().Sized(height: Height);
        choice.itemPrefab = MakeRow;
        choice.As<PlayerSlot>().List.Value = slots;
        return choice.As<PlayerSlot>();
    }

    public static Color ColorOf(PlayerSlot slot) =>
        Player.Defaults.FirstOrDefault(player => player.Slot == slot) is { } player ? Extensions.hexToColor(player.Color) : Color.White;

    public override void OnValueChanged(object? value)
    {
        if (value is not PlayerSlot slot) return;
        var color = ColorOf(slot);
        text.Text = slot == PlayerSlot.None ? "ALL" : slot.ToString();
        text.GetComponent<TintStateFormatter>()!.SelectedColor = slot == PlayerSlot.None ? Style.OnPaper : Color.White;
        text.OutlineColor = Style.DarkShadeOf(color);

        var tint = GetComponent<TintStateFormatter>()!;
        tint.HighlightedColor = Color.Lerp(tint.DefaultColor, color, 0.5f);
        tint.SelectedColor = color;
    }

    /// <summary>White text needs an outline to be readable on yellow and green.</summary>
    protected override void AfterUpdate()
    {
        var onColor = GetComponent<ListViewItem>() is { IsChosen: true, Value: not PlayerSlot.None };
        text.OutlineWidth = onColor ? Edge / text.Size : 0;
    }

    private static ListViewItem MakeRow()
    {
        var row = ListViewItem.Segment();
        var formatter = row.SceneObject.AddComponent<PlayerSwitchboxItem>();
        formatter.text = row.GetComponentInChildren<Label>()!.Styled(Style.ButtonText).Shrinking();
        DestroyNow(formatter.text.GetComponent<TextFormatter>());
        return row.Stretching();
    }
}
