using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Knows who has which devices: those that the players chose, and those that are lent to them.</summary>
public static class PlayerControls
{
    private static readonly PlayerSlot[] slots = [PlayerSlot.P1, PlayerSlot.P2, PlayerSlot.P3, PlayerSlot.P4];

    /// <summary>
    /// The gamepad that each player got without choosing it. The player keeps it while it is unplugged, and during races of others. If
    /// several players have had the same one, it belongs to the first of them.
    /// </summary>
    private static readonly List<(PlayerSlot Slot, InputController Pad)> lent = [];

    private static readonly Dictionary<(InputController Controller, PlayerSlot Slot), ControllerMap[]> mapCache = [];
    private static PlayerControlSettings settings = Nobody;

    static PlayerControls()
    {
        InputLibrary.OnConnected += static _ => DistributeDevices();
        InputLibrary.OnDisconnected += static _ => DistributeDevices();
        Keyboard.LayoutChanged += DistributeDevices;
        Application.Ended += static () =>
        {
            settings = Nobody;
            lent.Clear();
            mapCache.Clear();
        };
    }

    /// <summary>Raised when devices or bindings may have changed.</summary>
    public static event Action? Changed;

    /// <summary>Used until the program knows who plays, so that no gamepads are lent before.</summary>
    private static PlayerControlSettings Nobody => new() { Racing = [] };

    /// <summary>The racing players, in the order of their slots.</summary>
    public static IEnumerable<PlayerSlot> Racing => settings.Racing.Order();

    /// <summary>To be called when the program starts, and after every change of the choices or of who races.</summary>
    public static void Apply(PlayerControlSettings wanted)
    {
        // A player who chooses a gamepad gives the lent one back.
        lent.RemoveAll(loan => HasChosenPad(loan.Slot));

        settings = wanted;
        DistributeDevices();

        bool HasChosenPad(PlayerSlot slot)
        {
            var newlyChosen = wanted.Devices(slot).Except(settings.Devices(slot));
            return newlyChosen.Any(device => device.type == InputDeviceType.Joystick);
        }
    }

    /// <summary>For the slot None, the system's player, who has the actions that work for everybody.</summary>
    public static InputPlayer PlayerOf(PlayerSlot slot) => InputLibrary.GetPlayer(slot.ToString()) ?? InputLibrary.SystemPlayer;

    /// <summary>The racing players who have the device.</summary>
    public static IEnumerable<PlayerSlot> PlayersWith(InputController controller) => Racing.Where(slot => PlayerOf(slot).Has(controller));

    /// <summary>What a device does for a player, or would do if the player used it.</summary>
    public static ControllerMap[] MapsOf(PlayerSlot slot, InputController controller)
    {
        if (!mapCache.TryGetValue((controller, slot), out var maps))
        {
            maps = MapsOf(slot, controller, settings.ChangedMaps);
            mapCache[(controller, slot)] = maps;
        }

        return maps;
    }

    /// <summary>What the device would do if these were the only changed bindings.</summary>
    internal static ControllerMap[] MapsOf(PlayerSlot slot, InputController controller, IEnumerable<StoredControllerMap> changed)
    {
        PlayerSlot[] players = [slot, .. OthersWith(slot, controller)];
        var guests = Array.FindAll(players, player => IsLent(player, controller));
        return new BindingDeal(controller, players, guests, changed).MapsOf(slot);
    }

    /// <summary>A player who didn't choose the keyboard, but shares it with players who did, can only choose free keys.</summary>
    internal static bool MayChoose(PlayerSlot slot, InputController controller, ElementBinding element)
    {
        var others = OthersWith(slot, controller).ToList();
        var isGuest = IsLent(slot, controller) && others.Exists(other => other != PlayerSlot.None && !IsLent(other, controller));
        if (!isGuest) return true;

        var mapsOfOthers = others.SelectMany(other => MapsOf(other, controller));
        return !mapsOfOthers.Any(map => map.Bindings.Exists(element.HasSameElement));
    }

