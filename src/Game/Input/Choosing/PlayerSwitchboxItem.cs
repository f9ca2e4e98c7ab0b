using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Input;

/// <summary>A segment of a control for picking a player, in the player's colour. The slot None stands for all players.</summary>
public sealed class PlayerSwitchboxItem : ValueFormatter
{
    private const float Height = 96;
    private const float OutlineThickness = 5;

    private Label text = null!;

    /// <summary>Makes a control for picking a player, with one segment for each of these slots.</summary>
    public static ListView<PlayerSlot> Choice(IEnumerable<PlayerSlot> slots)
    {
        var choice = ListView.Choice().Sized(height: Height);
        choice.CreateRow = MakeRow;
        choice.As<PlayerSlot>().List.Value = slots;
        return choice.As<PlayerSlot>();
    }

    public static Color ColorOf(PlayerSlot slot) =>
        Player.Defaults.FirstOrDefault(player => player.Slot == slot) is { } player ? Extensions.hexToColor(player.Color) : Color.White;

    public override void OnValueChanged(object? value)
    {
        if (value is not PlayerSlot slot) return;
        var isForAll = slot == PlayerSlot.None;
        var color = ColorOf(slot);
        text.Text = isForAll ? "ALL" : slot.ToString();
        text.GetComponent<TintStateFormatter>()!.SelectedColor = isForAll ? Style.OnPaper : Color.White;
        text.OutlineColor = Style.DarkShadeOf(color);

        var background = GetComponent<TintStateFormatter>()!;
        background.HighlightedColor = Color.Lerp(background.DefaultColor, color, 0.5f);
        background.SelectedColor = color;
    }

    /// <summary>White text needs an outline to be readable on yellow and green.</summary>
    protected override void AfterUpdate()
    {
        var onColor = GetComponent<ListViewItem>() is { IsChosen: true, Value: not PlayerSlot.None };
        text.OutlineWidth = onColor ? OutlineThickness / text.Size : 0;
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
