using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>Pauses the game and calibrates tilt steering: the way the player holds the device becomes the neutral tilt.</summary>
public sealed class CalibrationDialog : Component
{
    private static readonly Color readyColor = Color.Rgb(0x2DB84B);
    private static readonly Color notReadyColor = Style.AlertRed;

    private Dialog dialog = null!;
    private Shape StatusLight = null!;
    private DirectionUi DirectionUi = null!;

    /// <summary>The landscape orientation in which the device was held last. Null until it has been held sideways.</summary>
    private ScreenOrientation? lastOrientation;
    private float previousTimeScale;
    private PlayerSlot previousPlayer;

    private static InputSettingsManager inputSettings => SettingsManager.Instance.InputSettingsManager;

    public static CalibrationDialog Open()
    {
        using var hold = Waking.DeferAwake();
        using var theme = UiTheme.Paper.MakeCurrent();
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
        DirectionUi = View<DirectionUi>();
        StatusLight = Box(notReadyColor, Shape.Pill).Named("Status Light").Sized(32, 32);
        var status = Row(StatusLight, Caption("HELD SIDEWAYS"));
        dialog.Body = Column(gap: Space.Medium, DirectionUi, status).Aligned(Corner.Center).Padded(Space.Small).Transform;
        dialog.AddAction(icon: null, "CALIBRATE", ButtonLook.Neutral, Calibrate);
        dialog.AddAction(icon: null, "SAVE", ButtonLook.Confirm, Save);
    }

    protected override void Awake()
    {
        previousTimeScale = Clock.Scale;
        Clock.Scale = 0;
        previousPlayer = inputSettings.Player.Value;
        inputSettings.Player.Value = Player.Defaults[0].Slot;
        inputSettings.SelectedInput.Value = inputSettings.GyroController;
    }

    protected override void Update()
    {
        if (Sensors.HeldAs is ScreenOrientation.LandscapeLeft or ScreenOrientation.LandscapeRight) lastOrientation = Sensors.HeldAs;
        StatusLight.Color = lastOrientation is null ? notReadyColor : readyColor;

        var axes = inputSettings.GyroController.Axes;
        var direction = new Vector2(axes[0], axes[1]);
        DirectionUi.Direction = direction.Length > 1 ? direction.Normalized : direction;
    }

    /// <summary>Resumes the clock if the scene ends while the dialog is open.</summary>
    protected override void OnDestroy()
    {
        // Save() restores the clock itself, and disables this component.
        if (Enabled) Clock.Scale = 1;
    }

    private static void Calibrate()
    {
        inputSettings.DeviceTilt.Value = Accelerometer.YOffsetAngle;
        TiltSteering.CacheReference();
    }

    /// <summary>Saves the screen orientation and closes the dialog. The tilt is only saved by <see cref="Calibrate"/>.</summary>
    private void Save()
    {
        Context.Settings.GyroSettings.TriggerCalibration = false;
        SettingsManager.Instance.VideoSettingsManager.Orientation.Value = lastOrientation ?? VideoSettingsManager.OrientationList[0];

        // The dialog may have been opened from the controls page of a paused race. So restore the pause and the player who is set up there.
        Clock.Scale = previousTimeScale;
        inputSettings.Player.Value = previousPlayer;
        inputSettings.SelectedInput.Value = inputSettings.GyroController;
        Enabled = false;
        dialog.Close();
    }
}
