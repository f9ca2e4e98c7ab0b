using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>Lets players show how they like to hold the device, and on which of its long sides. The game waits meanwhile.</summary>
public sealed class CalibrationDialog : Component
{
    private static readonly Color green = Color.Rgb(0x2DB84B);

    private Dialog dialog = null!;
    private Shape StatusLight = null!;
    private DirectionUi DirectionUi = null!;
    private ScreenOrientation? lastOrientation;
    private float scaleBefore;
    private PlayerSlot playerBefore;

    private static InputSettingsManager inputSettings => SettingsManager.Instance.InputSettingsManager;

    public static CalibrationDialog Open()
    {
        using var hold = Waking.HoldBack();
        using var look = UiTheme.Paper.Use();
        var calibration = View<Dialog>().SceneObject.AddComponent<CalibrationDialog>();
        calibration.Build();
        return calibration;
    }

    private void Build()
    {
        dialog = GetComponent<Dialog>()!;
        dialog.TitleIcon = GoogleIcons.screen_rotation;
        dialog.TitleLabel = "CALIBRATE TILT";
        dialog.Message = "HOLD YOUR DEVICE AS YOU LIKE TO PLAY";
        dialog.Body = Column(gap: Space.Medium,
                DirectionUi = View<DirectionUi>(),
                Row(StatusLight = Box(Style.Delete, Shape.Pill).Named("Status Light").Sized(32, 32), Caption("HELD SIDEWAYS")))
            .Aligned(Corner.Center).Padded(Space.Small).Transform;
        dialog.AddAction(null, "CALIBRATE", ButtonLook.Neutral, Calibrate);
        dialog.AddAction(null, "SAVE", ButtonLook.Confirm, Save);
    }

    protected override void Awake()
    {
        scaleBefore = Clock.Scale;
        Clock.Scale = 0;
        playerBefore = inputSettings.Player.Value;
        inputSettings.Player.Value = Player.Defaults[0].Slot;
        inputSettings.SelectedInput.Value = inputSettings.GyroController;
    }

    protected override void Update()
    {
        if (Sensors.HeldAs is ScreenOrientation.LandscapeLeft or ScreenOrientation.LandscapeRight) lastOrientation = Sensors.HeldAs;
        StatusLight.Color = lastOrientation is null ? Style.Delete : green;

        var axes = inputSettings.GyroController.Axes;
        var direction = new Vector2(axes[0], axes[1]);
        DirectionUi.Direction = direction.Length > 1 ? direction.Normalized : direction;
    }

    /// <summary>If the dialog ends together with its scene, the clock has to run again for the next one.</summary>
    protected override void OnDestroy()
    {
        // Save disables the component, because it sets the clock itself.
        if (Enabled) Clock.Scale = 1;
    }

    private static void Calibrate()
    {
        inputSettings.DeviceTilt.Value = Accelerometer.YOffsetAngle;
        TiltSteering.CacheReference();
    }

    /// <summary>Stores the result, and lets the game go on as it was before the dialog.</summary>
    private void Save()
    {
        Context.Settings.GyroSettings.TriggerCalibration = false;
        SettingsManager.Instance.VideoSettingsManager.Orientation.Value = lastOrientation ?? VideoSettingsManager.OrientationList[0];

        // There may be a page below the dialog. It stays paused, and keeps its player.
        Clock.Scale = scaleBefore;
        inputSettings.Player.Value = playerBefore;
        inputSettings.SelectedInput.Value = inputSettings.GyroController;
        Enabled = false;
        dialog.Close();
    }
}
