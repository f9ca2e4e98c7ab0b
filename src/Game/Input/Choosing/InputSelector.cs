using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>Asks the players before the first race which devices they want to steer with. The race waits for the answer.</summary>
public sealed class InputSelector : Component
{
    protected override void Awake() => GetComponent<RaceManager>()!.RunBeforeSetup(AskOnce());

    /// <summary>Shows the dialog before the first race. Logs errors instead of throwing them, so that the race starts anyway.</summary>
    private static async Task AskOnce()
    {
        try
        {
            if (StartOptions.Current.SkipsInputChoice) return;
            if (GameManager.Instance is not { LevelData.IsMenu: false } game) return;
            if (Context.Settings is not { ShowInputHelp: true }) return;

            var humans = game.Settings.Players.Where(player => player.ActorType == ActorType.Player);
            await Ask([.. humans.Select(player => player.Slot)]);

            // Setting the option through its manager also saves it.
            SettingsManager.Instance.GameplaySettingsManager.ShowInputHelp.Value = false;
        }
        catch (Exception error)
        {
            EngineLog.Exception(error);
        }
    }

    /// <summary>Shows the dialog. The task completes when the players close it.</summary>
    private static Task Ask(PlayerSlot[] slots)
    {
        if (slots.Length == 0) return Task.CompletedTask;
        using var theme = UiTheme.Paper.MakeCurrent();
        var devices = DeviceList.Create(selectableRows: false);
        devices.Slot = slots[0];

        var answer = new TaskCompletionSource();
        var body = Column(slots.Length > 1 ? PlayerChoice(slots, devices) : null, devices);
        DialogUiManager.Instance.Show(
            GoogleIcons.games, "CHOOSE YOUR INPUT", body: body.Transform, yes: answer.SetResult, yesMessage: "DONE ");
        return answer.Task;
    }

    private static RowLayout PlayerChoice(PlayerSlot[] slots, DeviceList devices)
    {
        var players = PlayerSwitchboxItem.Choice(slots);
        players.Value.Value = devices.Slot;
        players.Value.OnValueChanged += slot => devices.Slot = slot;
        return Row(players.Backing.Stretching()).Padded(new Padding(12, 0));
    }
}
