using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>A device in a player's list: its icon and name, a note on who has it, and a box that is ticked if it is chosen.</summary>
public sealed class DeviceRow : ValueFormatter
{
    private const float BoxSize = 48;
    private const float BoxRadius = BoxSize / 4;
    private const float TickReach = 14;

    private readonly UiTheme theme = UiTheme.Current;
    private DeviceList list = null!;
    private Label icon = null!;
    private Label title = null!;
    private Label note = null!;
    private Shape box = null!;
    private TintStateFormatter fill = null!;
    private Label check = null!;
    private InputController? controller;

    /// <summary>The button on the box. Null if a click anywhere on the row ticks it.</summary>
    public Button? Tick { get; private set; }

    public static ListViewItem Create(DeviceList list, bool ticksByBox)
    {
        using var hold = Waking.HoldBack();
        var row = ListViewItem.Create();
        row.SceneObject.AddComponent<DeviceRow>().Build(list, ticksByBox);
        return row;
    }

    public override void OnValueChanged(object? value)
    {
        if (value is not InputController device) return;
        controller = device;
        icon.Text = DeviceNames.IconOf(device);
        title.Text = DeviceNames.TitleOf(device);

        var chosen = DeviceChoice.Has(list.Slot, device);
        note.ShowText(NoteOn(device, chosen));
        box.SceneObject.Active = list.Slot != PlayerSlot.None;
        fill.SceneObject.Active = chosen;
    }

    /// <summary>Fills the row: an icon, the device's name with a note below it, and a tick box.</summary>
    private void Build(DeviceList owner, bool ticksByBox)
    {
        list = owner;
        fill = TintStateFormatter.Attach(Box(theme.Chosen, BoxRadius).Fill(), theme.Chosen, theme.Chosen, theme.OnChosen);
        this.Holds(
            icon = ListViewItem.Tinted(Icon("", 56)).Sized(width: 64),
            Column(gap: 0,
                title = ListViewItem.Tinted(Text("", Style.SmallButton).WithoutMarkup().Shrinking()),
                note = Text("", Style.Caption).Shrinking()).Stretching(),
            box = Box(Color.Clear, BoxRadius + 1).Stroked(theme.Disabled, theme.Stroke).Sized(BoxSize, BoxSize).Holds(
                fill.Holds(check = Icon(GoogleIcons.check, BoxSize * 0.85f).Fill())));
        TintStateFormatter.Attach(note, theme.Text2, theme.Text2, Style.OnPaper2);
        TintStateFormatter.Attach(check, theme.OnChosen, theme.OnChosen, theme.Chosen);
        if (ticksByBox) AddTickButton();
        else UseWholeRow();
    }

    private void AddTickButton()
    {
        GetComponent<TintStateFormatter>()!.DefaultColor = Color.Clear;
        // Larger than the box, so that it is easy to hit. The focus ring still surrounds the box alone.
        var area = box.Add(Box(Color.Clear).Named("Tick").Fill(-TickReach, -TickReach, -TickReach, -TickReach));
        Tick = area.SceneObject.AddComponent<Button>().WithSound("toggle").WhenClicked(Toggle);
        FocusRing.Attach(Tick, BoxRadius).Fill(TickReach, TickReach, TickReach, TickReach);
    }

    private void UseWholeRow()
    {
        foreach (var tint in GetComponentsInChildren<TintStateFormatter>(includeInactive: true)) tint.IgnoresChoice = true;
        GetComponent<ListViewItem>()!.WhenClicked(Toggle);
    }

    private void Toggle() => list.Toggle(controller!);

    /// <summary>What the row says about a device that this player hasn't chosen or can't use now.</summary>
    private string NoteOn(InputController device, bool chosen)
    {
        if (!device.Connected) return "NOT CONNECTED";
        if (chosen || list.Slot == PlayerSlot.None) return "";
        if (PlayerControls.PlayerOf(list.Slot).Has(device)) return "AUTOMATIC";

        // A gamepad can only belong to one player, so the note says whose it is.
        if (device is not GamepadController) return "";
        var owner = InputLibrary.Players.FirstOrDefault(player => player.Has(device));
        return owner?.Name ?? "";
    }
}
