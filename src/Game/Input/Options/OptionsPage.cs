using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Input.OptionRows;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>All options but the controls, in the menu and in a paused level.</summary>
public sealed class OptionsPage : GONavLink, IView
{
    private const float Gap = 28;
    private const float VolumeStep = 0.01f;

    private static readonly int[] frameLimits = [0, 30, 60, 120];

    private ControlsPage controls = null!;
    private OldButton controlsButton = null!;
    private AudioSource sample = null!;

    public override string? AlternativeName => "Options";

    private static AudioSettingsManager Audio => SettingsManager.Instance.AudioSettingsManager;

    private static VideoSettingsManager Video => SettingsManager.Instance.VideoSettingsManager;

    private static GameplaySettingsManager Game => SettingsManager.Instance.GameplaySettingsManager;

    /// <summary>Adds this page to a scene, together with the controls page that it leads to.</summary>
    public static OptionsPage AddTo(GameNavigation frame) =>
        frame.AddPage<OptionsPage>().With(page => page.controls = frame.AddPage<ControlsPage>());

    void IView.Build() => this.Fill().Holds(
        sample = Sound("bumper"),
        PageBody.Around(Row(gap: Gap,
            Column(gap: Space.Medium,
                Section("SOUND",
                    Switch("SOUND", Audio.Enabled),
                    Line("MASTER", Volume(Audio.MasterVolume, PlayTick)),
                    Line("MUSIC", Volume(Audio.AmbientVolume, null)),
                    Line("EFFECTS", Volume(Audio.EffectsVolume, PlayEffect)),
                    Line("INTERFACE", Volume(Audio.UiVolume, PlayTick))),
                controlsButton = PushButton(GoogleIcons.gamepad, "CONTROLS").Sized(height: 96)
                    .WhenClicked(() => NavigationManager.Instance.Go(controls)),
                Commands(Command(GoogleIcons.merge_type, "MERGE REPLAYS", ButtonLook.Dark, ReplayOptions.AskAndMerge))).Stretching(),
            Column(gap: Space.Medium,
                Section("VIDEO", [
                    .. Application.IsHandheld ? [OrientationLine()] : WindowLines(),
                    Line("QUALITY", Choice(Video.Quality, Enum.GetValues<QualityLevel>()), width: 360),
                    Line("FRAME LIMIT", Choice(Video.FrameRateCap, frameLimits, limit => limit == 0 ? "OFF" : $"{limit}"))]),
                Commands(
                    Command(GoogleIcons.lock_open, "UNLOCK", ButtonLook.Dark, DataCommands.Unlock),
                    Command(GoogleIcons.delete, "DELETE PROGRESS", ButtonLook.Danger, DataCommands.DeleteProgress),
                    Command(GoogleIcons.delete, "CLEAR ALL DATA", ButtonLook.Danger, DataCommands.ClearAllData))).Stretching(),
            Section("GAME",
                Line("INTERFACE SIZE", InterfaceSize(), width: 256),
                Line("CAMERA", Choice(Game.CameraMode, Enum.GetValues<CameraManager.Mode>()), width: 376),
                Switch("INSTANT START", Game.InstantStart),
                Switch("REALISTIC HANDLING", Game.RealisticHandling),
                Switch("HINTS", Game.HintsEnabled),
                Switch("ASK FOR INPUT", Game.ShowInputHelp),
                Switch("STATISTICS", Game.DebugStatsEnabled),
                Switch("SHOW ERRORS", Game.ShowErrors)).Stretching()).Aligned(Corner.TopLeft)));

    protected override void OnEnterCallback()
    {
        // Until the player chooses a quality, it is adjusted automatically, so the page has to look it up again.
        Video.Quality.TriggerUpdate();
        controlsButton.Select();
    }

    private static ColumnLayout Commands(params Component[] buttons) => Panel(Column(gap: 12, buttons)).Padded(new Padding(20, 16, 20, 20));

    private static OldButton Command(string icon, string text, ButtonLook look, Func<Task> work) =>
        PushButton(icon, text, look, Style.Caption with { Size = 28 }, Style.SliderRadius).Sized(height: 60)
            .With(button => button.Depth = Style.EditorLipHeight).WhenClicked(work);

    private static Component[] WindowLines() =>
    [
        Line("RESOLUTION", ResolutionPicker()),
        Switch("FULL SCREEN", Video.FullScreen),
        Switch("VERTICAL SYNC", Video.VSync),
    ];

    private static Select ResolutionPicker()
    {
        var resolutions = Screen.Resolutions.Distinct().ToList();
        var picker = View<Select>();
        var typedPicker = picker.As<Resolution?>();

        // The picker shows this text for null, and asks Filter for the text of all other values.
        picker.EmptyText = "AUTOMATIC";
        typedPicker.Filter = resolution => Describe(resolution!);
        typedPicker.List.Value = [null, .. resolutions];
        Video.Resolution.BindProperty(typedPicker.Value);
        return picker;

        // The refresh rate is only shown if there is a choice.
        string Describe(Resolution resolution)
        {
            var size = $"{resolution.Width} x {resolution.Height}";
            var rates = resolutions.Count(other => other.Width == resolution.Width && other.Height == resolution.Height);
            return rates > 1 ? $"{size}, {resolution.RefreshRate:0.##} Hz" : size;
        }
    }

    private static RowLayout OrientationLine()
    {
        var picker = View<Combobox>();
        picker.Format = orientation => $"{orientation}".Replace("Landscape", "Landscape ").ToUpperInvariant();
        picker.As<ScreenOrientation>().List.Value = VideoSettingsManager.OrientationList;
        Video.Orientation.BindProperty(picker.As<ScreenOrientation>().Selected);
        return Line("ORIENTATION", picker);
    }

    /// <summary>The slider shows the size at which the interface is drawn, not the number that is stored for it.</summary>
    private BWSlider InterfaceSize()
    {
        var size = new PropertyBinding<float>(
            () => CanvasScaleSettings.ScaleOf(Game.UiScale.Value), scale => Game.UiScale.Value = CanvasScaleSettings.OptionOf(scale));
        Game.UiScale.Subscribe(this, _ => size.TriggerUpdate());
        return OptionRows.Slider(size, CanvasScaleSettings.ScaleOf(0), CanvasScaleSettings.ScaleOf(1), step: 0.05f);
    }

    /// <param name="playSample">Plays a sound at the chosen volume.</param>
    private static BWSlider Volume(PropertyBinding<float> option, Action? playSample)
    {
        var slider = OptionRows.Slider(option, 0, 1, VolumeStep);
        slider.OnDragged += volume => Audio.TryOut(option, volume);
        slider.OnChosen += playSample;
        return slider;
    }

    /// <summary>
    /// Plays the slider's sound at the end of a drag, because dragging itself is silent. After a click, this only restarts the same sound.
    /// </summary>
    private static void PlayTick() => SoundManager.Instance.ProcessEvent("slider");

    /// <summary>Plays the sample in the master group, because the effects group is silent while the game is paused.</summary>
    private void PlayEffect()
    {
        sample.Group = SoundManager.Instance.MasterGroup;
        sample.Volume = Audio.EffectsVolume.Value;
        sample.Play();
    }
}
