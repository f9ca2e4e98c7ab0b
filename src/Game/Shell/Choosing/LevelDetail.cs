using System.Globalization;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The page of a race level. Shows the player's results, and starts a race, a race against a ghost or a replay.</summary>
public sealed class LevelDetail : DetailPage, IView
{
    private const string GhostHelp = "Race beside a ghost, or watch a replay. Your last race is kept as \"latest\". "
        + "Save a replay as \"ghost\" after a race, and it is chosen for you. "
        + "The next one of that name becomes \"ghost (1)\": choose it in the list.";

    private readonly PropertyBinding<ReplaySettingsType> selectedReplay = new();
    private Medals medals = null!;
    private Label bestTime = null!;
    private ListView replay = null!;
    private RowLayout filePlace = null!;
    private RowLayout fileRow = null!;
    private SimpleFilePicker replayFile = null!;
    private OldButton replayExplorer = null!;
    private LeaderboardsUi? leaderboards;

    private string ReplayFolder => RecordReplaySystem.GetFolderFor(campaign, level);

    void IView.Build()
    {
        BuildPage(
            Column(
                medals = View<Medals>(),
                Row(gap: Space.Medium,
                    Icon(GoogleIcons.timer, 60, Style.Text2),
                    bestTime = Text("", Style.Number with { Size = 72 })).Sized(height: 112)),
            Column(
                Row(
                    replay = Choice().Stretching(),
                    InfoDialog.Create("ghosts and replays", GhostHelp)),

                // This place stays when the row is hidden. Otherwise, the choice would move away under the pointer.
                filePlace = Row(
                    fileRow = Row(
                        replayFile = View<SimpleFilePicker>().Stretching(),
                        replayExplorer = PushButton(GoogleIcons.folder, null, radius: Style.SliderRadius).WhenClicked(ShowFolder))
                        .Stretching()))
                .Padded(new Padding(0, 0, 0, Space.Small)),
            leaderboards = LeaderboardsUi.Create()?.At(Corner.TopRight, Space.Wide, Space.Wide, width: 560, height: 448));
        replayFile.extensionFilter = "*" + ReplayFiles.Extension;
        replay.EnumBind(selectedReplay);
        selectedReplay.Subscribe(this, OnReplayTypeChosen);
    }

    protected override void OnEnterCallback()
    {
        base.OnEnterCallback();
        var progress = Context.Instance.GameProgressManager.For(campaign);
        var medal = progress.GetBestMedal(level.Name!);

        // The previous and the current medal are the same, so nothing is animated.
        medals.Show(medal, medal);
        bestTime.Text = progress.GetLevelResult(level.Name!)?.PersonalBest is { } best
            ? string.Format(CultureInfo.InvariantCulture, "{0:N3} s", best)
            : "N/A";
        selectedReplay.Value = ReplaySettingsType.None;
        leaderboards?.Load(campaign, level);
    }

    protected override void SetSizes(bool compact)
    {
        base.SetSizes(compact);
        var rowHeight = compact ? 72 : 84;
        medals.Radius = compact ? 48 : 60;
        replay.Sized(height: rowHeight);
        filePlace.Sized(height: rowHeight);
        replayFile.Field.Sized(height: rowHeight);

        // The button's lip sticks out below it.
        replayExplorer.SizedForIcon(width: rowHeight, height: rowHeight - Style.Lip);
    }

    /// <summary>Shows the file picker for ghosts and replays, and preselects the default file.</summary>
    private void OnReplayTypeChosen(ReplaySettingsType type)
    {
        fileRow.SceneObject.Active = type != ReplaySettingsType.None;
        Context.Settings.PreselectGhost = type == ReplaySettingsType.Ghost;
        Context.Instance.SettingsDataManager.Save();
        if (type == ReplaySettingsType.None) return;

        replayFile.Path = ReplayFolder;
        replayFile.File = type == ReplaySettingsType.Ghost ? ReplayFiles.Ghost : ReplayFiles.Latest;
    }

    private void ShowFolder() => ReplayOptions.OpenFolder(ReplayFolder);

    /// <summary>Throws an ArgumentException with a message for the player if the chosen replay can't be used.</summary>
    private void EnsureValidReplay() => ReplayFiles.Load(replayFile.Value);

    /// <summary>Starts a race, with a ghost if one was chosen. If a replay was chosen, plays the replay instead.</summary>
    protected override void Play()
    {
        var request = new ReplaySettings();
        try
        {
            if (selectedReplay.Value != ReplaySettingsType.None)
            {
                EnsureValidReplay();
                request = new ReplaySettings(selectedReplay.Value, replayFile.Value);
            }
        }
        catch (ArgumentException error)
        {
            DialogUiManager.Instance.ErrorAsync(error.Message).Forget();
            return;
        }

        // Only adds the preselected ghost if the request contains neither a ghost nor a replay.
        LevelLoader.Instance.LoadLevelAndPreselectGhost(new GameplaySettings(campaign, level, Context.Settings.RacePlayers, request));
    }
}
