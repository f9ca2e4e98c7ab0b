using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>How many play in an arena, which of them the computer steers, what scores, and for how long.</summary>
public sealed class ArenaPlayerSettings : Component, IView
{
    private const float RowHeight = 72;

    /// <summary>All four players, also those who don't take part.</summary>
    private readonly List<Player> records = [.. Player.Defaults];
    private readonly PropertyBinding<int> count = new();
    private ListView countSwitchbox = null!;
    private PlayerGrid playerGrid = null!;
    private ListView mode = null!;
    private BWSlider time = null!;

    public ArenaPlayerSettings()
    {
        Players = new(() => [.. records.Select((record, index) => index < count.Value ? record : null)]);
        Time = new(static () => Context.Settings.ArenaTime, static seconds => Store(settings => settings.ArenaTime = (int)seconds));
    }

    /// <summary>Always four entries. Those beyond the number of players are null.</summary>
    public PropertyBinding<IEnumerable<Player?>> Players { get; }

    /// <summary>In seconds.</summary>
    public PropertyBinding<float> Time { get; }

    public static void Format(Player player, ActorType actorType, int index)
    {
        player.ActorType = actorType;
        player.Name = $"{(actorType == ActorType.CPU ? "CPU" : "PLAYER")} {index + 1}";
    }

    void IView.Build()
    {
        this.AsColumn(gap: Space.Small,
            Option("PLAYERS", countSwitchbox = DetailPage.Choice()),
            Row(playerGrid = View<PlayerGrid>().Stretching().Sized(height: 112, flexibleHeight: 0)).Padded(new Padding(0, 0, 0, Style.Lip)),
            Option("MODE", mode = DetailPage.Choice()),
            Option("TIME", time = View<BWSlider>())).Padded(new Padding(0, 0, 0, Space.Small));
        playerGrid.formatters = [playerGrid.SceneObject.AddComponent<ArenaCardFormatter>()];
        time.Min = 10;
        time.Max = 300;
        time.Step = 10;
        time.Format = "0' S'";
        time.updateOnMouseUp = true;
    }

    private static RowLayout Option(string caption, Component control) =>
        Row(Text(caption).Sized(width: 168), control.Stretching().Sized(height: RowHeight));

    /// <summary>Shows the players, the time and the mode that were chosen last, and stores each change.</summary>
    protected override void Awake()
    {
        var stored = Context.Settings.ArenaSettings.Take(records.Count).ToList();
        for (var i = 0; i < stored.Count; i++) Format(records[i], stored[i], i);
        count.Value = stored.Count;
        countSwitchbox.As<int>().List.Value = Enumerable.Range(1, records.Count);
        count.BindProperty(countSwitchbox.As<int>().Value);
        count.Subscribe(this, _ => StorePlayers());

        Players.BindProperty(playerGrid);
        playerGrid.OnCardClicked += ToggleActorType;
        Time.BindProperty(time);
        mode.EnumBind(new PropertyBinding<ArenaMode>(
            static () => Context.Settings.ArenaMode, static chosen => Store(settings => settings.ArenaMode = chosen)));
    }

    private void ToggleActorType(int index)
    {
        var record = records[index];
        var otherType = record.ActorType == ActorType.CPU ? ActorType.Player : ActorType.CPU;
        Format(record, otherType, index);
        StorePlayers();
    }

    private void StorePlayers()
    {
        Store(settings => settings.ArenaSettings = [.. records.Take(count.Value).Select(record => record.ActorType)]);
        Players.TriggerUpdate();
    }

    private static void Store(Action<AppSetttings> change)
    {
        change(Context.Settings);
        Context.Instance.SettingsDataManager.Save();
    }
}
