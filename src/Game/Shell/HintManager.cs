using Rollendra.Engine.Input;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>Tells beginners how to steer and that the time left over counts in the next level. Congratulates after a campaign.</summary>
public sealed class HintManager : Component
{
    private const float Seconds = 5;
    private const float StartDelay = 0.5f;
    private const float EndDelay = 0.2f;

    /// <summary>How far notices are lowered so that they don't cover the first ball.</summary>
    private const float BelowBall = 170;
    private const string Tilt = "Rotate your device to move the ball";

    private static readonly string[] directions = ["Up", "Down", "Left", "Right"];

    private CampaignProgressManager campaignProgressData = null!;
    private string? levelName;

    /// <summary>The menu has its buttons on the left.</summary>
    private Toast Lane => levelName == "Menu" ? Toasts.Instance.Right : Toasts.Instance.Left;

    /// <summary>Joins the names. If they are the four directions of one stick, returns only the stick's name.</summary>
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

    /// <summary>Shows hints when the race begins, and congratulates whoever wins the campaign's last level.</summary>
    private void PrepareHints(Level level)
    {
        if (Context.Instance.GameProgressManager.Current is not { } progress) return;
        campaignProgressData = progress;
        levelName = level.Name;

        var game = GameManager.Instance!.GameplayManager!;
        if (Context.Settings.HintsEnabled) game.OnPrepare += () => After(Wait.Seconds(StartDelay), ShowStartHints);
        game.OnEnd += won =>
        {
            var isLast = progress.Campaign.ChapterLevels.LastOrDefault()?.Level == level;
            if (won && isLast && game is RaceManager { SetsTime: true }) After(Wait.Seconds(EndDelay), Congratulate);
        };
    }

    private static void Congratulate() =>
        Toasts.Instance.Top.Show(GoogleIcons.star, "Congratulations", "You have completed all levels in the campaign", Seconds);

    /// <summary>Explains the controls in the first level, and the bonus time in the first level that can have any.</summary>
    private void ShowStartHints()
    {
        var progress = campaignProgressData;
        var isInCampaign = progress.CampaignLevelByName(levelName!) is not null;
        if (!isInCampaign || progress.GetLevelResult(levelName!) is { Finished: true }) return;

        // With two views side by side, the first ball rolls just where the notices appear, so they are shown further down.
        if (CameraManager.Instance!.Cameras.Count == 2) Lane.Lower(BelowBall);

        var chapters = progress.Campaign.Chapters;
        var firstLevel = chapters.FirstOrDefault()?.Levels.FirstOrDefault();
        if (firstLevel?.Name == levelName) ShowControlsHints();

        // Time is passed on only within a chapter.
        var firstLevelWithBonus = chapters.FirstOrDefault(chapter => chapter.Levels.Count > 1)?.Levels[1];
        if (firstLevelWithBonus?.Name == levelName)
            Lane.Show(GoogleIcons.timer, "Time", "Remaining time from previous level is added", Seconds);
    }

    private void ShowControlsHints()
    {
        if (Context.Settings.Input[PlayerSlot.P1].InputDevices.FirstOrDefault()?.Find() is not { } device) return;

        if (device == SteeringDevices.Gyro && Context.Settings.GyroSettings.Experimental)
            ShowControlsHint(Tilt + "\nrecalibrate the position by clicking the button above this message", 2 * Seconds);
        else if (HintFor(device) is { } hint) ShowControlsHint(hint, Seconds);
        ShowControlsHint("Controls can be changed in Options when game is paused", Seconds);
    }

    private void ShowControlsHint(string message, float seconds) => Lane.Show(GoogleIcons.games, "Controls", message, seconds);

    private static string? HintFor(InputController device) => device switch
    {
        KeyboardController => $"Use {string.Join(", ", MovementKeysOf(device))} to move the ball",
        GamepadController => $"Use {NameElements(MovementKeysOf(device))} to move the ball",
        { Name: SteeringDevices.JoystickName } => "Move joystick in the corner to move the ball",
        { Name: SteeringDevices.SwipeName } => "Move your finger across the screen",
        _ => device == SteeringDevices.Gyro ? Tilt : null,
    };

    private static List<string> MovementKeysOf(InputController device) =>
        PlayerControls.MapsOf(PlayerSlot.P1, device)[0].Bindings.ConvertAll(DeviceNames.NameOf);
}
