namespace Rollendra.Engine.Input;

/// <summary>A player's controllers, and the actions that are bound to their keys, buttons and sticks.</summary>
public sealed class InputPlayer(string name)
{
    private readonly List<(InputController Controller, List<ControllerMap> Maps)> controllersWithMaps = [];

    public string Name { get; } = name;

    public IEnumerable<InputController> Controllers => controllersWithMaps.Select(entry => entry.Controller);

    public bool Has(InputController controller)
    {
        foreach (var entry in controllersWithMaps)
            if (entry.Controller == controller) return true;
        return false;
    }

    /// <summary>Returns null if the player doesn't have this controller.</summary>
    public InputController? GetController(InputDeviceType type, int id) =>
        Controllers.FirstOrDefault(controller => controller.Type == type && controller.Id == id);

    public IReadOnlyList<ControllerMap> GetMaps(InputController controller) =>
        controllersWithMaps.Find(entry => entry.Controller == controller).Maps ?? [];

    /// <summary>Assigns a controller to the player, or replaces its maps if the player already has it.</summary>
    public void Give(InputController controller, params IEnumerable<ControllerMap> maps)
    {
        var index = controllersWithMaps.FindIndex(entry => entry.Controller == controller);
        if (index < 0) controllersWithMaps.Add((controller, [.. maps]));
        else controllersWithMaps[index] = (controller, [.. maps]);
    }

    public void RemoveController(InputController controller) => controllersWithMaps.RemoveAll(entry => entry.Controller == controller);

    public void RemoveAllControllers() => controllersWithMaps.Clear();

    /// <summary>Returns true in the frame in which a bound element was pressed.</summary>
    /// <param name="pastGate">For the interface itself: works even while the <see cref="InputGate"/> is closed.</param>
    public bool GetButtonDown(string action, bool pastGate = false)
    {
        if (InputGate.IsClosed && !pastGate) return false;
        foreach (var (controller, maps) in controllersWithMaps)
            foreach (var map in maps)
                foreach (var binding in map.Bindings)
                    if (binding.Action == action && controller.WentDown(binding)) return true;
        return false;
    }

    /// <summary>Returns true while a bound element is pressed at least half way.</summary>
    public bool GetButton(string action, bool pastGate = false) => MathF.Abs(GetAxis(action, pastGate)) >= 0.5f;

    /// <summary>Returns a value from -1 to 1. If several controllers are used, the largest movement counts.</summary>
    public float GetAxis(string action, bool pastGate = false)
    {
        if (InputGate.IsClosed && !pastGate) return 0;
        var furthest = 0f;
        foreach (var (controller, maps) in controllersWithMaps)
        {
            var value = AxisOf(controller, maps, action);
            if (MathF.Abs(value) > MathF.Abs(furthest)) furthest = value;
        }

        return furthest;
    }

    /// <summary>Returns the value of an action on one controller, from -1 to 1. Opposite keys cancel each other out.</summary>
    private static float AxisOf(InputController controller, List<ControllerMap> maps, string action)
    {
        float positive = 0, negative = 0;
        foreach (var map in maps)
        {
            foreach (var binding in map.Bindings)
            {
                if (binding.Action != action) continue;
                var value = controller.Value(binding);
                if (binding.Negative) negative = MathF.Max(negative, value);
                else positive = MathF.Max(positive, value);
            }
        }

        return positive - negative;
    }
}