    /// <summary>The players whose keys or buttons on this device must differ from those of the given one.</summary>
    internal static IEnumerable<PlayerSlot> OthersWith(PlayerSlot slot, InputController controller)
    {
        // Only a keyboard is divided among players. A gamepad belongs to one player, and mouse or tilt steer for all who use them.
        var players = slot == PlayerSlot.None || controller is KeyboardController ? PlayersWith(controller) : [];
        return players.Append(PlayerSlot.None).Except([slot]);
    }

    /// <summary>Gives each player their devices and keys. Runs again whenever a device, a choice or a binding has changed.</summary>
    private static void DistributeDevices()
    {
        mapCache.Clear();
        SteeringDevices.Register();
        foreach (var slot in slots)
        {
            PlayerOf(slot).TakeAll();
            foreach (var device in settings.Devices(slot))
                if (device.Find() is { } controller) PlayerOf(slot).Give(controller);

            // The mouse and the screen can only steer. For everything else, such as the way back to a checkpoint, these players need the
            // keyboard.
            if (!PlayerOf(slot).Has(InputLibrary.Keyboard) && !HasPad(slot)) PlayerOf(slot).Give(InputLibrary.Keyboard);
        }

        // Finding a gamepad gives it the id that it had in an earlier run. Gamepads with changed buttons need theirs in case they are lent.
        foreach (var changed in settings.ChangedMaps) changed.Device.Find();
        LendGamepads();

        foreach (var slot in slots)
            foreach (var controller in PlayerOf(slot).Controllers.ToList()) Bind(slot, controller);

        InputLibrary.SystemPlayer.TakeAll();
        foreach (var controller in InputLibrary.Controllers) Bind(PlayerSlot.None, controller);
        Changed.NotifyAll();
    }

    private static void Bind(PlayerSlot slot, InputController controller) => PlayerOf(slot).Give(controller, MapsOf(slot, controller));

    /// <summary>
    /// Lends each gamepad that nobody chose to a racing player who has none, so that it just works. It stays there: a player whose own
    /// gamepad is plugged in later has both, until another player needs the lent one.
    /// </summary>
    private static void LendGamepads()
    {
        // Players without a gamepad come first, and among them those who can get the same one as before.
        var possible = ListPossibleLoans();
        var existingFirst = lent.Intersect(possible).Union(possible);
        foreach (var loan in existingFirst.OrderBy(loan => HasPad(loan.Slot)).ToList())
        {
            if (IsTaken(loan.Pad)) continue;

            var isNew = !lent.Contains(loan);
            if (isNew)
            {
                if (HasPad(loan.Slot)) continue;

                // Ends the player's earlier loan, and that of the same gamepad to somebody who has another one now.
                lent.RemoveAll(old => old.Slot == loan.Slot || (old.Pad == loan.Pad && HasPad(old.Slot)));
                lent.Add(loan);
            }

            PlayerOf(loan.Slot).Give(loan.Pad);
        }
    }

    /// <summary>Each racing player with each gamepad that nobody has. The best matches come first.</summary>
    private static List<(PlayerSlot Slot, InputController Pad)> ListPossibleLoans()
    {
        // The order must be the same at every start, whichever gamepad the system reports first.
        var freePads = InputLibrary.Controllers.Where(pad => IsPluggedPad(pad) && !IsTaken(pad))
            .OrderBy(pad => pad.HardwareId, StringComparer.Ordinal).ThenBy(pad => pad.Id);
        var loans = freePads.SelectMany(_ => Racing, (pad, slot) => (Slot: slot, Pad: pad));

        // Gamepads go first to players who changed their buttons, and those that were lent to somebody who isn't racing come last.
        return loans
            .OrderByDescending(loan => settings.ChangedMaps.Any(changed => changed.IsFor(loan.Slot, loan.Pad)))
            .ThenBy(loan => lent.Exists(other => other.Pad == loan.Pad))
            .ToList();
    }

    private static bool IsLent(PlayerSlot slot, InputController controller) =>
        PlayerOf(slot).Has(controller) && !settings.Devices(slot).Contains(InputDevice.For(controller));

    private static bool IsTaken(InputController pad) => slots.Any(slot => PlayerOf(slot).Has(pad));

    private static bool HasPad(PlayerSlot slot) => PlayerOf(slot).Controllers.Any(IsPluggedPad);

    private static bool IsPluggedPad(InputController controller) => controller is GamepadController { Connected: true };
}
