using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>A device in a player's list: its icon and name, a note on who has it, and a check box that tells if it is chosen.</summary>
public sealed class DeviceRow : ValueFormatter
{
    private const float CheckBoxSize = 48;
    private const float CheckBoxRadius = CheckBoxSize / 4;
    private const float ClickMargin = 14;

    private readonly UiTheme theme = UiTheme.Current;
    private DeviceList list = null!;
    private Label icon = null!;
    private Label title = null!;
    private Label note = null!;
    private Shape checkBox = null!;
    private TintStateFormatter checkedFill = null!;
    private Label checkMark = null!;
    private InputController? controller;

    /// <summary>The button on the check box. Null if a click anywhere on the row toggles the device.</summary>
    public Button? CheckBox { get; private set; }

    public static ListViewItem Create(DeviceList list, bool selectableRows)
    {
        using var hold = Waking.DeferAwake();
        var row = ListViewItem.Create();
        row.SceneObject.AddComponent<DeviceRow>().Build(list, selectableRows);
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

        // The slot None lists the devices only to set up their keys. They can't be chosen there.
        checkBox.SceneObject.Active = list.Slot != PlayerSlot.None;
        checkedFill.SceneObject.Active = chosen;
    }

    /// <summary>Adds the row's parts: an icon, the device's name with a note below it, and a check box.</summary>
    private void Build(DeviceList owner, bool selectableRows)
    {
        list = owner;
        var filledBox = Box(theme.Chosen, CheckBoxRadius).Fill();
        checkedFill = TintStateFormatter.Attach(filledBox, normal: theme.Chosen, highlighted: theme.Chosen, selected: theme.OnChosen);
        icon = ListViewItem.Tinted(Icon("", 56)).Sized(width: 64);
        title = ListViewItem.Tinted(Text("", Style.SmallButton).WithoutMarkup().Shrinking());
        note = Text("", Style.Caption).Shrinking();
        var texts = Column(gap: 0, title, note).Stretching();
        checkBox = Box(Color.Clear, CheckBoxRadius + 1).Stroked(theme.Disabled, theme.Stroke).Sized(CheckBoxSize, CheckBoxSize);
        checkMark = Icon(GoogleIcons.check, CheckBoxSize * 0.85f).Fill();
        this.Holds(icon, texts, checkBox.Holds(checkedFill.Holds(checkMark)));
        TintStateFormatter.Attach(note, normal: theme.MutedText, highlighted: theme.MutedText, selected: Style.OnPaper2);
        TintStateFormatter.Attach(checkMark, normal: theme.OnChosen, highlighted: theme.OnChosen, selected: theme.Chosen);
        if (selectableRows)
        {
            // A row only has a background while it is highlighted or selected.
            GetComponent<TintStateFormatter>()!.DefaultColor = Color.Clear;
            AddCheckBoxButton();
        }
        else
        {
            ToggleByWholeRow();
        }
    }

    private void AddCheckBoxButton()
    {
        // The clickable area is larger than the check box, so that it is easy to hit. The focus ring surrounds only the check box.
        var area = checkBox.Add(Box(Color.Clear).Named("Tick").Fill(-ClickMargin, -ClickMargin, -ClickMargin, -ClickMargin));
        CheckBox = area.SceneObject.AddComponent<Button>().WithSound("toggle").WhenClicked(Toggle);
        FocusRing.Attach(CheckBox, CheckBoxRadius).Fill(ClickMargin, ClickMargin, ClickMargin, ClickMargin);
    }

    private void ToggleByWholeRow()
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
