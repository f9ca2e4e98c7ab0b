using Rollendra.Engine.App;

namespace Rollendra.Engine.Input;

/// <summary>Manages the players and the controllers that can be assigned to them.</summary>
public static class InputLibrary
{
    private static readonly List<InputController> allControllers = [];
    private static readonly InputPlayer[] players = [new("P1"), new("P2"), new("P3"), new("P4")];

    static InputLibrary()
    {
        Gamepads.OnConnected += Connect;
        Gamepads.OnDisconnected += Disconnect;
        Clear();
    }

    /// <summary>Raised when a gamepad is plugged in or unplugged.</summary>
    public static event Action<InputController>? OnConnected, OnDisconnected;

    /// <summary>Receives the actions that belong to no particular player, such as pausing.</summary>
    public static InputPlayer SystemPlayer { get; } = new("System");

    public static IReadOnlyList<InputPlayer> Players => players;

    public static InputPlayer? GetPlayer(string name)
    {
        foreach (var player in players)
            if (player.Name == name) return player;
        return null;
    }

    public static KeyboardController Keyboard { get; private set; } = null!;

    /// <summary>All connected controllers.</summary>
    public static IEnumerable<InputController> Controllers => allControllers.Where(controller => controller.Connected);

    /// <summary>Returns a controller, even if it is unplugged at the moment.</summary>
    public static InputController? GetController(InputDeviceType type, int id) =>
        allControllers.Find(controller => controller.Type == type && controller.Id == id);

    public static void Add(CustomController controller)
    {
        if (GetController(controller.Type, controller.Id) != null)
            throw new ArgumentException($"There is a {controller.Type} with the id {controller.Id} already.", nameof(controller));
        allControllers.Add(controller);
    }

    /// <summary>
    /// Returns the gamepad that had this id in an earlier run, even if it isn't plugged in now. If another gamepad has got the id in the
    /// meantime, that one gets a new id.
    /// </summary>
    public static InputController FindOrReserveGamepad(string name, string hardwareId, int id)
    {
        var pads = allControllers.OfType<GamepadController>().ToList();

        // There may be several gamepads of this make. Prefer the one that has the id already, and skip those whose id is reserved.
        var controller = pads.Find(pad => pad.HardwareId == hardwareId && pad.Id == id)
            ?? pads.Find(pad => pad.HardwareId == hardwareId && !pad.HasReservedId);
        if (controller == null)
        {
            controller = new GamepadController(name, hardwareId, id);
            allControllers.Add(controller);
        }

        controller.HasReservedId = true;
        controller.Id = id;
        if (pads.Find(pad => pad.Id == id && !pad.HasReservedId) is { } other) other.Id = FindFreeId();
        return controller;
    }

    /// <summary>Resets the list to the keyboard and the connected gamepads, and takes all controllers from the players.</summary>
    public static void Clear()
    {
        allControllers.Clear();
        Keyboard = new KeyboardController();
        allControllers.Add(Keyboard);
        foreach (var pad in Gamepads.Connected) FindOrAddController(pad);
        foreach (var player in players) player.RemoveAllControllers();
        SystemPlayer.RemoveAllControllers();
    }

    private static void Connect(Gamepad pad)
    {
        var controller = FindOrAddController(pad);
        OnConnected.NotifyAll(controller);
    }

    /// <summary>
    /// Returns the controller for a gamepad that was plugged in. If possible, reuses one of the same make that has no gamepad now: it
    /// belongs to an unplugged gamepad, or was created by <see cref="FindOrReserveGamepad"/>.
    /// </summary>
    private static GamepadController FindOrAddController(Gamepad pad)
    {
        var controller = allControllers.OfType<GamepadController>()
            .FirstOrDefault(known => known.Pad == null && known.HardwareId == pad.Guid);
        if (controller == null)
        {
            controller = new GamepadController(pad.Name, pad.Guid, FindFreeId());
            allControllers.Add(controller);
        }

        controller.Pad = pad;
        return controller;
    }

    private static int FindFreeId()
    {
        var id = 0;
        while (GetController(InputDeviceType.Joystick, id) != null) id++;
        return id;
    }

    private static void Disconnect(Gamepad pad)
    {
        if (allControllers.OfType<GamepadController>().FirstOrDefault(known => known.Pad == pad) is not { } controller) return;
        controller.Pad = null;
        OnDisconnected.NotifyAll(controller);
    }
}
