using Rollendra.Engine.Input;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>Explains the controls and the bonus time to beginners, and congratulates players who complete a campaign.</summary>
public sealed class HintManager : Component
{
    /// <summary>How long a hint is shown, in seconds.</summary>
    private const float HintDuration = 5;
    private const float StartDelay = 0.5f;
    private const float EndDelay = 0.2f;

    /// <summary>How far hints are moved down in split screen if they can't be at the top, so that they cover less of the balls.</summary>
    private const float SplitScreenOffset = 170;
    private const string TiltHint = "Rotate your device to move the ball";

    private static readonly string[] directions = ["Up", "Down", "Left", "Right"];

    private CampaignProgressManager campaignProgressData = null!;
    private string? levelName;

    /// <summary>Hints appear on the left. In the menu they appear on the right, because its buttons are on the left.</summary>
    private Toast HintToast => levelName == "Menu" ? Toasts.Instance.Right : Toasts.Instance.Left;

    /// <summary>Joins the names of inputs. If they are the four directions of one stick, returns only the stick's name.</summary>
    public static string NameElements(IReadOnlyList<string> names)
    {
        const string right = " Right";
        var stick = names.FirstOrDefault(name => name.EndsWith(right, StringComparison.Ordinal))?[..^right.Length];
        var isWholeStick = Array.TrueForAll(directions, direction => names.Contains($"{stick} {direction}"));
        return isWholeStick ? stick! : string.Join(", ", names);
    }

    protected override void Awake()
    {
        if (GameManager.Instance is { } game) game.OnLevelLoadedAutoTrigger += PrepareHints;
    }

    /// <summary>Schedules the hints for the start of the race, and the congratulations for the end of the campaign's last level.</summary>
    private void PrepareHints(Level level)
    {
        if (Context.Instance.GameProgressManager.Current is not { } progress) return;
        campaignProgressData = progress;
        levelName = level.Name;

        var game = GameManager.Instance!.GameplayManager!;
        if (Context.Settings.HintsEnabled) game.OnPrepare += () => After(Wait.Seconds(StartDelay), ShowStartHints);
        game.OnEnd += won =>
        {
            var isLastLevel = progress.Campaign.ChapterLevels.LastOrDefault()?.Level == level;

            // A level author's test race from the middle of the track doesn't count.
            if (won && isLastLevel && game is RaceManager { CountsForRecords: true }) After(Wait.Seconds(EndDelay), Congratulate);
        };
    }

    private static void Congratulate() =>
        Toasts.Instance.Top.Show(GoogleIcons.star, "Congratulations", "You have completed all levels in the campaign", HintDuration);

    /// <summary>Explains the controls in the campaign's first level, and the bonus time in the first level that can get a bonus.</summary>
    private void ShowStartHints()
    {
        var progress = campaignProgressData;
        var isInCampaign = progress.CampaignLevelByName(levelName!) is not null;
        if (!isInCampaign || progress.GetLevelResult(levelName!) is { Finished: true }) return;

        if (CameraManager.Instance!.Cameras.Count > 1) MakeRoomInSplitScreen();

        var chapters = progress.Campaign.Chapters;
        var firstLevel = chapters.FirstOrDefault()?.Levels.FirstOrDefault();
        if (firstLevel?.Name == levelName) ShowControlsHints();

        // The time left over in a level is added to the next one, but only within a chapter. So a chapter's first level has no bonus.
        var firstLevelWithBonus = chapters.FirstOrDefault(chapter => chapter.Levels.Count > 1)?.Levels[1];
        if (firstLevelWithBonus?.Name == levelName)
            HintToast.Show(GoogleIcons.timer, "Time", "Remaining time from previous level is added", HintDuration);
    }

    /// <summary>Moves the hints to the top, where they cover neither the balls at the start nor the players' badges.</summary>
    private void MakeRoomInSplitScreen()
    {
        // The hint for tilt steering says that the button for recalibration is above it, so it has to stay below that button.
        if (SceneManager.Find<CalibrateButton>() is null) HintToast.MoveToTop();
        else HintToast.Lower(SplitScreenOffset);
    }

    private void ShowControlsHints()
    {
        if (Context.Settings.Input[PlayerSlot.P1].InputDevices.FirstOrDefault()?.FindOrReserve() is not { } device) return;

        // The button for recalibration is only visible in experimental mode.
        if (device == SteeringDevices.Gyro && Context.Settings.GyroSettings.Experimental)
            ShowControlsHint(TiltHint + "\nrecalibrate the position by clicking the button above this message", 2 * HintDuration);
        else if (HintFor(device) is { } hint) ShowControlsHint(hint, HintDuration);
        ShowControlsHint("Controls can be changed in Options when game is paused", HintDuration);
    }

    private void ShowControlsHint(string message, float seconds) => HintToast.Show(GoogleIcons.games, "Controls", message, seconds);

    private static string? HintFor(InputController device) => device switch
    {
        KeyboardController => $"Use {string.Join(", ", MovementKeysOf(device))} to move the ball",
        GamepadController => $"Use {NameElements(MovementKeysOf(device))} to move the ball",
        { Name: SteeringDevices.JoystickName } => "Move joystick in the corner to move the ball",
        { Name: SteeringDevices.SwipeName } => "Move your finger across the screen",
        _ => device == SteeringDevices.Gyro ? TiltHint : null,
    };

    private static List<string> MovementKeysOf(InputController device) =>
        PlayerControls.MapsOf(PlayerSlot.P1, device)[0].Bindings.ConvertAll(DeviceNames.NameOf);
}
