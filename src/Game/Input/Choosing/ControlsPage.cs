/*
 * Ties the choice of a player slot and a device to the settings that fit that device. The state
 * lies in Options.Player and Options.SelectedInput, which Build binds to the two lists and the
 * preview. A new player leads to Refresh, which updates the device list and selects a device; a
 * new device leads to ShowDevice, which shows or hides the parts of the larger panel. While the
 * page is enabled, PlayerControls.Changed runs Refresh too. Corners and resets are written for the
 * current Slot and Device, then applied and saved.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>The page on which players choose their devices and set them up.</summary>
public sealed class ControlsPage : GONavLink, IView
{
    public const string PageName = "Controls";

    private const float Height = 692;

    /// <summary>
    /// The order matters: CornerChoice puts these into two columns, so the top corners come before
    /// the bottom ones. ScreenPosition.None must stay out, because JoystickFormatter.CornerOf
    /// throws for it.
    /// </summary>
    private static readonly ScreenPosition[] allCorners =
        [ScreenPosition.TopLeft, ScreenPosition.TopRight, ScreenPosition.BottomLeft, ScreenPosition.BottomRight];

    private ListView<PlayerSlot> players = null!;
    private DeviceList devices = null!;
    private Label icon = null!;
    private Label title = null!;
    private OldButton reset = null!;
    private BindingList bindings = null!;
    private ListView corners = null!;
    private Component tilt = null!;
    private Label advice = null!;
    private InputPreview preview = null!;

    public override string? AlternativeName => PageName;

    private static InputSettingsManager Options => SettingsManager.Instance.InputSettingsManager;

    private static PlayerSlot Slot => Options.Player.Value;

    /// <summary>
    /// Falls back to the keyboard while nothing is selected, as after OnEnterCallback clears the
    /// selection, so callers needn't handle null.
    /// </summary>
    private static InputController Device => Options.SelectedInput.Value ?? InputLibrary.Keyboard;

    void IView.Build()
    {
        players = PlayerSwitchboxItem.Choice(Enum.GetValues<PlayerSlot>());
        this.Fill().Holds(PageBody.Around(
            Row(gap: Space.Wide,
                Column(gap: 28,
                        players.Backing,
                        Panel(devices = DeviceList.Create(selectableRows: true).Sized(flexibleHeight: 1)).Padded(Space.Tiny))
                    .Stretching(0.35f).Sized(height: Height),
                Panel(
                        Row(
                                icon = Icon("", 56, Style.Text2).Sized(width: 80),
                                title = Text("", Style.SmallButton).WithoutMarkup().Shrinking().Stretching(),
                                reset = PushButton(GoogleIcons.restore, "RESET TO DEFAULTS", null, Style.Caption, Style.SliderRadius)
                                    .Sized(height: 64).WhenClicked(ResetBindings))
                            .Padded(new Padding(0, 0, 12, 0)).Sized(height: 92),
                        Row(gap: Space.Large,
                                Column(
                                    bindings = View<BindingList>(),
                                    corners = CornerChoice(),
                                    tilt = TiltOptions(),
                                    advice = Text("", Style.Row, Style.Text2, TextAlign.Center).Wrapping()).Stretching(),
                                preview = InputPreview.Create())
                            .Padded(new Padding(0, 0, 12, 0)).Sized(flexibleHeight: 1))
                    .Padded(new Padding(20, Space.Small, 20, Space.Wide)).Stretching(0.65f).Sized(height: Height))));

        Options.Player.BindProperty(players.Value);
        Options.Player.BindProperty(preview);
        Options.Player.Subscribe(this, _ => Refresh());
        Options.SelectedInput.BindProperty(devices.List.As<InputController?>().Value);
        Options.SelectedInput.Subscribe(this, _ => ShowDevice());
    }

    protected override void OnEnterCallback()
    {
        // Cleared before the player is set, so that Refresh can't keep the device from an earlier
        // visit and looks for one that the player has chosen.
        Options.SelectedInput.Value = null;
        Options.Player.Value = Context.Settings.RacePlayers[0].Slot;
        // The slot's number serves as the row index. This works only while it matches the slot's
        // place in Enum.GetValues, from which Build fills the list.
        players.Backing.Rows[(int)Slot].Select();
    }

    protected override void OnEnable() => PlayerControls.Changed += Refresh;

    protected override void OnDisable() => PlayerControls.Changed -= Refresh;

    /// <summary>The four corners of the screen, in one of which the on-screen control lies.</summary>
    private static ListView CornerChoice()
    {
        var grid = Element<GridLayout>("Corners");
        grid.Columns = 2;
        grid.CellSize = new Vector2(340, 220);
        grid.Spacing = Vector2.One * Space.Medium;
        grid.ChildAlign = Corner.Center;

        var list = ListView.AddTo(grid, JoystickFormatter.MakeRow);
        list.As<ScreenPosition>().List.Value = allCorners;
        list.As<ScreenPosition>().Value.OnValueChanged += MoveControl;
        return list;
    }

    /// <summary>
    /// The corner list is visible only if ShowDevice found a position in the slot's settings, so a
    /// click there finds an entry for the slot.
    /// </summary>
    private static void MoveControl(ScreenPosition corner)
    {
        Context.Settings.Input[Slot].Place(Device, corner);
        InputSettingsManager.ApplyAndSave();
    }

    private static ColumnLayout TiltOptions()
    {
        var angle = OptionRows.Slider(Options.DeviceTilt, min: 0, max: 90, step: 1, "0'°'");
        return Column(gap: Space.Medium,
                OptionRows.Line("NEUTRAL TILT", angle, width: 400),
                OptionRows.Switch("EXPERIMENTAL TILT", Options.ExperimentalTilt),
                PushButton(GoogleIcons.screen_rotation, "CALIBRATE").WhenClicked(() => CalibrationDialog.Open()))
            .Padded(new Padding(Space.Small, 0));
    }

    /// <summary>After the reset the button is disabled, so the focus moves to the first action.</summary>
    private void ResetBindings()
    {
        // Needs at least one BindingRow below the list. Without one this line throws, and the
        // reset isn't reached.
        bindings.GetComponentInChildren<BindingRow>()!.Select();
        new Rebinding(Slot, Device).Reset();
    }

    /// <summary>Keeps the device that is being set up, unless another player was chosen or the device isn't offered any more.</summary>
    private void Refresh()
    {
        // Compared before the next line overwrites the list's slot, which still holds the player
        // of the previous refresh.
        var isOtherPlayer = devices.Slot != Slot;
        devices.Slot = Slot;
        var offered = DeviceChoice.OfferedTo(Slot);
        // Candidates in order: the current device, the first offered one that the player has
        // chosen, the first offered one. After a switch from a player with the keyboard to one who
        // has chosen only a gamepad, the first is skipped and the gamepad is selected, even if the
        // keyboard is offered too. For the slot None, Has is false for every device, so offered[0]
        // is the fallback.
        var kept = isOtherPlayer ? null : offered.Find(device => device == Options.SelectedInput.Value);
        Options.SelectedInput.Value = kept ?? offered.Find(device => DeviceChoice.Has(Slot, device)) ?? offered[0];
    }

    /// <summary>Shows what can be set for the chosen device: its keys, its corner of the screen or its tilt.</summary>
    private void ShowDevice()
    {
        // The game's own controllers, such as the mouse and the on-screen joystick, have no keys that could be changed.
        var device = Device;
        var rebinding = device is CustomController ? null : new Rebinding(Slot, device);
        // A slot without input settings gives null here, which counts as no corner, just like a
        // device that has no position.
        var corner = Context.Settings.Input.GetValueOrDefault(Slot)?.PositionOf(device) ?? ScreenPosition.None;
        var isOnScreenControl = corner != ScreenPosition.None;

        icon.Text = DeviceNames.IconOf(device);
        // A gamepad appears under its own name here, not under the numbered title that TitleOf
        // would give it.
        title.Text = device is GamepadController ? device.Name.ToUpperInvariant() : DeviceNames.TitleOf(device);
        reset.SceneObject.Active = rebinding != null;
        reset.Interactable = rebinding is { IsChanged: true };
        bindings.SceneObject.Active = rebinding != null;
        if (rebinding != null) bindings.Show(rebinding);
        corners.SceneObject.Active = isOnScreenControl;
        var selectedCorner = corners.As<ScreenPosition>().Value;
        // For a device without a corner this is None, which isn't among the list's four values.
        selectedCorner.Value = corner;
        tilt.SceneObject.Active = device == SteeringDevices.Gyro;
        advice.ShowText(AdviceOn(device));

        // The mouse and the on-screen controls only steer in a race, so there is nothing to preview.
        preview.SceneObject.Active = Slot != PlayerSlot.None && device != SteeringDevices.Mouse && !isOnScreenControl;
    }

    private static string? AdviceOn(InputController device) => device switch
    {
        { Type: InputDeviceType.Mouse } => "IN A RACE, MOVE THE MOUSE TO PUSH THE BALL",
        CustomController { Name: SteeringDevices.SwipeName } => "MOVE YOUR FINGER ACROSS THE SCREEN",
        _ => null,
    };
}
