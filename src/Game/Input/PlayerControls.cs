using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Knows who has which devices: those that the players chose, and those that are lent to them.</summary>
public static class PlayerControls
{
    private static readonly PlayerSlot[] slots = [PlayerSlot.P1, PlayerSlot.P2, PlayerSlot.P3, PlayerSlot.P4];

    /// <summary>
    /// The gamepad that each player got without choosing it. It stays his while it is away, and while he doesn't race; of several who had
    /// the same one the first is its owner.
    /// </summary>
    private static readonly List<(PlayerSlot Slot, InputController Pad)> lent = [];

    private static readonly Dictionary<(InputController Controller, PlayerSlot Slot), ControllerMap[]> deals = [];
    private static PlayerControlSettings settings = Nobody;

    static PlayerControls()
    {
        InputLibrary.OnConnected += static _ => Deal();
        InputLibrary.OnDisconnected += static _ => Deal();
        Keyboard.LayoutChanged += Deal;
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
        lent.RemoveAll(loan => wanted.Devices(loan.Slot).Except(settings.Devices(loan.Slot))
            .Any(device => device.type == InputDeviceType.Joystick));

        settings = wanted;
        Deal();
    }

    /// <summary>None stands for everybody.</summary>
    public static InputPlayer PlayerOf(PlayerSlot slot) => InputLibrary.GetPlayer(slot.ToString()) ?? InputLibrary.SystemPlayer;

    /// <summary>Those who play and have the device.</summary>
    public static IEnumerable<PlayerSlot> PlayersWith(InputController controller) => Racing.Where(slot => PlayerOf(slot).Has(controller));

    /// <summary>What a device does for a player, or would do if he played with it.</summary>
    public static ControllerMap[] MapsOf(PlayerSlot slot, InputController controller) => deals.TryGetValue((controller, slot), out var maps)
        ? maps : deals[(controller, slot)] = MapsOf(slot, controller, settings.ChangedMaps);

    /// <summary>What it would do if nobody had changed more than this.</summary>
    internal static ControllerMap[] MapsOf(PlayerSlot slot, InputController controller, IEnumerable<StoredControllerMap> changed)
    {
        PlayerSlot[] players = [slot, .. OthersWith(slot, controller)];
        return new BindingDeal(controller, players, Array.FindAll(players, player => IsLent(player, controller)), changed).MapsOf(slot);
    }

    /// <summary>Who is lent the keyboard on which friends play chooses among the keys that are left.</summary>
    internal static bool MayChoose(PlayerSlot slot, InputController controller, ElementBinding element)
    {
        var others = OthersWith(slot, controller).ToList();
        var isGuest = IsLent(slot, controller) && others.Exists(other => other != PlayerSlot.None && !IsLent(other, controller));
        return !isGuest || !others.SelectMany(other => MapsOf(other, controller)).Any(map => map.Bindings.Exists(element.HasSameElement));
    }

    /// <summary>Whose keys or buttons must be others than his if he plays with the device.</summary>
    internal static IEnumerable<PlayerSlot> OthersWith(PlayerSlot slot, InputController controller)
    {
        // Only a keyboard has room for several: a gamepad is one player's, and whoever tilts or moves the mouse does it for all.
        var players = slot == PlayerSlot.None || controller is KeyboardController ? PlayersWith(controller) : [];
        return players.Append(PlayerSlot.None).Except([slot]);
    }

    private static void Deal()
    {
        deals.Clear();
        SteeringDevices.Register();
        foreach (var slot in slots)
        {
            PlayerOf(slot).TakeAll();
            foreach (var device in settings.Devices(slot))
                if (device.Find() is { } controller) PlayerOf(slot).Give(controller);

            // The mouse and the screen only steer, and mostly not in the menu: no way back to a checkpoint, nor to the skins.
            if (!PlayerOf(slot).Has(InputLibrary.Keyboard) && !HasPad(slot)) PlayerOf(slot).Give(InputLibrary.Keyboard);
        }

        // A lent gamepad with changed buttons has to be known again as well.
        foreach (var changed in settings.ChangedMaps) changed.Device.Find();
        LendGamepads();

        foreach (var slot in slots)
            foreach (var controller in PlayerOf(slot).Controllers.ToList()) Bind(slot, controller);

        InputLibrary.SystemPlayer.TakeAll();
        foreach (var controller in InputLibrary.Controllers) Bind(PlayerSlot.None, controller);
        Changed.Tell();
    }

    private static void Bind(PlayerSlot slot, InputController controller) => PlayerOf(slot).Give(controller, MapsOf(slot, controller));

    /// <summary>
    /// A gamepad that nobody chose just works: it goes to a racing player who has none, and stays with him. When his own one wakes up he
    /// has both, until a friend needs the lent one.
    /// </summary>
    private static void LendGamepads()
    {
        // Whichever the system reports first, the same one comes first at every start: best one with buttons that the player changed, and
        // last that of a friend who sits out.
        var loans = InputLibrary.Controllers.Where(pad => IsPluggedPad(pad) && !IsTaken(pad))
            .OrderBy(pad => pad.HardwareId, StringComparer.Ordinal).ThenBy(pad => pad.Id)
            .SelectMany(_ => Racing, (pad, slot) => (Slot: slot, Pad: pad))
            .OrderBy(loan => !settings.ChangedMaps.Any(changed => changed.IsFor(loan.Slot, loan.Pad)))
            .ThenBy(loan => lent.Exists(other => other.Pad == loan.Pad)).ToList();

        foreach (var loan in lent.Intersect(loans).Union(loans).OrderBy(loan => HasPad(loan.Slot)).ToList())
        {
            if (IsTaken(loan.Pad)) continue;
            if (!lent.Contains(loan))
            {
                if (HasPad(loan.Slot)) continue;
                lent.RemoveAll(old => old.Slot == loan.Slot || (old.Pad == loan.Pad && HasPad(old.Slot)));
                lent.Add(loan);
            }

            PlayerOf(loan.Slot).Give(loan.Pad);
        }
    }

    private static bool IsLent(PlayerSlot slot, InputController controller) =>
        PlayerOf(slot).Has(controller) && !settings.Devices(slot).Contains(InputDevice.For(controller));

    private static bool IsTaken(InputController pad) => slots.Any(slot => PlayerOf(slot).Has(pad));

    private static bool HasPad(PlayerSlot slot) => PlayerOf(slot).Controllers.Any(IsPluggedPad);

    private static bool IsPluggedPad(InputController controller) => controller is GamepadController { Connected: true };
}
