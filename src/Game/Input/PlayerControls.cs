using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Gives the players their devices: those that they chose, and gamepads that nobody chose, which are lent automatically.</summary>
public static class PlayerControls
{
    private static readonly PlayerSlot[] slots = [PlayerSlot.P1, PlayerSlot.P2, PlayerSlot.P3, PlayerSlot.P4];

    /// <summary>
    /// The gamepads that were lent to players automatically. A loan stays in this list while the gamepad is unplugged or its player isn't
    /// racing. The gamepad of an absent player may be lent to others too. Its first loan has priority.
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

    /// <summary>The settings until the first call of <see cref="Apply"/>. Without racing players, no gamepads are lent.</summary>
    private static PlayerControlSettings Nobody => new() { Racing = [] };

    /// <summary>The racing players, in the order of their slots.</summary>
    public static IEnumerable<PlayerSlot> Racing => settings.Racing.Order();

    /// <summary>Call this at startup, and whenever the chosen devices, the changed bindings or the racing players are different.</summary>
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

    /// <summary>For the slot None, returns the system player, who has the actions that work for everybody, such as the pause.</summary>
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
        var guests = Array.FindAll(players, player => HasWithoutChoosing(player, controller));
        return new BindingDeal(controller, players, guests, changed).MapsOf(slot);
    }

    /// <summary>Whether the player may bind this key. Guests on a keyboard that others chose can only bind free keys.</summary>
    internal static bool MayChoose(PlayerSlot slot, InputController controller, ElementBinding element)
    {
        var others = OthersWith(slot, controller).ToList();
        var otherPlayers = others.FindAll(other => other != PlayerSlot.None);
        var isGuest = HasWithoutChoosing(slot, controller) && otherPlayers.Exists(other => HasChosen(other, controller));
        if (!isGuest) return true;

        // This includes the system's keys (slot None), such as the one for pausing.
        var mapsOfOthers = others.SelectMany(other => MapsOf(other, controller));
        return !mapsOfOthers.Any(map => map.Bindings.Exists(element.HasSameElement));
    }

    /// <summary>The slots whose keys on this device must differ from those of the given slot. Includes the system's slot None.</summary>
    internal static IEnumerable<PlayerSlot> OthersWith(PlayerSlot slot, InputController controller)
    {
        // Only a keyboard is divided among players. A gamepad belongs to one player, and mouse or tilt steer for all who use them.
        var players = slot == PlayerSlot.None || controller is KeyboardController ? PlayersWith(controller) : [];
        return players.Append(PlayerSlot.None).Except([slot]);
    }

    /// <summary>Assigns all devices and bindings anew. Runs whenever a device, a choice or a binding has changed.</summary>
    private static void DistributeDevices()
    {
        mapCache.Clear();
        SteeringDevices.Register();
        foreach (var slot in slots)
        {
            var player = PlayerOf(slot);
            player.RemoveAllControllers();
            foreach (var device in settings.Devices(slot))
                if (device.FindOrReserve() is { } controller) player.Give(controller);

            // The mouse and the on-screen controls can only steer. To go back to a checkpoint, these players need the keyboard.
            if (!player.Has(InputLibrary.Keyboard) && !HasPad(slot)) player.Give(InputLibrary.Keyboard);
        }

        // Restores the gamepads' ids from the previous run. Changed buttons are stored by id, so this must be done before lending.
        foreach (var changed in settings.ChangedMaps) _ = changed.Device.FindOrReserve();
        LendGamepads();

        foreach (var slot in slots)
            foreach (var controller in PlayerOf(slot).Controllers.ToList()) Bind(slot, controller);

        InputLibrary.SystemPlayer.RemoveAllControllers();
        foreach (var controller in InputLibrary.Controllers) Bind(PlayerSlot.None, controller);
        Changed.NotifyAll();
    }

    private static void Bind(PlayerSlot slot, InputController controller) => PlayerOf(slot).Give(controller, MapsOf(slot, controller));

    /// <summary>
    /// Lends each gamepad that nobody chose to a racing player who has none, so that it works without any setup. Players whose own gamepad
    /// is plugged in later keep the lent one too, until another player needs it.
    /// </summary>
    private static void LendGamepads()
    {
        // Players without a gamepad come first. Among them, existing loans come before new ones, so that players keep their gamepads.
        var possibleLoans = ListPossibleLoans();
        var existingLoans = lent.Intersect(possibleLoans);
        var newLoans = possibleLoans.Except(lent);
        foreach (var loan in existingLoans.Concat(newLoans).OrderBy(loan => HasPad(loan.Slot)).ToList())
        {
            if (IsTaken(loan.Pad)) continue;

            var isNew = !lent.Contains(loan);
            if (isNew)
            {
                if (HasPad(loan.Slot)) continue;

                // This replaces the player's previous loan. It also ends loans of this gamepad to players who have another one by now.
                lent.RemoveAll(old => old.Slot == loan.Slot || (old.Pad == loan.Pad && HasPad(old.Slot)));
                lent.Add(loan);
            }

            PlayerOf(loan.Slot).Give(loan.Pad);
        }
    }

    /// <summary>Pairs each racing player with each gamepad that no player has now. The best matches come first.</summary>
    private static List<(PlayerSlot Slot, InputController Pad)> ListPossibleLoans()
    {
        // Sorted, because the operating system may report the gamepads in another order at every start.
        var freePads = InputLibrary.Controllers.Where(pad => IsPluggedPad(pad) && !IsTaken(pad))
            .OrderBy(pad => pad.HardwareId, StringComparer.Ordinal).ThenBy(pad => pad.Id);
        var pairs = freePads.SelectMany(_ => Racing, (pad, slot) => (Slot: slot, Pad: pad));

        // Prefer players who changed the buttons of the gamepad. Gamepads that already have a loan come last: that player may return.
        return pairs
            .OrderByDescending(pair => settings.ChangedMaps.Any(changed => changed.IsFor(pair.Slot, pair.Pad)))
            .ThenBy(pair => lent.Exists(loan => loan.Pad == pair.Pad))
            .ToList();
    }

    private static bool HasWithoutChoosing(PlayerSlot slot, InputController controller) =>
        PlayerOf(slot).Has(controller) && !HasChosen(slot, controller);

    private static bool HasChosen(PlayerSlot slot, InputController controller) =>
        settings.Devices(slot).Contains(InputDevice.For(controller));

    private static bool IsTaken(InputController pad) => slots.Any(slot => PlayerOf(slot).Has(pad));

    private static bool HasPad(PlayerSlot slot) => PlayerOf(slot).Controllers.Any(IsPluggedPad);

    private static bool IsPluggedPad(InputController controller) => controller is GamepadController { Connected: true };
}
