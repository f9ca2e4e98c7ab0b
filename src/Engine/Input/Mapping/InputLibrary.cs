using Rollendra.Engine.App;

namespace Rollendra.Engine.Input;

/// <summary>The players and the controllers that they can be given.</summary>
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

    /// <summary>Raised for gamepads that come and go.</summary>
    public static event Action<InputController>? OnConnected, OnDisconnected;

    /// <summary>Has the actions that belong to nobody in particular, such as the pause.</summary>
    public static InputPlayer SystemPlayer { get; } = new("System");

    public static IReadOnlyList<InputPlayer> Players => players;

    public static InputPlayer? GetPlayer(string name)
    {
        foreach (var player in players)
            if (player.Name == name) return player;
        return null;
    }

    public static KeyboardController Keyboard { get; private set; } = null!;

    /// <summary>The controllers that can be used now.</summary>
    public static IEnumerable<InputController> Controllers => allControllers.Where(controller => controller.Connected);

    /// <summary>Also finds a controller that is unplugged at the moment.</summary>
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
    public static InputController Expect(string name, string hardwareId, int id)
    {
        var pads = allControllers.OfType<GamepadController>().ToList();
        var expected = pads.Find(pad => pad.HardwareId == hardwareId && pad.Id == id)
            ?? pads.Find(pad => pad.HardwareId == hardwareId && !pad.Expected);
        if (expected == null)
        {
            expected = new GamepadController(name, hardwareId, id);
            allControllers.Add(expected);
        }

        expected.Expected = true;
        expected.Id = id;
        if (pads.Find(pad => pad.Id == id && !pad.Expected) is { } other) other.Id = FindFreeId();
        return expected;
    }

    /// <summary>Forgets everything but the keyboard and the gamepads that are plugged in.</summary>
    public static void Clear()
    {
        allControllers.Clear();
        Keyboard = new KeyboardController();
        allControllers.Add(Keyboard);
        foreach (var pad in Gamepads.Connected) FindOrAddController(pad);
        foreach (var player in players) player.TakeAll();
        SystemPlayer.TakeAll();
    }

    private static void Connect(Gamepad pad)
    {
        var controller = FindOrAddController(pad);
        OnConnected.NotifyAll(controller);
    }

    /// <summary>A gamepad that was unplugged, or is expected from an earlier run, gets its old controller again.</summary>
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
