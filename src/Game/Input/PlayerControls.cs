using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Knows who has which devices: those that the players chose, and the gamepads that are lent to them.</summary>
public static class PlayerControls
{
    private static readonly PlayerSlot[] slots = [PlayerSlot.P1, PlayerSlot.P2, PlayerSlot.P3, PlayerSlot.P4];

    /// <summary>The gamepad that each player got without choosing it. It stays his while it is away, and while he doesn't race.</summary>
    private static readonly Dictionary<PlayerSlot, InputController> lent = [];

    /// <summary>Those with a guest tell what his keys would be if he joined in.</summary>
    private static readonly Dictionary<(InputController Controller, PlayerSlot Guest), BindingDeal> deals = [];
    private static PlayerControlSettings settings = Nobody;

    static PlayerControls()
    {
        InputLibrary.OnConnected += static _ => DealAgain();
        InputLibrary.OnDisconnected += static _ => DealAgain();
        Keyboard.LayoutChanged += DealAgain;
        Application.Ended += static () =>
        {
            settings = Nobody;
            lent.Clear();
            deals.Clear();
        };
    }

    /// <summary>Devices or bindings may be others now.</summary>
    public static event Action? Changed;

    /// <summary>Until the program knows who plays, it lends nothing.</summary>
    private static PlayerControlSettings Nobody => new() { Racing = [] };

    /// <summary>Those who play, in the order of their slots.</summary>
    public static IEnumerable<PlayerSlot> Racing => settings.Racing.Order();

    /// <summary>To be called when the program starts, and after every change of the choices or of who races.</summary>
    public static void Apply(PlayerControlSettings wanted)
    {
        // Who chooses a gamepad gives the lent one back.
        foreach (var slot in slots)
        {
            var chosen = wanted.Devices(slot).Except(settings.Devices(slot));
            if (chosen.Any(device => device.type == InputDeviceType.Joystick)) lent.Remove(slot);
        }

        settings = wanted;
        Deal([]);
    }

    /// <summary>None stands for everybody.</summary>
    public static InputPlayer PlayerOf(PlayerSlot slot) => InputLibrary.GetPlayer(slot.ToString()) ?? InputLibrary.SystemPlayer;

    /// <summary>Those who play and have the device.</summary>
    public static IEnumerable<PlayerSlot> PlayersWith(InputController controller) => Racing.Where(slot => PlayerOf(slot).Has(controller));

    /// <summary>What a device does for a player, or would do if he played with it.</summary>
    public static ControllerMap[] MapsOf(PlayerSlot slot, InputController controller)
    {
        // Only a keyboard has room for several: a gamepad is one player's, and whoever tilts or moves the mouse does it for all.
        List<PlayerSlot> players = slot == PlayerSlot.None || controller is KeyboardController ? [.. PlayersWith(controller)] : [];
        var guest = players.Contains(slot) ? PlayerSlot.None : slot;
        if (!deals.TryGetValue((controller, guest), out var deal))
        {
            if (guest != PlayerSlot.None) players.Add(guest);
            deals[(controller, guest)] = deal = new BindingDeal(controller, players, settings.ChangedMaps);
        }

        return deal.MapsOf(slot);
    }

    /// <summary>A device that comes or goes takes nothing from anybody's hands.</summary>
    private static void DealAgain() =>
        Deal([.. Racing.SelectMany(slot => PlayerOf(slot).Controllers.Where(IsPluggedPad), (slot, pad) => (slot, pad))]);

    private static void Deal(List<(PlayerSlot Slot, InputController Pad)> inHand)
    {
        deals.Clear();
        SteeringDevices.Register();
        foreach (var slot in slots)
        {
            PlayerOf(slot).TakeAll();
            foreach (var device in settings.Devices(slot))
                if (device.Find() is { } controller) PlayerOf(slot).Give(controller);
        }

        // A lent gamepad with changed buttons has to be known again as well.
        foreach (var changed in settings.ChangedMaps) changed.Device.Find();
        LendGamepads(inHand);
        foreach (var slot in slots)
            foreach (var controller in PlayerOf(slot).Controllers.ToList()) Bind(slot, controller);

        InputLibrary.SystemPlayer.TakeAll();
        foreach (var controller in InputLibrary.Controllers) Bind(PlayerSlot.None, controller);
        Changed.Tell();
    }

    private static void Bind(PlayerSlot slot, InputController controller) => PlayerOf(slot).Give(controller, MapsOf(slot, controller));

    /// <summary>A gamepad that nobody chose just works: it goes to the first racing player who has none, and stays with him.</summary>
    private static void LendGamepads(List<(PlayerSlot Slot, InputController Pad)> inHand)
    {
        // Whichever the system reports first, the same one comes first at every start.
        var free = InputLibrary.Controllers.Where(pad => IsPluggedPad(pad) && !slots.Any(slot => PlayerOf(slot).Has(pad)))
            .OrderBy(pad => pad.HardwareId, StringComparer.Ordinal).ThenBy(pad => pad.Id).ToList();
        var own = lent.Where(loan => settings.Racing.Contains(loan.Key)).Select(loan => (loan.Key, loan.Value));
        foreach (var (slot, pad) in inHand.Concat(own))
            if (free.Remove(pad)) PlayerOf(slot).Give(pad);

        foreach (var pad in free.OrderBy(lent.ContainsValue))
        {
            var slot = Racing.FirstOrDefault(racing => !PlayerOf(racing).Controllers.Any(IsPluggedPad));
            if (slot == PlayerSlot.None) return;
            PlayerOf(slot).Give(pad);

            // Somebody who sits out gets his back from a player whose own is only away.
            var owner = lent.FirstOrDefault(loan => loan.Value == pad).Key;
            if (owner != PlayerSlot.None && lent.ContainsKey(slot)) continue;
            lent.Remove(owner);
            lent[slot] = pad;
        }
    }

    private static bool IsPluggedPad(InputController controller) => controller is GamepadController { Connected: true };
}
