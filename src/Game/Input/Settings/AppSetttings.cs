using System.Runtime.Serialization;
using Newtonsoft.Json;
using Rollendra.Engine.Input;
using Rollendra.Game.Data;
using Rollendra.Game.Race;

namespace Rollendra.Game.Input;

/// <summary>All that players can set, as stored in "App.json".</summary>
public sealed class AppSetttings
{
    private const string DefaultSkin = "default";

    private static readonly PlayerSlot[] slots = [PlayerSlot.P1, PlayerSlot.P2, PlayerSlot.P3, PlayerSlot.P4];

    [JsonProperty] private List<PlayerSlot>? raceSettings = [PlayerSlot.P1];
    private List<ActorType>? arenaSettings = [ActorType.Player, ActorType.CPU];

    /// <summary>The slots of the players who race. There is always at least one.</summary>
    [JsonIgnore]
    public List<PlayerSlot> RaceSettings
    {
        get => raceSettings is { Count: > 0 } chosen ? chosen : raceSettings = [PlayerSlot.P1];
        set => raceSettings = value;
    }

    /// <summary>Derived from <see cref="RaceSettings"/>. Only stored to make the file easier to read.</summary>
    public Player[] RacePlayers => [.. Player.Defaults.Where(player => RaceSettings.Contains(player.Slot))];

    /// <summary>For each player of an arena, whether it is a human or the computer.</summary>
    public List<ActorType> ArenaSettings
    {
        get => arenaSettings is { Count: > 0 } chosen ? chosen : arenaSettings = [ActorType.Player, ActorType.CPU];
        set => arenaSettings = value;
    }

    /// <summary>The players of an arena. Each call makes new records.</summary>
    [JsonIgnore]
    public Player[] ArenaPlayers
    {
        get
        {
            var players = Player.Defaults.Take(ArenaSettings.Count).ToArray();
            foreach (var (player, actor) in players.Zip(ArenaSettings)) player.ActorType = actor;
            return players;
        }
    }

    public ArenaMode ArenaMode = ArenaMode.Hit;

    /// <summary>In seconds.</summary>
    public int ArenaTime = 60;
    public CameraManager.Mode CameraMode = CameraManager.Mode.Splitscreen;

    /// <summary>Races start without a countdown.</summary>
    public bool InstantStart;

    /// <summary>Balls are driven by torque instead of by speed.</summary>
    public bool RealisticHandling;

    /// <summary>The next race asks for the input devices first.</summary>
    public bool ShowInputHelp = true;

    /// <summary>Has an entry for every slot.</summary>
    public Dictionary<PlayerSlot, string> Skins = slots.ToDictionary(slot => slot, _ => DefaultSkin);

    /// <summary>From 0 to 1: the interface is drawn between half and full size.</summary>
    public float CanvasScale = GetDefaultCanvasScale();

    /// <summary>Whether races are run against the level's stored ghost, if there is one.</summary>
    public bool PreselectGhost;
    public bool AutoSignInSocial = true;

    /// <summary>How many more times the menu invites the player to the community.</summary>
    public int CommunityPromptTries = 3;
    public bool HintsEnabled = true;
    public bool DebugStatsEnabled;
    public bool ShowErrors;

    /// <summary>Every slot has an entry with at least one device.</summary>
    public Dictionary<PlayerSlot, InputSettings> Input = slots.ToDictionary(slot => slot, slot => new InputSettings(slot));
    public GyroSettings GyroSettings = new();
    public SoundSettings SoundSettings = new();
    public VideoSettings VideoSettings = new();

    /// <summary>Key and button bindings that somebody changed.</summary>
    public List<StoredControllerMap> ControllerMaps = [];
    public BuilderSettings BuilderSettings = new();

    /// <summary>The interface's size for new players. It is also needed before any data is loaded.</summary>
    public static float GetDefaultCanvasScale() => Application.IsHandheld ? 1 : 0.5f;

    /// <summary>Corrects missing and invalid values: the file may have been edited by hand, or written by another version.</summary>
    [OnDeserialized]
    private void FillGaps(StreamingContext context)
    {
        raceSettings = raceSettings?.Intersect(slots).ToList();
        arenaSettings?.RemoveAll(actor => actor is not (ActorType.Player or ActorType.CPU));

        // At any other size, the player might be unable to reach the options and correct it.
        if (CanvasScale is not (>= 0 and <= 1)) CanvasScale = GetDefaultCanvasScale();

        if (GyroSettings.DeviceTilt is not (>= -180 and <= 180)) GyroSettings.DeviceTilt = new GyroSettings().DeviceTilt;
        BuilderSettings.Bindings = BindAction.FillGaps(BuilderSettings.Bindings);
        CorrectControllerMaps();

        var assignedGamepads = new HashSet<InputDevice>();
        foreach (var unknownSlot in Input.Keys.Except(slots).ToList()) Input.Remove(unknownSlot);
        foreach (var slot in slots)
        {
            Skins[slot] = Skins.GetValueOrDefault(slot) ?? DefaultSkin;
            Input[slot] = Input.GetValueOrDefault(slot) ?? new InputSettings(slot);

            // A gamepad can only belong to one player. Add() returns false if an earlier slot has it already.
            Input[slot].InputDevices.RemoveAll(device =>
                device is { type: InputDeviceType.Joystick } && !assignedGamepads.Add(device));
            Input[slot].KeepKnownDevices(slot);
        }

        MakeGamepadIdsUnique();
    }

    private void CorrectControllerMaps()
    {
        var usable = new List<StoredControllerMap>();
        foreach (var map in ControllerMaps)
            if (map is not null && map.TryCorrect()) usable.Add(map);
        ControllerMaps = [.. usable.DistinctBy(map => (map.Slot, map.Device, map.Map.Category))];
    }

    /// <summary>Earlier versions could give the same id to two gamepads. This gives one of them a new id.</summary>
    private void MakeGamepadIdsUnique()
    {
        var newIds = new Dictionary<(string HardwareId, int StoredId), int>();
        foreach (var device in Input.Values.SelectMany(input => input.InputDevices).Concat(ControllerMaps.Select(map => map.Device)))
        {
            if (device.type != InputDeviceType.Joystick) continue;
            var stored = (device.hardwareId, device.id);
            if (!newIds.TryGetValue(stored, out var id))
            {
                id = device.id;
                while (newIds.ContainsValue(id)) id++;
                newIds[stored] = id;
            }

            device.id = id;
        }
    }
}
