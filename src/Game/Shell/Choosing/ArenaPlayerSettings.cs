using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The settings of an arena match: number of players, human or CPU for each of them, game mode and duration.</summary>
public sealed class ArenaPlayerSettings : Component, IView
{
    private const float RowHeight = 72;

    /// <summary>All four players, including those who don't take part.</summary>
    private readonly List<Player> allPlayers = [.. Player.Defaults];
    private readonly PropertyBinding<int> count = new();
    private ListView countSwitchbox = null!;
    private PlayerGrid playerGrid = null!;
    private ListView mode = null!;
    private BWSlider time = null!;

    public ArenaPlayerSettings()
    {
        Players = new(() => [.. allPlayers.Select((player, index) => index < count.Value ? player : null)]);
        Time = new(static () => Context.Settings.ArenaTime, static seconds => Store(settings => settings.ArenaTime = (int)seconds));
    }

    /// <summary>Always four entries. Those beyond the number of players are null.</summary>
    public PropertyBinding<IEnumerable<Player?>> Players { get; }

    /// <summary>Duration of the match, in seconds.</summary>
    public PropertyBinding<float> Time { get; }

    /// <summary>Sets the player's type, and a name that shows the type, such as "CPU 2".</summary>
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

    /// <summary>Loads the settings into the controls, and saves them after each change.</summary>
    protected override void Awake()
    {
        // Format sets a player's type (human or CPU) and name.
        var storedTypes = Context.Settings.ArenaSettings.Take(allPlayers.Count).ToList();
        for (var i = 0; i < storedTypes.Count; i++) Format(allPlayers[i], storedTypes[i], i);
        count.Value = storedTypes.Count;
        countSwitchbox.As<int>().List.Value = Enumerable.Range(1, allPlayers.Count);
        count.BindProperty(countSwitchbox.As<int>().Value);
        count.Subscribe(this, _ => StorePlayers());

        Players.BindProperty(playerGrid);
        playerGrid.OnCardClicked += ToggleActorType;
        Time.BindProperty(time);
        var storedMode = new PropertyBinding<ArenaMode>(
            static () => Context.Settings.ArenaMode, static chosen => Store(settings => settings.ArenaMode = chosen));
        mode.EnumBind(storedMode);
    }

    private void ToggleActorType(int index)
    {
        var player = allPlayers[index];
        var otherType = player.ActorType == ActorType.CPU ? ActorType.Player : ActorType.CPU;
        Format(player, otherType, index);
        StorePlayers();
    }

    private void StorePlayers()
    {
        Store(settings => settings.ArenaSettings = [.. allPlayers.Take(count.Value).Select(player => player.ActorType)]);
        Players.TriggerUpdate();
    }

    private static void Store(Action<AppSetttings> change)
    {
        change(Context.Settings);
        Context.Instance.SettingsDataManager.Save();
    }
}
