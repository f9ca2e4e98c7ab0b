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
    }

    /// <summary>To be called when the program starts, and after every change of the choices or of who races.</summary>
    public static void Apply(PlayerControlSettings wanted)
    {
        settings = wanted;
        SteeringDevices.Register();
        foreach (var slot in slots) GiveDevices(slot);
        LendGamepads();

        InputLibrary.SystemPlayer.TakeAll();
        foreach (var controller in InputLibrary.Controllers)
            InputLibrary.SystemPlayer.Give(controller, WithChanges(PlayerSlot.None, controller, DefaultMaps.ForSystem(controller)));
    }

    private static InputPlayer PlayerOf(PlayerSlot slot) => InputLibrary.GetPlayer(slot.ToString())!;

    private static IEnumerable<InputController> ChosenBy(PlayerSlot slot) =>
        settings.Devices(slot).Select(device => device.Find()).OfType<InputController>();

    private static void GiveDevices(PlayerSlot slot)
    {
        var player = PlayerOf(slot);
        player.TakeAll();
        foreach (var controller in ChosenBy(slot)) Give(player, slot, controller);
    }

    private static void Give(InputPlayer player, PlayerSlot slot, InputController controller) =>
        player.Give(controller, WithChanges(slot, controller, DefaultMaps.For(controller, KeyboardLayout(slot))));

    /// <summary>Who has the keyboard alone may use all of it.</summary>
    private static string KeyboardLayout(PlayerSlot slot)
    {
        var sharing = settings.Racing.Order().Where(racing => ChosenBy(racing).Contains(InputLibrary.Keyboard)).ToList();
        var place = sharing.IndexOf(slot);
        return place < 0 || sharing.Count < 2 ? DefaultMaps.SharedByNobody : DefaultMaps.SharedLayouts[place];
    }

    private static IEnumerable<ControllerMap> WithChanges(PlayerSlot slot, InputController controller, ControllerMap[] maps)
    {
        var device = InputDevice.For(controller);
        return maps.Select(map => settings.ChangedMaps
            .FirstOrDefault(changed => changed.Slot == slot && changed.Device == device && changed.Map.Category == map.Category)?.Map ?? map);
    }

    /// <summary>A gamepad that nobody chose just works: it goes to the first racing player who has none.</summary>
    private static void LendGamepads()
    {
        var chosen = slots.SelectMany(ChosenBy).ToHashSet();
        foreach (var pad in InputLibrary.Controllers.Where(controller => controller.Type == InputDeviceType.Joystick && !chosen.Contains(controller)))
        {
            var slot = settings.Racing.Order().FirstOrDefault(racing =>
                !PlayerOf(racing).Controllers.Any(controller => controller.Type == InputDeviceType.Joystick && controller.Connected));
            if (slot != PlayerSlot.None) Give(PlayerOf(slot), slot, pad);
        }
    }
}
