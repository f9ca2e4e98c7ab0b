using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>A list of devices with check boxes. It is updated when a device is plugged in or unplugged.</summary>
public sealed class DeviceList : Component
{
    /// <summary>Room for the focus ring.</summary>
    private const float Margin = 12;

    /// <summary>Half of the last row is cut off, to show that the list can be scrolled.</summary>
    private const float MaxVisibleRows = 6.5f;

    public ListView List { get; private set; } = null!;

    public PlayerSlot Slot
    {
        get;
        set
        {
            field = value;
            Refresh();
        }
    }

    /// <param name="selectableRows">If true, a click on a row selects the device. If false, it toggles the row's check box.</param>
    public static DeviceList Create(bool selectableRows)
    {
        using var hold = Waking.DeferAwake();
        var rows = Column(gap: Space.Tiny).Padded(Margin);
        var devices = Scroll(rows).Named("Devices").SceneObject.AddComponent<DeviceList>();
        devices.List = ListView.AddTo(rows, () => DeviceRow.Create(devices, selectableRows));
        return devices;
    }

    public void Toggle(InputController controller)
    {
        var slot = Slot;
        DeviceChoice.Toggle(slot, controller);
        if (!DeviceChoice.Has(slot, controller)) return;

        SettingsManager.Instance.InputSettingsManager.SelectedInput.Value = controller;
        if (controller == SteeringDevices.Gyro && Context.Settings.GyroSettings.TriggerCalibration) CalibrationDialog.Open();
    }

    protected override void OnEnable()
    {
        PlayerControls.Changed += Refresh;
        Refresh();
    }

    protected override void OnDisable() => PlayerControls.Changed -= Refresh;

    private void Refresh()
    {
        List.List.Value = DeviceChoice.OfferedTo(Slot);
        var rows = MathF.Min(List.Rows.Count, MaxVisibleRows);
        this.GetOrAddComponent<LayoutElement>().PreferredHeight = rows * (UiTheme.Play.RowHeight + Space.Tiny) - Space.Tiny + 2 * Margin;
    }
}
