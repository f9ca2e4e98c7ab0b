using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Gives the players their devices, as they chose them and as far as they are there.</summary>
public static class PlayerControls
{
    private static readonly PlayerSlot[] slots = [PlayerSlot.P1, PlayerSlot.P2, PlayerSlot.P3, PlayerSlot.P4];
    private static PlayerControlSettings settings = new();

    static PlayerControls()
    {
        InputLibrary.OnConnected += _ => Apply(settings);
        InputLibrary.OnDisconnected += _ => Apply(settings);
        Keyboard.LayoutChanged += static () => Apply(settings);
        Application.Ended += static () => settings = new();
    }

    /// <summary>Devices or bindings may be others now.</summary>
    public static event Action? Changed;

    /// <summary>Those who play, in the order of their slots.</summary>
    public static IEnumerable<PlayerSlot> Racing => settings.Racing.Order();

    /// <summary>To be called when the program starts, and after every change of the choices or of who races.</summary>
    public static void Apply(PlayerControlSettings wanted)
    {
        settings = wanted;
        SteeringDevices.Register();
        foreach (var slot in slots) GiveDevices(slot);
        LendGamepads();

        InputLibrary.SystemPlayer.TakeAll();
        foreach (var controller in InputLibrary.Controllers) Give(PlayerSlot.None, controller);
        Changed.Tell();
    }

    /// <summary>None stands for everybody.</summary>
    public static InputPlayer PlayerOf(PlayerSlot slot) => InputLibrary.GetPlayer(slot.ToString()) ?? InputLibrary.SystemPlayer;

    /// <summary>What a device does for a player, or would do if he played with it.</summary>
    public static ControllerMap[] MapsOf(PlayerSlot slot, InputController controller)
    {
        var changes = ChangesOf(slot, controller).ToList();
        var chosen = changes.SelectMany(map => map.Bindings, (_, binding) => binding.Key).ToArray();
        var defaults = slot == PlayerSlot.None ? SystemDefaults(controller) : DefaultMaps.For(controller, KeyboardLayout(slot), chosen);
        return [.. defaults.Select(map => changes.Find(changed => changed.Category == map.Category) ?? map)];
    }

    private static IEnumerable<InputController> ChosenBy(PlayerSlot slot) =>
        settings.Devices(slot).Select(device => device.Find()).OfType<InputController>();

    private static IEnumerable<ControllerMap> ChangesOf(PlayerSlot slot, InputController controller) =>
        settings.ChangedMaps.Where(changed => changed.IsFor(slot, controller)).Select(changed => changed.Map);

    private static void GiveDevices(PlayerSlot slot)
    {
        PlayerOf(slot).TakeAll();
        foreach (var controller in ChosenBy(slot)) Give(slot, controller);
    }

    private static void Give(PlayerSlot slot, InputController controller) => PlayerOf(slot).Give(controller, MapsOf(slot, controller));

    /// <summary>Who steers with the key that restarts the level doesn't mean both.</summary>
    private static ControllerMap[] SystemDefaults(InputController controller)
    {
        var taken = settings.Racing.Where(slot => PlayerOf(slot).Has(controller))
            .SelectMany(slot => ChangesOf(slot, controller)).SelectMany(map => map.Bindings).ToList();
        var maps = DefaultMaps.ForSystem(controller);
        foreach (var map in maps)
            map.Bindings.RemoveAll(binding => InputActions.LeavesLevel(binding.Action) && taken.Exists(binding.HasSameElement));
        return maps;
    }

    /// <summary>Who has the keyboard alone may use all of it. Others get a part each, and keep clear of keys that somebody chose.</summary>
    private static string KeyboardLayout(PlayerSlot slot)
    {
        var keyboard = InputLibrary.Keyboard;
        var sharing = settings.Racing.Where(racing => ChosenBy(racing).Contains(keyboard)).Union([slot]).Order().ToList();
        if (sharing.Count < 2) return DefaultMaps.SharedByNobody;

        var taken = sharing.Where(other => other != slot).SelectMany(other => MovementKeys(ChangesOf(other, keyboard))).ToHashSet();
        var layouts = DefaultMaps.SharedLayouts;
        for (var place = 0; ; place++)
        {
            var layout = layouts.Skip(place).Concat(layouts).FirstOrDefault(free => !taken.Overlaps(KeysOf(free)), layouts[place]);
            if (sharing[place] == slot) return layout;
            if (!MovementKeys(ChangesOf(sharing[place], keyboard)).Any()) taken.UnionWith(KeysOf(layout));
        }

        IEnumerable<KeyCode> KeysOf(string layout) => MovementKeys(DefaultMaps.For(keyboard, layout));
    }

    private static IEnumerable<KeyCode> MovementKeys(IEnumerable<ControllerMap> maps) =>
        maps.Where(map => map.Category == DefaultMaps.Movement).SelectMany(map => map.Bindings, (_, binding) => binding.Key);

    /// <summary>A gamepad that nobody chose just works: it goes to the first racing player who has none.</summary>
    private static void LendGamepads()
    {
        var chosen = slots.SelectMany(ChosenBy).ToHashSet();
        foreach (var pad in InputLibrary.Controllers.Where(IsPluggedPad).Except(chosen))
        {
            var slot = Racing.FirstOrDefault(racing => !PlayerOf(racing).Controllers.Any(IsPluggedPad));
            if (slot != PlayerSlot.None) Give(slot, pad);
        }
    }

    private static bool IsPluggedPad(InputController controller) => controller is GamepadController { Connected: true };
}
