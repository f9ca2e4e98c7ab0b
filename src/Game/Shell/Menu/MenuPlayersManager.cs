using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Buttons that choose who takes part in races. Each chosen player immediately gets a ball in the level behind the menu.</summary>
public sealed class MenuPlayersManager : Component, IView
{
    public ListView<PlayerSlot> Players { get; private set; } = null!;

    private static RaceManager? GameplayManager => GameManager.Instance?.GameplayManager as RaceManager;

    void IView.Build()
    {
        Players = ListView.AddTo(this.AsRow(gap: Space.Small), PlayerDisc.MakeRow).As<PlayerSlot>();
        Players.AllowMultiple = true;
    }

    /// <summary>Adds and removes balls in the level behind the menu, so that there is one for each of the slots.</summary>
    public static void AdjustActivePlayers(IEnumerable<PlayerSlot> slots)
    {
        if (GameplayManager is not { } race) return;
        var current = race.Players.ConvertAll(ball => ball.Owner.Slot);
        var wanted = slots.ToList();
        foreach (var slot in current.Except(wanted)) race.RemovePlayer(race.Players.First(ball => ball.Owner.Slot == slot));
        foreach (var slot in wanted.Except(current)) race.AddMenuPlayer(Player.Defaults.First(player => player.Slot == slot));
    }

    protected override void Awake()
    {
        var selection = new PropertyBinding<IEnumerable<PlayerSlot>>(ReadRacingSlots, StoreRacingSlots);
        Players.List.Value = Player.Defaults.Select(player => player.Slot);
        selection.BindProperty(Players.Values);
        GameManager.Instance?.OnLevelLoadedAutoTrigger += _ => AdjustActivePlayers(ReadRacingSlots());
    }

    private static IEnumerable<PlayerSlot> ReadRacingSlots() => [.. Context.Settings.RacePlayers.Select(player => player.Slot)];

    private static void StoreRacingSlots(IEnumerable<PlayerSlot> slots)
    {
        Context.Settings.RaceSettings = [.. slots];
        Context.Instance.SettingsDataManager.Save();
        InputSettingsManager.Apply();
        AdjustActivePlayers(slots);
    }
}
